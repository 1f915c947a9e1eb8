#include "platform/AppInfo.h"

#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

#include <QDirIterator>
#include <QFileInfo>
#include <QSaveFile>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

namespace {

QString InProgramFolder(const QString &name)
{
    return CommonProcs::PathJoin(AppInfo::ProgramFolder(), name);
}

/// The running program, known before there is an application object.
const QFileInfo &RunningProgram()
{
    static const QFileInfo program(QFileInfo(u"/proc/self/exe"_s).canonicalFilePath());
    return program;
}

double StoreVersion(const QString &path)
{
    KeyedDataFile store;
    return store.Load(path) ? TextFunctions::Val(store.GetText(u"VERSION"_s)) : 0;
}

/// The copy is the user's own: it may be written to.
void CopyShippedFile(const QString &source, const QString &target)
{
    QFile from(source);
    QSaveFile to(target);
    if (!CommonProcs::CreateFolderPath(target, true) || !from.open(QIODevice::ReadOnly)
        || !to.open(QIODevice::WriteOnly) || to.write(from.readAll()) != from.size() || !to.commit())
        throw RunTimeError(ErrorNumber::DeviceError, u"AppInfo.InstallShippedData"_s,
                           u"Cannot copy %1 to %2."_s.arg(source, target));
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
        home = CommonProcs::StripTrailingBackslash(home);
        CommonProcs::CreateFolderPath(home);
        return home;
    }();
    return folder;
}

QString ShippedDataFolder()
{
    static const QString folder = [] {
        const QString root = RunningProgram().path() + u"/.."_s;
        const QString built = root + u"/data"_s;
        return QFileInfo(QFileInfo::exists(built) ? built : root + u"/share/rankora"_s).canonicalFilePath();
    }();
    return folder;
}

void InstallShippedData()
{
    const QString shipped = ShippedDataFolder();
    if (shipped.isEmpty())
        return;
    QDirIterator files(shipped, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString source = files.next();
        const QString target = InProgramFolder(source.mid(shipped.size() + 1));
        if (!CommonProcs::FileExists(target) || StoreVersion(source) > StoreVersion(target))
            CopyShippedFile(source, target);
    }
}

QString ProgramPath(const QString &name)
{
    return CommonProcs::PathJoin(RunningProgram().path(), name);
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
