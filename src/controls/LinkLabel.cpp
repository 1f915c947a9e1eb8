#include "controls/LinkLabel.h"

#include <QKeyEvent>
#include <QStyleOptionFocusRect>
#include <QStylePainter>

using namespace Qt::StringLiterals;

LinkLabel::LinkLabel(QWidget *parent)
    : QLabel(parent)
{
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    connect(this, &QLabel::linkActivated, this, &LinkLabel::Click);
}

void LinkLabel::SetText(const QString &text, bool isLink)
{
    m_text = text;
    m_isLink = isLink;
    setAccessibleName(text); // whole, however much of it is shown
    setTextFormat(isLink ? Qt::RichText : Qt::PlainText);
    setTextInteractionFlags(isLink ? Qt::LinksAccessibleByMouse : Qt::NoTextInteraction);
    setFocusPolicy(isLink ? Qt::StrongFocus : Qt::NoFocus);
    updateGeometry();
    Fit();
}

/// Measuring waits until somebody can see the text: a run without a screen sets many.
void LinkLabel::Fit()
{
    const QString shown = isVisible() ? fontMetrics().elidedText(m_text, Qt::ElideRight, width()) : m_text;
    setToolTip(shown == m_text && !m_isLink ? QString() : m_text);
    setText(m_isLink ? u"<a href=\"#\">%1</a>"_s.arg(shown.toHtmlEscaped()) : shown);
}

QSize LinkLabel::sizeHint() const
{
    return {fontMetrics().horizontalAdvance(m_text) + 1, fontMetrics().height()};
}

QSize LinkLabel::minimumSizeHint() const
{
    return {0, fontMetrics().height()};
}

void LinkLabel::changeEvent(QEvent *event)
{
    QLabel::changeEvent(event);
    if (event->type() == QEvent::FontChange)
        Fit();
}

/// Qt's label would take one Tab to reach and a second one to mark its link.
bool LinkLabel::focusNextPrevChild(bool next)
{
    return QWidget::focusNextPrevChild(next);
}

void LinkLabel::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key();
    if (m_isLink && (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space))
        emit Click();
    else
        event->ignore();
}

void LinkLabel::paintEvent(QPaintEvent *event)
{
    QLabel::paintEvent(event);
    if (!hasFocus())
        return;
    QStylePainter painter(this);
    QStyleOptionFocusRect option;
    option.initFrom(this);
    painter.drawPrimitive(QStyle::PE_FrameFocusRect, option);
}

void LinkLabel::resizeEvent(QResizeEvent *event)
{
    QLabel::resizeEvent(event);
    Fit();
}

void LinkLabel::showEvent(QShowEvent *event)
{
    QLabel::showEvent(event);
    Fit();
}
