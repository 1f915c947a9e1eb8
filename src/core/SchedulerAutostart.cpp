#include "core/SchedulerAutostart.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/Profile.h"
#include "platform/SameFile.h"

#include <QFile>
#include <QRegularExpression>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {
const QString Section = u"Desktop Entry"_s;
const QString Program = u"RkSched3"_s;

/// One argument of an Exec line, whose backslashes are read twice: as a value, then as a command.
QString Quoted(QString argument)
{
    for (const QChar special : {u'\\', u'"', u'`', u'$'})
        argument.replace(special, u"\\"_s + special);
    return u'"' + argument.replace(u'\\', "\\\\"_L1).replace(u'%', "%%"_L1) + u'"';
}

/// What the entry starts, as Command gives it. A Profile would take the line's outer quotes for its own.
QStringList StoredCommand()
{
    static const QRegularExpression exec(u"^Exec=(.*)$"_s, QRegularExpression::MultilineOption);
    static const QRegularExpression argument(uR"re("((?:[^"\\]|\\.)*)"|[^"\s]+)re"_s);
    static const QRegularExpression escaped(uR"(\\(.))"_s);
    QFile entry(SchedulerAutostart::EntryPath());
    if (!entry.open(QIODevice::ReadOnly))
        return {};
    const QString line =
        exec.match(QString::fromUtf8(entry.readAll())).captured(1).replace("\\\\"_L1, "\\"_L1);
    QStringList command;
    for (const QRegularExpressionMatch &match : argument.globalMatch(line)) {
        QString text = match.hasCaptured(1) ? match.captured(1).replace(escaped, u"\\1"_s) : match.captured();
        command += text.replace("%%"_L1, "%"_L1);
    }
    return command;
}

QString WriteEntry(const QString &path, QStringList command)
{
    std::ranges::transform(command, command.begin(), Quoted);
    const QString entry = u"[%1]\n"
                          "Type=Application\n"
                          "Name=Rankora Scheduler\n"
                          "Comment=Runs your scheduled missions\n"
                          "Exec=%2\n"
                          "Icon=rankora\n"
                          "Terminal=false\n"_s.arg(Section, command.join(u' '));
    CommonProcs::CreateFolderPath(path, true);
    return CommonProcs::ReplaceFile(CommonProcs::RealPath(path), entry.toUtf8());
}

QString RemoveEntry(const QString &path)
{
    QFile entry(path);
    return !entry.exists() || entry.remove() ? QString() : entry.errorString();
}

void RequireChanged(const QString &cause)
{
    if (!cause.isEmpty())
        throw RunTimeError(ErrorNumber::PathFileAccess, u"SchedulerAutostart"_s,
                           u"Cannot change %1: %2"_s.arg(SchedulerAutostart::EntryPath(), cause));
}
} // namespace

QStringList SchedulerAutostart::Command()
{
    return AppInfo::StartCommand(Program, {u"MINIMIZE"_s});
}

QString SchedulerAutostart::EntryPath()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation)
        + u"/autostart/rankora-scheduler.desktop"_s;
}

bool SchedulerAutostart::IsOn()
{
    const Profile entry(EntryPath());
    return !entry.Get(Section, u"Exec"_s).isEmpty() && entry.Get(Section, u"Hidden"_s) != u"true"
        && entry.Get(Section, u"X-GNOME-Autostart-enabled"_s) != u"false";
}

bool SchedulerAutostart::StartsAnother(const QString &program)
{
    const QStringList command = StoredCommand();
    return !command.isEmpty() && !command.contains(program);
}

void SchedulerAutostart::Renew()
{
    QStringList command = StoredCommand();
    const auto program =
        std::ranges::find_if(command, [](const QString &word) { return word.endsWith(u'/' + Program); });
    if (!IsOn() || program == command.end() || QFile::exists(*program))
        return;
    *program = AppInfo::ProgramPath(Program);
    RequireChanged(WriteEntry(EntryPath(), command));
}

void SchedulerAutostart::Switch(bool on)
{
    RequireChanged(on ? WriteEntry(EntryPath(), Command()) : RemoveEntry(EntryPath()));
}
