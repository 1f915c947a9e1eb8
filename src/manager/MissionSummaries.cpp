#include "manager/MissionSummaries.h"

#include "core/CDataStore.h"
#include "manager/ListKinds.h"
#include "manager/ListSorting.h"
#include "platform/ConnectHandler.h"
#include "platform/RunTimeError.h"
#include "scheduler/SchedulerClient.h"

#include <QDeadlineTimer>
#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
constexpr auto StepTime = 20ms;

const QString CacheName = u"rk_mission3.cache"_s;
// The texts of dates are too coarse for these, and change with the user's language.
const QString StampField = u"Stamp"_s;
const QString LastRunField = u"LastRun"_s;
// How many texts the record has: one without the newest is read from its mission again.
const QString CountField = u"Count"_s;

QString ScheduleKey(const QString &path)
{
    return CommonModule::UpperCaseText(QDir::cleanPath(path));
}

std::optional<QHash<QString, QString>> Schedules()
{
    try {
        QHash<QString, QString> byPath;
        for (const SchedulerClient::MissionEvent &event : SchedulerClient::GetMissionEventDescriptions())
            if (const QString key = ScheduleKey(event.MissionFilePath); !byPath.contains(key))
                byPath.insert(key, event.Description);
        return byPath;
    } catch (const RunTimeError &) {
        return {}; // the rows tell it
    }
}

MissionSummary Read(const ListKind &kind, const QString &path, const QString &stamp)
{
    MissionSummary summary;
    if (!kind.ReadMissionInfo || kind.ReadMissionInfo(path, summary))
        summary.Stamp = stamp;
    else
        summary[ListField::Domain] = u"(File cannot be read)"_s;
    return summary;
}
} // namespace

MissionSummaries::MissionSummaries()
{
    m_nextStep.setSingleShot(true);
    ConnectHandler(&m_nextStep, &QTimer::timeout, this, &MissionSummaries::Step);
}

void MissionSummaries::PopulateMissionList(const FolderListing &listing)
{
    const bool otherFolder = listing.Folder != m_listing.Folder;
    if (otherFolder)
        SaveMissionCache();
    m_listing = listing;
    if (otherFolder)
        ReadMissionCache();
    m_coming.clear();
    RefreshSchedules();
    Step();
}

void MissionSummaries::Step()
{
    m_nextStep.stop();
    for (const QDeadlineTimer end(StepTime); m_coming.size() < m_listing.Files.size();) {
        if (end.hasExpired()) {
            m_nextStep.start(0);
            emit Progress();
            return;
        }
        Summarize(m_listing.Files.at(m_coming.size()));
    }
    m_oMissionSummaries = std::exchange(m_coming, {});
    emit Populated();
}

void MissionSummaries::Summarize(const FolderListing::File &file)
{
    const ListKind &kind = *ListKinds::OfFile(file.Name);
    MissionSummary &summary = m_known[file.Name];
    if (summary.Stamp != file.Stamp) {
        summary = Read(kind, m_listing.PathOf(file.Name), file.Stamp);
        m_bMissionCacheDirty |= summary.IsReadable();
        ++m_loaded;
    }
    summary.LastWrite = file.LastWrite();
    summary[ListField::FileName] = file.Name;
    summary[ListField::LastModified] = ListDateText(summary.LastWrite);
    summary[ListField::LastRun] = ListDateText(summary.LastRun);
    summary[ListField::Type] = kind.Name;
    summary[ListField::Kind] = QString::number(kind.Number);
    ShowSchedule(summary);
    m_coming.append(summary);
}

bool MissionSummaries::RefreshSchedules()
{
    const auto schedules = Schedules();
    if (schedules == m_oMissionSchedules)
        return false;
    m_oMissionSchedules = schedules;
    for (QList<MissionSummary> *summaries : {&m_oMissionSummaries, &m_coming})
        for (MissionSummary &summary : *summaries)
            ShowSchedule(summary);
    return true;
}

bool MissionSummaries::IsScheduled(const QString &name) const
{
    return m_oMissionSchedules && m_oMissionSchedules->contains(ScheduleKey(m_listing.PathOf(name)));
}

void MissionSummaries::ShowSchedule(MissionSummary &summary) const
{
    const QString name = summary[ListField::FileName];
    if (ListKinds::OfFile(name)->IsSchedulable)
        summary[ListField::Scheduled] = m_oMissionSchedules
            ? m_oMissionSchedules->value(ScheduleKey(m_listing.PathOf(name)), u"Not Yet Scheduled"_s)
            : u"(Events cannot be read)"_s;
}

QList<const MissionSummary *> MissionSummaries::Rows(const ListKind &kind, ListOrder order) const
{
    QList<const MissionSummary *> rows;
    for (const MissionSummary &summary : m_oMissionSummaries)
        if (kind.Number == 0 || summary[ListField::Kind].toInt() == kind.Number)
            rows.append(&summary);
    return Sorted(rows, order, &MissionSummary::CompareString);
}

void MissionSummaries::ReadMissionCache()
{
    m_known.clear();
    m_oMissionSummaries.clear();
    m_bMissionCacheDirty = false;
    m_loaded = 0;
    // It is replaced whole, so nobody who writes it has to be waited for.
    CDataStore cache;
    cache.SetFileName(m_listing.PathOf(CacheName));
    cache.Load();
    for (cache.FirstRecord(); !cache.BadRecord(); cache.NextRecord()) {
        if (cache.GetRecordValue(CountField).toInt() != MissionSummary::FieldCount)
            continue;
        MissionSummary summary;
        for (int field = 1; field <= MissionSummary::FieldCount; ++field)
            summary[ListField(field)] = cache.GetRecordValue(QString::number(field));
        summary.Stamp = cache.GetRecordValue(StampField);
        summary.LastRun = cache.GetRecordValue(LastRunField).toDouble();
        m_known.insert(summary[ListField::FileName], summary);
    }
}

void MissionSummaries::SaveMissionCache()
{
    if (!m_bMissionCacheDirty || !m_listing.Problem.isEmpty())
        return;
    CDataStore cache;
    cache.SetFileName(m_listing.PathOf(CacheName));
    for (const FolderListing::File &file : std::as_const(m_listing.Files)) {
        const MissionSummary summary = m_known.value(file.Name);
        if (!summary.IsReadable())
            continue;
        cache.AddRecord(QString::number(cache.RecordCount() + 1));
        for (int field = 1; field <= MissionSummary::FieldCount; ++field)
            cache.SetRecordValue(QString::number(field), summary[ListField(field)]);
        cache.SetRecordValue(CountField, QString::number(MissionSummary::FieldCount));
        cache.SetRecordValue(StampField, summary.Stamp);
        cache.SetRecordValue(LastRunField, QString::number(summary.LastRun, 'g', 17));
    }
    cache.Save(true, true);
    m_bMissionCacheDirty = false;
}
