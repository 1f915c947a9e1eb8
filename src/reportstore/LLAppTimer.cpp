/*
 * Measures the whole seconds between a start and a stop call and appends them to a log, if the
 * stop call asks for a record and two log switches are on.
 */
#include "reportstore/LLAppTimer.h"

#include "platform/DateValue.h"
#include "reportstore/StatusLogs.h"

using namespace Qt::StringLiterals;

void LLAppTimer::StartTimer(const QString &step)
{
    m_start = Dates::ToDateTime(Dates::Now());
    m_step = step;
    // Both switches are read at the first start; later changes to them do not reach this object.
    if (!m_switchedOn)
        m_switchedOn = StatusLogs::IsOn(u"timerresults"_s) && StatusLogs::IsOn(u"debug"_s);
}

void LLAppTimer::StopTimer(const QString &details, bool record)
{
    Details = details;
    if (!record || !m_switchedOn.value_or(false))
        return;
    const QDateTime end = Dates::ToDateTime(Dates::Now());
    const int span = int(end.toSecsSinceEpoch() - m_start.toSecsSinceEpoch());
    // A span of 3725 seconds gives "1" here and is logged as (1:02:05); 59 seconds give
    // (00:00:59).
    const QString hours = span < 3600 ? u"00"_s : QString::number(span / 3600);
    StatusLogs::Append(u"lldbManagerTimer.log"_s,
                       u"StartTime:%1 EndTime:%2 %3 seconds (%4:%5)  {%6} %7"_s.arg(
                           m_start.time().toString(), end.time().toString(), QString::number(span), hours,
                           QTime(0, 0).addSecs(span).toString(u"mm:ss"), m_step, Details));
}
