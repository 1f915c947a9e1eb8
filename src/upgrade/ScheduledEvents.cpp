#include "upgrade/ScheduledEvents.h"

#include "core/Containers.h"
#include "core/MissionTexts.h"
#include "core/modRankora.h"
#include "missions/MissionFile.h"
#include "platform/SameFile.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "upgrade/EarlierInstallation.h"
#include "upgrade/PathRewriter.h"
#include "upgrade/StoredTexts.h"

#include <limits>

using namespace Qt::StringLiterals;
using namespace CommonProcs;

namespace {
/// What stands in the parentheses behind the word; empty without them.
QString ArgumentOf(const QString &word, const QString &commandLine)
{
    const qsizetype at = commandLine.indexOf(word + u'(', 0, Qt::CaseInsensitive);
    const qsizetype begin = at + word.size() + 1;
    const qsizetype end = at < 0 ? -1 : commandLine.indexOf(u')', begin);
    return end < 0 ? QString() : commandLine.sliced(begin, end - begin);
}

/// As it stands in a list of missions.
QString Listed(QString path)
{
    return path.replace(u',', "{A:44}"_L1).replace(u')', "{A:41}"_L1);
}

class EventUpgrade {
public:
    EventUpgrade(const EarlierInstallation &earlier, const CFileList &migrated, const QString &event);
    void Run();

private:
    QString Read(const QString &section, const QString &key) const;
    void AddMissions(const CFileList &migrated);
    void ConvertListFile(const QString &entry);

    const EarlierInstallation &m_earlier;
    const QString m_event;
    const QString m_commandLine;
    PathRewriter m_moves;
};

EventUpgrade::EventUpgrade(const EarlierInstallation &earlier, const CFileList &migrated,
                           const QString &event)
    : m_earlier(earlier)
    , m_event(event)
    , m_commandLine(Read(event, u"CommandLine"_s))
{
    AddMissions(migrated);
}

QString EventUpgrade::Read(const QString &section, const QString &key) const
{
    return GetProfileString(AppInfo::SchedulerFile(), section, key);
}

void EventUpgrade::AddMissions(const CFileList &migrated)
{
    // Where a name without a folder was sought, and whether it now is in the program folder.
    const QString missionPath = MissionModule::ExpandCharCodes(ArgumentOf(u"MISSIONPATH"_s, m_commandLine));
    const QString bareFolder = missionPath.isEmpty() ? m_earlier.PreviousAppPath : missionPath;
    for (const CFileList::ItemPointer &mission : migrated) {
        const bool mayBeBare =
            missionPath.isEmpty() && IsSameFile(mission->NewPath, AppInfo::ProgramFolder());
        const QString reference =
            Listed(mayBeBare ? mission->NewName : PathJoin(mission->NewPath, mission->NewName));
        m_moves.AddFile(Listed(mission->FullPathName()), reference);
        if (IsSameFile(mission->Path, bareFolder))
            m_moves.AddFile(Listed(mission->Name), reference);
    }
}

void EventUpgrade::ConvertListFile(const QString &entry)
{
    const bool isBare = GetFolder(entry).isEmpty();
    const QString path = isBare ? m_earlier.File(entry) : entry;
    const bool goesAlong = IsSameFile(GetFolder(path), m_earlier.PreviousAppPath);
    const QString newPath = goesAlong ? PathJoin(AppInfo::UserDataFolder(), GetFileName(path)) : path;
    if (!FileExists(path))
        return;
    modRankora::FileCopy(path, newPath);
    StoredTexts::Rewrite(newPath,
                         [this](const QString &, const QString &list) { return m_moves.Rewrite(list); });
    if (!isBare)
        m_moves.AddFile(Listed(path), Listed(newPath));
}

void EventUpgrade::Run()
{
    const QString eventList = u"EventList"_s;
    if (Read(eventList, m_event).trimmed().isEmpty())
        return;
    for (const QString &entry : ScheduledEvents::ListFilesOf(m_commandLine))
        ConvertListFile(entry);
    const QString program = AppInfo::ProgramPath(AppInfo::MainProgramFile());
    m_moves.AddFile(m_earlier.PreviousExePath, program);
    const Replacement values[] = {
        {eventList, m_event}, {m_event, u"MissionList"_s}, {m_event, u"CommandLine"_s}};
    for (const auto &[section, key] : values)
        WriteProfileString(AppInfo::SchedulerFile(), section, key, m_moves.Rewrite(Read(section, key)));
    WriteProfileString(AppInfo::SchedulerFile(), m_event, u"Program"_s, program);
}
} // namespace

QStringList ScheduledEvents::Sections(const QString &settings)
{
    const int last = TextFunctions::LeadingInt(GetProfileString(settings, u"Globals"_s, u"MaxEventID"_s));
    QStringList sections;
    for (int event = 1; event <= qMin<int>(last, std::numeric_limits<qint16>::max()); ++event)
        sections += u"Event%1"_s.arg(event);
    return sections;
}

QStringList ScheduledEvents::ListFilesOf(const QString &commandLine)
{
    QStringList files;
    for (const QString &entry : ArgumentOf(u"START"_s, commandLine).split(u',')) {
        if (entry.trimmed().endsWith(".TXT"_L1, Qt::CaseInsensitive))
            files += MissionModule::ExpandCharCodes(entry.trimmed());
    }
    return files;
}

QString ScheduledEvents::PathOfListFile(const QString &entry, const QString &commandLine)
{
    if (!GetFolder(entry).isEmpty())
        return entry;
    const QString missionPath = MissionModule::ExpandCharCodes(ArgumentOf(u"MISSIONPATH"_s, commandLine));
    const bool isThere = !missionPath.isEmpty() && FileExists(PathJoin(missionPath, entry));
    return PathJoin(isThere ? missionPath : AppInfo::UserDataFolder(), entry);
}

void ScheduledEvents::UpgradeScheduler(const EarlierInstallation &earlier, const CFileList &migrated)
{
    const QString old = EarlierInstallation::FirstExisting(
        {earlier.File(u"rksched20.ini"_s), earlier.File(u"rksched2.ini"_s), earlier.File(u"rksched.ini"_s)});
    if (old.isEmpty())
        return;
    MissionModule::KeepBackup(AppInfo::SchedulerFile());
    modRankora::FileCopy(old, AppInfo::SchedulerFile());
    if (migrated.Count() == 0)
        return;
    for (const QString &event : Sections(old))
        EventUpgrade(earlier, migrated, event).Run();
}
