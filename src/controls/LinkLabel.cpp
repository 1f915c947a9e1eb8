#include "controls/LinkLabel.h"

#include <QEvent>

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
    setTextFormat(isLink ? Qt::RichText : Qt::PlainText);
    setTextInteractionFlags(isLink ? Qt::LinksAccessibleByMouse | Qt::LinksAccessibleByKeyboard
                                   : Qt::NoTextInteraction);
    setFocusPolicy(isLink ? Qt::StrongFocus : Qt::NoFocus);
    updateGeometry();
    Fit();
}

void LinkLabel::Fit()
{
    const QString shown = fontMetrics().elidedText(m_text, Qt::ElideRight, width());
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

void LinkLabel::resizeEvent(QResizeEvent *event)
{
    QLabel::resizeEvent(event);
    Fit();
}
