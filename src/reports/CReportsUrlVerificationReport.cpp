/*
 * Works out for the picked engines whether they hold the mission's pages, when a page was first
 * and last found, and what to do next. Gathering has to run first: it loads the stored dates,
 * turns searches with an address into finished rows, changes dates and submission marks in m_found
 * on the way, and saves them at the end. The template methods then read the two tables that
 * gathering filled, rows and notices, both keyed by engine name. WriteEngines puts that name into
 * its row, where the conditions, the message and the nested address list pick it up.
 */
#include "reports/CReportsUrlVerificationReport.h"

#include "core/GlobalModule.h"
#include "core/PageKey.h"
#include "core/SiteDefinition.h"
#include "engines/URLModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/TextFunctions.h"
#include "reports/ReportThemes.h"
#include "reports/SubmissionHistory.h"
#include "results/ChangeText.h"
#include "results/MissionDomains.h"

#include <cmath>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
QString ShortDate(double date)
{
    return Dates::Format(date, u"Short Date"_s);
}

// VerifyUrl searches the date columns for this very text in order to replace it, so the date
// methods and the replacement must share it.
QString NotFoundText()
{
    return GetLocalizedText(9448, u"Not Found"_s);
}

// The part behind the first "://" is kept whole, even if the same characters occur again later in
// the address.
QString WithoutScheme(const QString &url)
{
    return TextFunctions::Trim(URLModule::IsHttpUrl(url) ? url.section("://"_L1, 1) : url);
}
} // namespace

CReportsUrlVerificationReport::CReportsUrlVerificationReport(const ReportMission &mission,
                                                             const ResultsRun &run)
    : RankingReportWriter(mission, run, ReportThemes::UrlVerification,
                          GetLocalizedText(9320, u"URL Submission Verification Report"_s))
{
}

// OldEngineName runs parallel to PickedEngines, so the engine's index in one picks its entry in
// the other. An engine that is not picked has index -1 and gives an empty name.
QString CReportsUrlVerificationReport::FormerName(const QString &engine) const
{
    const MissionDataType &record = Record();
    return TextFunctions::Trim(record.OldEngineName.value(record.PickedEngines.indexOf(engine)));
}

// Gathering

void CReportsUrlVerificationReport::GatherVerificationData()
{
    m_found.SetFileName(AppInfo::InProgramFolder(u"URLFound.dat"_s));
    m_found.Load(true);
    for (const SearchJob &job : Mission().MasterSearchList()) {
        // The definitions can have dropped an engine since the run began.
        if (!Record().PickedEngines.contains(job->EngineName()))
            continue;
        // Comes before the test for an address, so a search without one still brings in its
        // engine's notices.
        NoteUnsupportedSearches(job->EngineName());
        if (!job->Url().isEmpty())
            m_engineRows[job->EngineName()].append(VerifyUrl(job));
    }
    // VerifyUrl changes dates and marks in m_found for one job after another, so saving has to
    // wait for the last one.
    m_found.Save();
}

// Runs once per job, yet an engine has many jobs. Both halves therefore check whether their notice
// is already stored, otherwise the submitted addresses would be listed again for each job.
void CReportsUrlVerificationReport::NoteUnsupportedSearches(const QString &engine)
{
    const MissionDataType &record = Record();
    const QString anyPageNotice = Definition(engine).Text(u"URLAnyPageSearchNotSupported20");
    if (record.SearchURLsCheck2 == 1 && !anyPageNotice.isEmpty() && !m_engineNotes.contains(engine)) {
        const MissionDomains domains(record.DomainName, {});
        QStringList links;
        QStringList dates;
        for (const QString &domain : domains.Entries()) {
            links += PageLink(domain);
            // Escaped here because the joined dates contain line breaks as markup and are later
            // written as HTML.
            dates += SubmissionHistory::Last(engine, FormerName(engine), domain).Text().toHtmlEscaped();
        }
        const QString lineBreak = u"<br>\r\n"_s;
        // Sets the whole note, with the address notice left empty, so it must stand before the
        // part below that fills that field.
        m_engineNotes.insert(engine, {links.join(lineBreak), dates.join(lineBreak), anyPageNotice, {}});
    }

    const QString urlNotice = Definition(engine).Text(u"URLSearchNotSupported20");
    if (record.SearchURLsCheck != 1 || urlNotice.isEmpty()
        || !m_engineNotes.value(engine).UrlSearchNotSupported.isEmpty())
        return;
    // Creates the note if the engine has none yet, and otherwise leaves its other three fields as
    // they are.
    m_engineNotes[engine].UrlSearchNotSupported = urlNotice;
    for (const QString &url : record.SearchURLs.split(u"\r\n"_s)) {
        // The list ends at its first empty line, which also covers the empty piece behind a final
        // line break.
        if (url.isEmpty())
            break;
        // Only the address and the submission date are known without a search; the other columns
        // stay empty.
        UrlRow row;
        row.Url = PageLink(url);
        row.SubmissionDate = SubmissionHistory::Last(engine, FormerName(engine), url).Text();
        m_engineRows[engine].append(row);
    }
}

// Builds the row for one searched page and updates its stored dates and mark. Whether the page was
// found must be settled before the dates are fetched, because LastDateFound stores today's date
// for a found page.
CReportsUrlVerificationReport::UrlRow CReportsUrlVerificationReport::VerifyUrl(const SearchJob &job)
{
    const QString engine = job->EngineName();
    const QString packName = PackName(engine);
    const QString url = job->PlainUrl();
    const auto submission = SubmissionHistory::Last(engine, FormerName(engine), url);
    const bool hasFailed = Mission().HasFailed(*job);
    // A failed search still counts as found if today's date is already stored for the page, for
    // instance from an earlier run on the same day.
    const bool isFound = IsFound(job) || (hasFailed && StoredDate(engine, url) == Dates::Today());

    UrlRow row;
    row.Url = PageLink(url);
    row.SubmissionDate = submission.Text();
    const QString site = PackName(GlobalModule::GetEngineSubmitterName(packName));
    row.TimeToAllow = SiteDefinition(site).Text(u"TimeToAllowText");
    // Must precede LastDateFound. Without a stored first date this falls back to the last one: if
    // only day 100 is stored and the page is found on day 110, it shows day 100, whereas in
    // reverse order it would show 110.
    row.FirstDateFound = FirstDateFound(engine, url, isFound);
    row.LastDateFound = LastDateFound(engine, url, isFound);
    if (hasFailed && !isFound) { // no advice, and the submitter's mark stays as it is
        // A stored date stays in its column; only the "not found" text gives way, since a failed
        // search does not show that the page is missing.
        for (QString *date : {&row.FirstDateFound, &row.LastDateFound})
            date->replace(NotFoundText(), NotAvailableText());
        row.LastStatus = SearchFailedText();
        row.Recommendation = u"Run the mission again"_s;
        return row;
    }
    row.LastStatus = isFound ? GetLocalizedText(9449, u"Found"_s) : NotFoundText();

    const int daysToAllow = TextFunctions::LeadingInt(SiteDefinition(packName).Text(u"TimeToAllowDays"));
    // The time of day is dropped and the limit itself still counts as in time: with 14 days to
    // allow, day 14 is not overdue and day 15 is. A page never submitted has date 0, so the
    // difference is today's full day number and it normally counts as overdue.
    const bool isOverdue = std::abs(Dates::Today() - std::floor(submission.Date)) > daysToAllow;
    // The order of the cases matters. Being found outweighs lateness, and waiting is advised only
    // for a submission still in time whose engine is known; the rest get the advice to submit.
    if (isFound)
        row.Recommendation = GetLocalizedText(9452, u"No Action Needed"_s);
    else if (submission.Date != 0 && isOverdue)
        row.Recommendation = TextFunctions::Trim(GetLocalizedText(9453, u"Resubmit"_s) + u' '
                                                 + Definition(engine).Text(u"SubmitVia"));
    else if (submission.Date != 0 && submission.IsEngineKnown)
        row.Recommendation = GetLocalizedText(9454, u"Wait"_s);
    else
        row.Recommendation = SubmitAdvice(engine);
    // Called for found and waiting pages too, because with a false last argument it removes a mark
    // left by an earlier run.
    MarkForSubmission(engine, url, !isFound && isOverdue);
    return row;
}

// Accepts three kinds of proof: a domain search with matches, an address lookup whose match
// carries no status code, or an unsponsored ranking result of this engine that the job was looking
// for. The last is tried whenever the first two fail.
bool CReportsUrlVerificationReport::IsFound(const SearchJob &job) const
{
    if (job->IsDomainSearch && job->DomainSearchMatchCount > 0)
        return true;
    const QString engine = job->EngineName();
    if (!job->IsDomainSearch) {
        const UrlMatch match = Run().UrlMatches.LookupMatch(engine, job->PlainUrl());
        if (match && match->StatusCode.isEmpty())
            return true;
    }
    const MissionDomains domains(Record());
    return std::any_of(Run().Results.begin(), Run().Results.end(), [&](const RankingResult &result) {
        return result->Engine == engine && result->PagesFound && !result->IsSponsoredListing
            && domains.IsSought(*job, result->Url);
    });
}

// Returns the first date that is not 0, and 0 if there is none. Without a suffix the field holds
// the last date found; with "FirstFound" it holds the first.
double CReportsUrlVerificationReport::StoredDate(const QString &engine, const QString &url,
                                                 const QString &suffix) const
{
    // The present name comes first because StoreFoundValue writes under it; the former name and
    // the submitter's names only serve older entries.
    QStringList names{engine, FormerName(engine)};
    names += Definition(engine).Text(u"SubmitterName").split(u"\r\n"_s);
    // An engine without a former name or submitter names contributes empty strings, which are no
    // record names.
    names.removeAll(QString());
    for (const QString &name : names) {
        // Earlier versions keep a domain's dates under its name in quotation marks.
        for (const QString &page : {url, QString(u'"' + url + u'"')}) {
            // The suffix goes behind the closing quotation mark, not inside it.
            if (const double date = CommonProcs::TextToDate(m_found.GetValue(name, page + suffix)); date != 0)
                return date;
        }
    }
    return 0;
}

// Stores today's date only for a found page that has neither a first nor a last date, so a date
// already known is never replaced here.
QString CReportsUrlVerificationReport::FirstDateFound(const QString &engine, const QString &url, bool isFound)
{
    const QString suffix = u"FirstFound"_s;
    double date = StoredDate(engine, url, suffix);
    if (date == 0)
        date = StoredDate(engine, url);
    if (date != 0)
        return ShortDate(date);
    if (!isFound)
        return NotFoundText();
    StoreFoundValue(engine, url + suffix, CommonProcs::DateToText(Dates::Today()));
    return ShortDate(Dates::Today());
}

QString CReportsUrlVerificationReport::LastDateFound(const QString &engine, const QString &url, bool isFound)
{
    if (isFound) {
        StoreFoundValue(engine, url, CommonProcs::DateToText(Dates::Today()));
        return ShortDate(Dates::Today());
    }
    // A page not found now keeps its stored date, so the column shows when it was last seen.
    const double date = StoredDate(engine, url);
    return date == 0 ? NotFoundText() : ShortDate(date);
}

// SetFieldValue is given neither engine nor field, so it depends on the two calls before it having
// selected them. Keep the three in this order.
void CReportsUrlVerificationReport::StoreFoundValue(const QString &engine, const QString &field,
                                                    const QString &value)
{
    m_found.AddRecord(engine);
    m_found.AddField(field);
    m_found.SetFieldValue(value);
}

void CReportsUrlVerificationReport::MarkForSubmission(const QString &engine, const QString &url, bool submit)
{
    const QString mark = u"\\SubmitURL"_s;
    m_found.FindRecord(engine);
    // Old marks are removed under each spelling of the address before a new one is set; the other
    // way round, the new mark could be deleted again.
    for (const QString &address : PageKey::Spellings(url))
        m_found.DeleteField(address + mark);
    // The mark's field name is the address without its scheme followed by "\SubmitURL", unlike the
    // date fields, which use the address as it was passed in.
    if (submit)
        StoreFoundValue(engine, WithoutScheme(url) + mark, u"True"_s);
}

QString CReportsUrlVerificationReport::SubmitAdvice(const QString &engine) const
{
    const QString channel = TextFunctions::Trim(Definition(engine).Text(u"SubmitVia"));
    if (channel.isEmpty())
        return GetLocalizedText(9451, u"Submit"_s);
    QString html = channel;
    CMapString guided;
    guided.SetMapString(SiteDefinition().Text(u"GuidedSubmissionList"));
    const QString page = guided.LookupString(engine);
    // The channel becomes a link only if the guided list has a page for this engine and
    // SuppressRankora is 0; otherwise its plain name goes into the sentence.
    if (!page.isEmpty() && Record().SuppressRankora == 0)
        html = ReportHtml::Link(page, channel);
    return GetLocalizedText(9450, u"Submit %1"_s, {{u"%1"_s, html}});
}

// Template

std::optional<bool> CReportsUrlVerificationReport::Condition(const Node &node)
{
    const QString name = node.Name();
    // Rows of both the engine list and the address list carry this field, so the conditions work
    // inside either.
    const QString engine = Row().Text("EngineName"_L1);
    if (name == "ENGINEDISABLED"_L1)
        return IsDisabled(engine);
    if (name == "URLSSEARCHED"_L1)
        return (!Record().SearchURLs.isEmpty() && Record().SearchURLsCheck == 1)
            || Record().SearchURLsCheck2 == 1;
    // An engine without a note yields an empty one here, and so counts as supporting the search.
    if (name == "URLSEARCHSUPPORTED"_L1)
        return m_engineNotes.value(engine).UrlSearchNotSupported.isEmpty();
    if (name == "URLANYPAGESEARCHSUPPORTED"_L1)
        return m_engineNotes.value(engine).AnyPageSearchNotSupported.isEmpty();
    // An empty result says that the name is none of this report's conditions, which differs from a
    // condition that is false.
    return {};
}

std::optional<QString> CReportsUrlVerificationReport::ReplaceValue(const Node &node)
{
    const QString name = node.Name();
    if (name == "URLNOTFOUNDMESSAGE"_L1)
        return Record().SuppressRankora != 0 ? QString() : EngineDefinition().Text(u"URLNOTFOUNDMSG");
    if (name == "DISABLEDMESSAGE"_L1) {
        QString message;
        // Called for the message it fills in; the answer itself is not needed here.
        IsDisabled(Row().Text("EngineName"_L1), &message);
        return message;
    }
    return RankingReportWriter::ReplaceValue(node);
}

bool CReportsUrlVerificationReport::WriteList(const Node &list)
{
    const QString name = list.Name();
    // The jump list gets the same rows as the main list, so its bookmarks match the anchors there.
    if (name == "ENGINES"_L1 || name == "ENGINEJUMPLIST"_L1)
        WriteEngines(list);
    else if (name == "URLS"_L1)
        WriteUrls(list);
    else
        return false;
    return true;
}

void CReportsUrlVerificationReport::WriteEngines(const Node &list)
{
    // Follows the picked engines rather than the gathered rows, so an engine without rows still
    // appears.
    for (const QString &engine : Record().PickedEngines) {
        ReportContext row;
        if (const auto note = m_engineNotes.constFind(engine); note != m_engineNotes.cend()) {
            row.Add("DomainUrl"_L1, note->DomainUrl, As::Html);
            row.Add("DomainSubmissionDate"_L1, note->DomainSubmissionDate, As::Html);
            row.Add("UrlAnyPageSearchNotSupportedMessage"_L1, note->AnyPageSearchNotSupported, As::Html);
            row.Add("UrlSearchNotSupportedMessage"_L1, note->UrlSearchNotSupported, As::Html);
        }
        row.Add("EngineName"_L1, engine);
        row.Add("EngineBookmark"_L1, Anchor(engine));
        WriteRow(list, row);
    }
}

void CReportsUrlVerificationReport::WriteUrls(const Node &list)
{
    const QString engine = Row().Text("EngineName"_L1);
    const EngineNote note = m_engineNotes.value(engine);
    // The notice about the whole site takes the first, odd row.
    int number = note.AnyPageSearchNotSupported.isEmpty() ? 0 : 1;
    // An engine without rows gives an empty list, and nothing is written.
    for (const UrlRow &url : m_engineRows.value(engine)) {
        ReportContext row;
        row.Add("EngineName"_L1, engine);
        if (m_engineNotes.contains(engine))
            row.Add("UrlSearchNotSupportedMessage"_L1, note.UrlSearchNotSupported, As::Html);
        // Raised before use: numbering starts at 1, or at 2 when the site notice has taken the
        // first row.
        row.Add("ItemValue"_L1, ++number);
        row.Add("Url"_L1, url.Url, As::Html);
        row.Add("SubmissionDate"_L1, url.SubmissionDate);
        row.Add("TimeToAllow"_L1, url.TimeToAllow, As::Html);
        row.Add("FirstDateFound"_L1, url.FirstDateFound);
        row.Add("LastDateFound"_L1, url.LastDateFound);
        row.Add("LastStatus"_L1, url.LastStatus);
        // Written as HTML because SubmitAdvice may have put a link into it.
        row.Add("Recommendation"_L1, url.Recommendation, As::Html);
        WriteRow(list, row);
    }
}
