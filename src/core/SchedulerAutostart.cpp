#include "core/SchedulerAutostart.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/Profile.h"

#include <QFile>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {
const QString Section = u"Desktop Entry"_s;

/// One argument of an Exec line, whose backslashes are read twice: as a value, then as a command.
QString Quoted(QString argument)
{
    for (const QChar special : {u'\\', u'"', u'`', u'$'})
        argument.replace(special, u"\\"_s + special);
    return u'"' + argument.replace(u'\\', "\\\\"_L1).replace(u'%', "%%"_L1) + u'"';
}

QString WriteEntry(const QString &path)
{
    QStringList command = SchedulerAutostart::Command();
    std::ranges::transform(command, command.begin(), Quoted);
    const QString entry = u"[%1]\n"
                          "Type=Application\n"
                          "Name=Rankora Scheduler\n"
                          "Comment=Runs your scheduled missions\n"
                          "Exec=%2\n"
                          "Icon=rankora\n"
                          "Terminal=false\n"_s.arg(Section, command.join(u' '));
    CommonProcs::CreateFolderPath(path, true);
    return CommonProcs::ReplaceFile(path, entry.toUtf8());
}

QString RemoveEntry(const QString &path)
{
    QFile entry(path);
    return !entry.exists() || entry.remove() ? QString() : entry.errorString();
}
} // namespace

QStringList SchedulerAutostart::Command()
{
    return AppInfo::StartCommand(u"RkSched3"_s, {u"MINIMIZE"_s});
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
    const QString command = Profile(EntryPath()).Get(Section, u"Exec"_s);
    return !command.isEmpty() && !command.contains(Quoted(program));
}

void SchedulerAutostart::Switch(bool on)
{
    const QString path = EntryPath();
    if (const QString cause = on ? WriteEntry(path) : RemoveEntry(path); !cause.isEmpty())
        throw RunTimeError(ErrorNumber::PathFileAccess, u"SchedulerAutostart"_s,
                           u"Cannot change %1: %2"_s.arg(path, cause));
}
