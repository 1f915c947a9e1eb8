/*
 * Holds the outcome of a call as a number and a text, and writes it as one tab-separated line to
 * the status log. LogError reads the configured level on first use and keeps it, so later changes
 * of the settings do not reach a record that has already asked.
 */
#include "reportstore/Error.h"

#include "platform/AppInfo.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"
#include "reportstore/ErrorConstants.h"
#include "reportstore/StatusLogs.h"

using namespace Qt::StringLiterals;

namespace {
constexpr int LogOff = -1;

int getLogLevel()
{
    return StatusLogs::IsOn(u"LogErrors"_s) ? StatusLogs::Setting(u"LogDebugLevel"_s).toInt() : LogOff;
}

bool Admits(int configured, int level)
{
    // A configured 0 admits only failures, and 1 admits failures and completions.
    return configured != LogOff && !(configured == Error::Failure && level != Error::Failure)
        && !(configured == Error::Completed && level > Error::Completed);
}
} // namespace

QString Error::errDesc() const
{
    return m_description.isEmpty() ? ErrorConstants::getErrorText(errNum) : m_description;
}

void Error::buildError(int number, const QString &description)
{
    errNum = number;
    m_description = description;
}

void Error::LogError(int level)
{
    if (!m_logLevel)
        m_logLevel = getLogLevel();
    if (!Admits(*m_logLevel, level))
        return;
    StatusLogs::Append(
        u"lldbManagerErr.log"_s,
        u"%1\t%2\t%3\t\"%4\"\t\"%5 - %6\"\t(%7)"_s.arg(
            Dates::Format(Dates::Now(), u"General Date"_s), QString::number(level), QString::number(errNum),
            errDesc(), callingApplication, callingFunction, AppInfo::HostExeName()),
        u"[DateTime]\t[Level]\t[ErrorNumber]\t[Text]\t[Source]\t[Calling Process/Application]"_s);
}

// Leaves the calling application and the level already read in place.
void Error::clearErr()
{
    buildError(0, {});
    callingFunction.clear();
}
