#include "shell/windows/IconView.h"

#include "shell/windows/Looks.h"

#include <QAbstractButton>
#include <QKeyEvent>
#include <QPainter>

namespace {
constexpr int MostInARow = 5;
constexpr int Gap = 12;
constexpr int PictureSide = 48;
constexpr int PictureTop = 10;
} // namespace

class IconView::Card : public QAbstractButton {
public:
    Card(IconView &view, int item)
        : QAbstractButton(&view)
        , m_view(view)
        , m_item(item)
    {
        setAttribute(Qt::WA_Hover);
        setFocusPolicy(Qt::StrongFocus);
    }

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
        edge.setAlpha(pointed || hasFocus() ? 255 : 80);
        const QRectF face = QRectF(rect()).adjusted(1, 1, -1, -1);
        painter.setPen(QPen(edge, hasFocus() ? 2 : 1));
        painter.setBrush(palette().base());
        painter.drawRoundedRect(face, 10, 10);
        if (pointed) {
            edge.setAlpha(isDown() ? 60 : 24);
            painter.setBrush(edge);
            painter.drawRoundedRect(face, 10, 10);
        }

        const QRect picture((width() - PictureSide) / 2, PictureTop, PictureSide, PictureSide);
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
{
    QSizePolicy policy(QSizePolicy::Expanding, QSizePolicy::Minimum); // fewer in a row need more rows
    policy.setHeightForWidth(true);
    setSizePolicy(policy);
}

void IconView::AddIcon(const QIcon &picture, const QString &caption, const QString &purpose, int item)
{
    auto *card = new Card(*this, item);
    card->setObjectName(caption);
    card->setText(caption);
    card->setAccessibleDescription(purpose);
    card->setIcon(picture);
    connect(card, &QAbstractButton::clicked, this, [this, item] { emit ButtonClick(item); });
    m_cards += card;
}

/// The name takes two lines, the purpose one.
QSize IconView::LeastCard() const
{
    const QFontMetrics small(Scaled(font(), 0.88));
    int width = 108;
    for (const Card *card : m_cards)
        width = qMax(width, small.horizontalAdvance(card->accessibleDescription()) + 12);
    return {width, PictureTop + PictureSide + 3 * fontMetrics().lineSpacing() + 14};
}

QSize IconView::minimumSizeHint() const
{
    return {2 * LeastCard().width() + Gap, LeastCard().height()};
}

QSize IconView::sizeHint() const
{
    const int width = MostInARow * (168 + Gap) - Gap;
    return {width, heightForWidth(width)};
}

int IconView::InARow(int width) const
{
    return qBound(1, (width + Gap) / (LeastCard().width() + Gap), MostInARow);
}

int IconView::heightForWidth(int width) const
{
    const int rows = (int(m_cards.size()) + InARow(width) - 1) / InARow(width);
    return rows * (LeastCard().height() + Gap) - Gap;
}

void IconView::resizeEvent(QResizeEvent *)
{
    const int columns = InARow(width());
    const int step = (width() + Gap) / columns;
    for (int i = 0; i < m_cards.size(); ++i)
        m_cards[i]->setGeometry(i % columns * step, i / columns * (LeastCard().height() + Gap), step - Gap,
                                LeastCard().height());
}
