#include "submitter/SubmitResultFiles.h"

#include "core/modRankora.h"
#include "missions/MissionDeletion.h"
#include "missions/ResultFiles.h"
#include "missions/SubmitReportMarkers.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "submitter/SubmitterMission.h"
#include "submitter/SubmitterMissionFile.h"

#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

using namespace Qt::StringLiterals;
using CommonModule::RemoveFile;
using modRankora::DateToBase36Text;

namespace {

constexpr auto AnyCase = QRegularExpression::CaseInsensitiveOption;

double RunDate(const QString &report, const QString &path)
{
    static const QRegularExpression marker(
        QRegularExpression::escape(SubmitReportMarkers::DateTime) + uR"(([^)\n]*)\))"_s, AnyCase);
    const double date = modRankora::Base36TextToDate(marker.match(report).captured(1).trimmed());
    return date != 0 ? date : Dates::FromDateTime(QFileInfo(path).lastModified());
}

/// Its links lead to the archived replies, or give way to their texts.
QString ArchivedReportText(const QString &report, double runDate, bool keepReplies)
{
    static const QRegularExpression link(
        SubmitReportMarkers::ReportLink + uR"re([^>\n]*HREF="([^"\n]*)"[^>\n]*>(.*?)</A>)re"_s, AnyCase);
    QString archived;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch &match : link.globalMatch(report)) {
        const int replaced = keepReplies ? 1 : 0;
        archived += QStringView(report).sliced(copied, match.capturedStart(replaced) - copied);
        archived += keepReplies ? SubmitResultFiles::GetArchivedResultName(match.captured(1), runDate)
                                : match.captured(2);
        copied = match.capturedEnd(replaced);
    }
    return archived + report.sliced(copied);
}
} // namespace

SubmitResultFiles::SubmitResultFiles(const SubmitterMission &mission)
    : m_folder(CommonProcs::NormalizePath(mission.OutputPath))
    , m_mission(modRankora::ToBaseNText(mission.MissionID, 36))
{
}

QString SubmitResultFiles::GetSubmitResultFilename(Kind kind, double dateTime, int searchId) const
{
    static const QHash<Kind, QString> names{
        {Report, u"SR0{id}.htm"_s},
        {Reply, u"SR1{id}_{job}.htm"_s},
        {ArchivedReport, u"SR2{id}_{date}.htm"_s},
        {ArchivedReply, u"SR3{id}_{date}_{job}.htm"_s},
        {ReportsOfAllMissions, u"SR0*.htm"_s},
        {Replies, u"SR1{id}_*.htm"_s},
        {ArchivedReports, u"SR2{id}_*.htm"_s},
        {ArchivedReplies, u"SR3{id}_{date}_*.htm"_s},
    };
    const QString name =
        CommonProcs::FormatMessage(names.value(kind),
                                   {{u"{id}"_s, m_mission},
                                    {u"{date}"_s, DateToBase36Text(dateTime)},
                                    {u"{job}"_s, modRankora::ToBaseNText(std::max(searchId, 0), 36)}});
    return CommonProcs::PathJoin(m_folder, name);
}

QStringList SubmitResultFiles::OfMission() const
{
    return ResultFiles::OfSubmissions(m_folder).filter(
        QRegularExpression(u"^SR[0-3]%1[._]"_s.arg(m_mission)));
}

QStringList SubmitResultFiles::Existing(Kind pattern, double dateTime) const
{
    const QString names = CommonProcs::GetFileName(GetSubmitResultFilename(pattern, dateTime));
    QStringList paths;
    for (const QString &name : ResultFiles::OfSubmissions(m_folder)) {
        if (CommonProcs::MatchesPattern(name, names))
            paths += CommonProcs::PathJoin(m_folder, name);
    }
    return paths;
}

QString SubmitResultFiles::GetSubmitResultsPagePath(bool spaced) const
{
    return CommonProcs::PathJoin(m_folder, spaced ? u"Submit Results.htm"_s : u"SubmitResults.htm"_s);
}

QString SubmitResultFiles::ExistingResultsPage() const
{
    const QStringList results = ResultFiles::OfSubmissions(m_folder);
    for (const bool spaced : {false, true}) {
        const QString page = GetSubmitResultsPagePath(spaced);
        if (results.contains(CommonProcs::GetFileName(page)))
            return page;
    }
    return {};
}

QStringList SubmitResultFiles::OwnPages() const
{
    QStringList own;
    for (const QString &needed : {GetSubmitResultFilename(Report), GetSubmitResultsPagePath()}) {
        const QString page = CommonProcs::NormalizePath(needed);
        if (CommonProcs::FileExists(page))
            own += CommonProcs::GetFileName(page);
    }
    for (const QString &name : ResultFiles::OfSubmissions(m_folder))
        own.removeAll(name);
    return own;
}

double SubmitResultFiles::ArchivedDate(const QString &archivedReport)
{
    return modRankora::Base36TextToDate(CommonProcs::RemoveExtension(archivedReport).section(u'_', -1));
}

QString SubmitResultFiles::GetArchivedResultName(const QString &reply, double dateTime)
{
    const qsizetype name = reply.size() - CommonProcs::GetFileName(reply).size();
    QString archived = reply;
    if (QStringView(reply).sliced(name).startsWith("SR1"_L1))
        archived.replace(name, 3, u"SR3"_s);
    if (const qsizetype underscore = archived.lastIndexOf(u'_'); underscore >= name)
        archived.insert(underscore + 1, DateToBase36Text(dateTime) + u'_');
    return archived;
}

void SubmitResultFiles::ArchivePriorResults(bool keepReplies, int days) const
{
    if (!CommonProcs::FileExists(GetSubmitResultFilename(Report)))
        return;
    ArchiveReport(keepReplies);
    for (const QString &report : Existing(ArchivedReports)) {
        if (ArchivedDate(report) < Dates::Today() - days)
            DeleteArchivedRun(report);
    }
}

void SubmitResultFiles::ArchiveReport(bool keepReplies) const
{
    QFile file(CommonProcs::NormalizePath(GetSubmitResultFilename(Report)));
    const auto failure = [&](const QString &cause) {
        return RunTimeError(ErrorNumber::PathFileAccess, u"SubmitResultFiles"_s,
                            u"Cannot archive %1: %2"_s.arg(file.fileName(), cause));
    };
    if (!file.open(QIODevice::ReadOnly))
        throw failure(file.errorString());
    // The markers are ASCII; whatever the report's character set is, its bytes stay.
    const QString report = QString::fromLatin1(file.readAll());
    const double date = RunDate(report, file.fileName());
    const QString cause = CommonProcs::ReplaceFile(GetSubmitResultFilename(ArchivedReport, date),
                                                   ArchivedReportText(report, date, keepReplies).toLatin1());
    if (!cause.isEmpty())
        throw failure(cause);
    file.remove();

    for (const QString &reply : Existing(Replies)) {
        if (keepReplies)
            QFile::rename(reply, GetArchivedResultName(reply, date));
        else
            RemoveFile(reply, true);
    }
}

void SubmitResultFiles::DeleteArchivedRun(const QString &report) const
{
    for (const QString &reply : Existing(ArchivedReplies, ArchivedDate(report)))
        RemoveFile(reply, true);
    RemoveFile(report, true);
}

QString SubmitResultFiles::OtherMission(const QString &missionFile) const
{
    return MissionModule::FindOtherMission(missionFile, [this](const QString &other) {
        try {
            return SubmitResultFiles(SubmitterMissionFile(other).ReadAsStored())
                       .GetSubmitResultFilename(Report)
                == GetSubmitResultFilename(Report);
        } catch (const RunTimeError &) {
            return false; // no mission
        }
    });
}

void SubmitResultFiles::DeleteAll() const
{
    const QStringList results = ResultFiles::OfSubmissions(m_folder);
    const QStringList files = OfMission();
    const auto remove = [this](const QStringList &names) {
        for (const QString &name : names)
            RemoveFile(CommonProcs::PathJoin(m_folder, name), true);
    };
    remove(files);
    if (!files.isEmpty() && Existing(ReportsOfAllMissions).isEmpty())
        remove(results.filter(u"Submit"_s));
}
