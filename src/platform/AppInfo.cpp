#include "platform/AppInfo.h"

#include "platform/CommonProcs.h"

#include <QFileInfo>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {

/// The running program, known before there is an application object.
const QFileInfo &RunningProgram()
{
    static const QFileInfo program(QFileInfo(u"/proc/self/exe"_s).canonicalFilePath());
    return program;
}

} // namespace

namespace AppInfo {

QString ProductName()
{
    return u"Rankora"_s;
}

QString ProgramFolder()
{
    static const QString folder = [] {
        QString home = qEnvironmentVariable("RANKORA_HOME");
        if (home.isEmpty())
            home = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + u"/Rankora"_s;
        // The programs start each other in other folders.
        home = CommonProcs::StripTrailingBackslash(QFileInfo(home).absoluteFilePath());
        CommonProcs::CreateFolderPath(home);
        return home;
    }();
    return folder;
}

QString InProgramFolder(const QString &name)
{
    return CommonProcs::PathJoin(ProgramFolder(), name);
}

QString ShippedDataFolder()
{
    static const QString folder = [] {
        const QString root = RunningProgram().path() + u"/.."_s;
        const QString installed = root + u"/share/rankora-data"_s;
        return QFileInfo(QFileInfo::exists(installed) ? installed : root + u"/data"_s).canonicalFilePath();
    }();
    return folder;
}

QString ProgramPath(const QString &name)
{
    return CommonProcs::PathJoin(RunningProgram().path(), name);
}

QStringList StartCommand(const QString &name, const QStringList &arguments)
{
    const QStringList command = QStringList{ProgramPath(name)} + arguments;
    if (qEnvironmentVariableIsEmpty("RANKORA_HOME"))
        return command;
    return QStringList{u"env"_s, u"RANKORA_HOME="_s + ProgramFolder()} + command;
}

QString SettingsFile()
{
    return InProgramFolder(u"rankor30.ini"_s);
}

QString SchedulerFile()
{
    return InProgramFolder(SchedulerIniName());
}

QString SchedulerIniName()
{
    return u"rksched30.ini"_s;
}

QString MainProgramFile()
{
    return u"Rankora3"_s;
}

QString HostExeName()
{
    return RunningProgram().fileName();
}

QString LinkToolFolder()
{
    return ProgramFolder();
}

QString LinkToolFileName()
{
    return u"tethermark.exe"_s;
}

QString EngineStoreFileName()
{
    return u"rk_eng2.cfg"_s;
}

QString CustomEngineFileName()
{
    return u"Custom.cfg"_s;
}

QString SubmitterFileName()
{
    return u"rkdata30.dat"_s;
}

QString ProgramStoreFileName()
{
    return u"rkprog30.cfg"_s;
}

QString UserStoreFile()
{
    return InProgramFolder(u"rkuser30.cfg"_s);
}

QString SchedulerLinkName()
{
    return u"/RkSched3.lnk"_s;
}

int Major()
{
    return RANKORA_MAJOR;
}

int Minor()
{
    return RANKORA_MINOR;
}

int Revision()
{
    return RANKORA_REVISION;
}

} // namespace AppInfo
