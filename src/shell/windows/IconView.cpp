#include "shell/windows/IconView.h"

#include "shell/windows/Looks.h"

#include <QAbstractButton>
#include <QGridLayout>
#include <QKeyEvent>
#include <QPainter>

namespace {
constexpr int CardsInARow = 5;
}

class IconView::Card : public QAbstractButton {
public:
    Card(IconView &view, int item)
        : m_view(view)
        , m_item(item)
    {
        setAttribute(Qt::WA_Hover);
        setFocusPolicy(Qt::StrongFocus);
        setMinimumSize(108, 114);
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    }

    QSize sizeHint() const override { return {168, 114}; }

protected:
    bool event(QEvent *event) override
    {
        if (event->type() == QEvent::Enter || event->type() == QEvent::FocusIn)
            emit m_view.ButtonHover(m_item);
        return QAbstractButton::event(event);
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
            click();
        else
            QAbstractButton::keyPressEvent(event);
    }

    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        const bool pointed = isEnabled() && underMouse();
        QColor edge = palette().color(pointed || hasFocus() ? QPalette::Highlight : QPalette::WindowText);
        edge.setAlpha(pointed || hasFocus() ? 255 : 45);
        const QRectF face = QRectF(rect()).adjusted(1, 1, -1, -1);
        painter.setPen(QPen(edge, hasFocus() ? 2 : 1));
        painter.setBrush(palette().base());
        painter.drawRoundedRect(face, 10, 10);
        if (pointed) {
            edge.setAlpha(isDown() ? 60 : 24);
            painter.setBrush(edge);
            painter.drawRoundedRect(face, 10, 10);
        }

        constexpr int Side = 48;
        const QRect picture((width() - Side) / 2, 10, Side, Side);
        icon().paint(&painter, picture, Qt::AlignCenter, isEnabled() ? QIcon::Normal : QIcon::Disabled);
        QFont bold = font();
        bold.setBold(true);
        painter.setFont(bold);
        painter.setPen(palette().color(QPalette::Text));
        const int purposeHeight = accessibleDescription().isEmpty() ? 0 : fontMetrics().height();
        const QRect words(4, picture.bottom(), width() - 8, height() - picture.bottom() - 8);
        painter.drawText(words.adjusted(0, 0, 0, -purposeHeight), Qt::AlignCenter | Qt::TextWordWrap, text());
        painter.setFont(Scaled(font(), 0.88));
        painter.setPen(palette().color(QPalette::PlaceholderText));
        painter.drawText(words, Qt::AlignHCenter | Qt::AlignBottom, accessibleDescription());
    }

private:
    IconView &m_view;
    int m_item;
};

IconView::IconView()
    : m_grid(new QGridLayout(this))
{
    m_grid->setContentsMargins({});
    m_grid->setSpacing(12);
}

void IconView::AddIcon(const QIcon &picture, const QString &caption, const QString &purpose, int item)
{
    auto *card = new Card(*this, item);
    card->setObjectName(caption);
    card->setText(caption);
    card->setAccessibleDescription(purpose);
    card->setIcon(picture);
    connect(card, &QAbstractButton::clicked, this, [this, item] { emit ButtonClick(item); });
    m_grid->addWidget(card, m_grid->count() / CardsInARow, m_grid->count() % CardsInARow);
}
