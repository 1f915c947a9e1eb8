/*
 * Lets a mission run without a window: the record in a slot supplies what the run asks for, and
 * failures come out as exceptions. The constructor locks the mission file and loads it into a
 * slot, ValidateAndSave checks the record and locks the results folder, and the destructor gives
 * the slot back. Record and file name live in global tables, reached through the slot number, so
 * changes made there by the run are what Save writes.
 */
#include "support/RecordHost.h"

#include "core/GlobalModule.h"
#include "core/MailError.h"
#include "missions/MissionFile.h"
#include "missions/MissionSlots.h"
#include "missions/PickedEngines.h"
#include "missions/StoredPageNames.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

#include <QTemporaryFile>

using namespace Qt::StringLiterals;

namespace {
const QString Source = u"RecordHost"_s;

MissionDataType &RecordOf(int slot)
{
    return *GlobalModule::MissionRecords.at(slot);
}
} // namespace

RecordHost::RecordHost(const QString &missionFile)
{
    if (!CommonProcs::FileExists(missionFile))
        throw RunTimeError(ErrorNumber::FileNotFound, Source,
                           CommonModule::GetLocalizedText(9409, u"Mission file does not exist."_s));
    // The lock comes before the slot and the reading, so a mission in use elsewhere costs no slot.
    if (!m_lock.GetMissionLock(missionFile))
        throw RunTimeError(ErrorNumber::PermissionDenied, Source,
                           CommonModule::GetLocalizedText(9846, u"Mission Already In Use"_s));

    m_slot = MissionModule::TakeSlot();
    if (!MissionModule::READMISSIONFROMFILE(RecordOf(m_slot), missionFile)) {
        // A constructor that throws gets no destructor call, so the slot has to be given back
        // here.
        MissionModule::DELETEMISSION(m_slot);
        throw RunTimeError(ErrorNumber::DeviceError, Source, u"The mission file cannot be read."_s);
    }
    // Save takes its path from this entry.
    GlobalModule::MissionWindows[m_slot].FileName = missionFile;
    MissionModule::ReplaceRetiredEngines(RecordOf(m_slot));
    RecordOf(m_slot).OutputPath = MissionModule::ResultsFolder(RecordOf(m_slot));
}

RecordHost::~RecordHost()
{
    MissionModule::DELETEMISSION(m_slot);
}

QString RecordHost::ResultsDirText() const
{
    return RecordOf(m_slot).OutputPath;
}

bool RecordHost::UpdateCheck() const
{
    return RecordOf(m_slot).CheckUpdate == 1;
}

bool RecordHost::ValidateAndSave()
{
    const MissionDataType &mission = RecordOf(m_slot);
    // The result is never false: the first unmet demand throws, and the later steps are not
    // reached.
    const auto demand = [](bool fulfilled, const QString &complaint) {
        if (!fulfilled)
            throw RunTimeError(ErrorNumber::InvalidCall, Source, complaint);
    };
    demand(!mission.DomainName.trimmed().isEmpty(), u"The mission has no domain."_s);
    // Keywords and addresses count only if they are switched on and not blank, while
    // SearchURLsCheck2 is enough by itself.
    demand((mission.SearchKeywordsCheck != 0 && !mission.SearchKeywords.trimmed().isEmpty())
               || (mission.SearchURLsCheck == 1 && !mission.SearchURLs.trimmed().isEmpty())
               || mission.SearchURLsCheck2 == 1,
           u"The mission has nothing to search for."_s);
    demand(GlobalModule::ARRAYHASDATA(mission.PickedEngines), u"The mission has no search engines."_s);
    const QString noFolder = CommonModule::GetLocalizedText(9640, u"Could not create the path %1"_s,
                                                            {{u"%1"_s, mission.OutputPath}});
    demand(CommonProcs::CreateFolderPath(mission.OutputPath), noFolder);
    // Opening a temporary file tries out write access; the file disappears with the temporary
    // object. The folder has to exist by then, so its creation comes first.
    demand(QTemporaryFile(CommonProcs::PathJoin(mission.OutputPath, u"XXXXXX.tmp"_s)).open(),
           u"The results folder %1 cannot be written to."_s.arg(mission.OutputPath));
    demand(m_folderLock.GetResultsFolderLock(mission.OutputPath), ResultsFolderLock::InUseText());
    demand(Save(), u"The mission file cannot be written."_s);
    return true;
}

int RecordHost::EngineId(const QString &engineName) const
{
    const QString engines = GlobalModule::EngineDefinitionStore.GetText(GlobalModule::EngineListKey);
    // Ids count from 1, so the second name in the list gets 2. An unknown name has index -1 and
    // gets 0.
    return int(CommonProcs::Tokens(engines, u","_s).indexOf(engineName)) + 1;
}

void RecordHost::CHANGEBUTTONSTATE(bool idle)
{
    if (idle)
        m_lock.ReleaseMissionLock(); // the rest of the list can take long
}

bool RecordHost::uploadReports(RunOutcome &)
{
    throw RunTimeError(ErrorNumber::InvalidCall, Source, u"Reports are uploaded by the mission's window."_s);
}

void RecordHost::SendEmail()
{
    throw RunTimeError(MailError::NoClient, Source, u"Reports are mailed by the mission's window."_s);
}

bool RecordHost::Save() const
{
    return MissionModule::WRITEMISSIONTOFILE(RecordOf(m_slot), GlobalModule::MissionWindows[m_slot].FileName);
}
