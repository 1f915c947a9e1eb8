#include "platform/FailSafe.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/RunTimeError.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

thread_local QStringList g_procedures;
QString g_logFile;
bool g_designMode = false;

/// A long log makes room for a new one, and stays beside it until that is long, too.
void Append(const QString &text)
{
    constexpr qint64 Longest = 1 << 20;
    const QString path = FailSafe::ErrorLogFile();
    if (QFileInfo(path).size() > Longest) {
        QFile::remove(path + u".old"_s);
        QFile::rename(path, path + u".old"_s);
    }
    QFile log(path);
    if (log.open(QIODevice::WriteOnly | QIODevice::Append))
        log.write((CommonProcs::DateToText(Dates::Now(), true) + u' ' + text + u'\n').toUtf8());
}

} // namespace

namespace FailSafe {

void EnterProcedure(const QString &module, const QString &procedure, const QString &arguments)
{
    g_procedures.append(arguments.isEmpty() ? module + u'.' + procedure
                                            : u"%1.%2 (%3)"_s.arg(module, procedure, arguments));
}

void LeaveProcedure()
{
    if (!g_procedures.isEmpty())
        g_procedures.removeLast();
}

bool ReportError(int number, int line, const QString &description)
{
    QString text = u"Error %1"_s.arg(number);
    if (line != 0)
        text += u", line %1"_s.arg(line);
    text += u": "_s + description;
    for (auto procedure = g_procedures.crbegin(); procedure != g_procedures.crend(); ++procedure)
        text += u"\n    in "_s + *procedure;
    Append(text);
    return false;
}

void ReportError(const std::exception &error)
{
    if (const auto *known = dynamic_cast<const RunTimeError *>(&error))
        ReportError(known->Number, 0, known->Source + u": "_s + known->Description);
    else
        ReportError(0, 0, QString::fromUtf8(error.what()));
}

void Note(const QString &text)
{
    Append(text);
}

void SetErrorLogFile(const QString &path)
{
    g_logFile = path;
}

QString ErrorLogFile()
{
    return g_logFile.isEmpty() ? AppInfo::InProgramFolder(u"rkerror.log"_s) : g_logFile;
}

bool DesignMode()
{
    return g_designMode;
}

void SetDesignMode(bool on)
{
    g_designMode = on;
}

} // namespace FailSafe
