#include "shell/windows/StatusBar.h"

#include "controls/LinkLabel.h"

#include <QProgressBar>

namespace {
constexpr int GaugeSteps = 1000;
}

StatusBar::StatusBar()
    : m_text(new LinkLabel)
    , m_gauge(new QProgressBar)
{
    setContentsMargins(8, 0, 0, 0);
    m_gauge->setRange(0, GaugeSteps);
    m_gauge->setFixedSize(200, fontMetrics().height() + 2);
    addWidget(m_text, 1);
    addPermanentWidget(m_gauge);
    Clear();
}

QString StatusBar::Text() const
{
    return m_text->Text();
}

void StatusBar::SetText(const QString &text)
{
    if (text == Text())
        return;
    m_text->SetText(text);
    m_text->repaint();
}

void StatusBar::SetGauge(double value, double maximum)
{
    m_gauge->setVisible(maximum > 0);
    if (maximum > 0)
        m_gauge->setValue(qRound(qBound(0.0, value / maximum, 1.0) * GaugeSteps));
}

void StatusBar::Clear()
{
    SetText({});
    SetGauge(0, 0);
}
