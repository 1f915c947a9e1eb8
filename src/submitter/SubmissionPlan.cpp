#include "submitter/SubmissionPlan.h"

#include "core/GlobalModule.h"
#include "core/SiteDefinition.h"
#include "platform/CommonModule.h"
#include "platform/SettingsFile.h"
#include "submitter/SubmitResultFiles.h"
#include "submitter/SubmitterHistory.h"
#include "submitter/SubmitterMission.h"
#include "submitter/SubmitterRunHost.h"

#include <cmath>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

SubmissionPlan::SubmissionPlan(SubmitterRunHost &host)
    : m_host(host)
    , m_mission(host.Mission())
    , m_duplicates{GetLocalizedText(12020, u"Duplicate Submission"_s),
                   GetLocalizedText(12021, u"&Remove All Duplicates"_s),
                   GetLocalizedText(12022, u"&Keep All Duplicates"_s)}
    , m_ranking{u"Top Ranking Url"_s, u"&Remove All Ranking Urls"_s, u"&Keep All Ranking Urls"_s}
{
}

std::optional<CSubmitterRecords> SubmissionPlan::CREATESUBMITLISTS()
{
    GlobalModule::SetStatus(GetLocalizedText(12023, u"Creating submission list."_s) + u".."_s);
    const SubmitResultFiles files(m_mission);
    CSubmitterRecords records;
    int row = 0;
    for (SubmitterPage page : m_host.Rows()) {
        ++row;
        if (!page.Selected)
            continue;
        CSubmitterRecord record{.Index = row,
                                .Url = page.BuildPageUrl(m_mission.Domain),
                                .Engine = page.Engine,
                                .ResultsFile =
                                    files.GetSubmitResultFilename(SubmitResultFiles::Reply, 0, row),
                                .DateSubmitted = Dates::Now()};
        const bool isSurplus =
            SiteDefinition(page.Engine).Boolean(u"HomePageOnly") && !TurnIntoHomePage(record);
        const Choice choice = isSurplus ? Choice::Drop : Decide(record);
        if (choice == Choice::Cancel)
            return {};
        if (choice == Choice::Keep) {
            records.Add(record);
            continue;
        }
        page.Selected = false;
        page.NotApplicable |= isSurplus;
        m_host.RowChanged(row, page);
    }
    TellOfUnselectedPages();
    return records;
}

QString SubmissionPlan::HomePageOf(const QString &url, const QString &domain)
{
    const QString own = SubmitterPage().BuildPageUrl(domain);
    return url.startsWith(own, Qt::CaseInsensitive) ? own : CommonProcs::CombineUrl(url, u"/"_s);
}

bool SubmissionPlan::TurnIntoHomePage(CSubmitterRecord &record)
{
    record.Url = HomePageOf(record.Url, m_mission.Domain);
    const std::pair key(record.Url.toLower(), record.Engine);
    if (!m_homePages.contains(key)) {
        m_homePages.insert(key);
        return true;
    }
    if (!m_enginesWithDroppedPages.contains(record.Engine))
        m_enginesWithDroppedPages.append(record.Engine);
    return false;
}

SubmissionPlan::Choice SubmissionPlan::Decide(const CSubmitterRecord &record)
{
    if (std::floor(SubmitterHistory::LastSubmitted(record.Engine, record.Url)) == Dates::Today()) {
        const bool isAsked = !m_duplicates.ForAll; // one question about a row is enough
        const Choice choice = m_duplicates.Ask(
            GetLocalizedText(12019,
                             u"You have already successfully submitted '%1' to %2 today.\\r\\n\\r\\n"
                             "Do you want to remove this URL from the submission list?"_s,
                             {{u"%1"_s, record.Url}, {u"%2"_s, record.Engine}}));
        if (isAsked || choice != Choice::Keep)
            return choice;
    }
    if (!m_mission.SkipRankingUrls || !IsRanking(record))
        return Choice::Keep;
    return m_ranking.Ask(
        u"A Zevazezu mission found '%1' listed in the top %2 matches during the last %3 days."
        "\r\n\r\nDo you want to remove this URL from the submission list?\r\n"_s.arg(
            record.Url, m_mission.SkipRankingPosition, m_mission.SkipRankingDays));
}

bool SubmissionPlan::IsRanking(const CSubmitterRecord &record)
{
    if (!m_findings)
        m_findings.emplace();
    return m_findings->IsRanking(record.Url, record.Engine,
                                 TextFunctions::LeadingInt(m_mission.SkipRankingPosition),
                                 TextFunctions::LeadingInt(m_mission.SkipRankingDays));
}

SubmissionPlan::Choice SubmissionPlan::Question::Ask(const QString &text)
{
    if (ForAll || GlobalModule::UnattendedRun)
        return ForAll.value_or(Choice::Drop);

    enum Answer { Yes = 1, No = 2, YesToAll = 3, NoToAll = 4 };
    const int answer =
        Questions::Ask({.Text = text,
                        .Title = Title,
                        .Picture = Questions::Icon::Question,
                        .Buttons = {GetLocalizedText(8736, u"&Yes"_s), GetLocalizedText(8737, u"&No"_s),
                                    RemoveAll, KeepAll, GetLocalizedText(3303, u"Cancel"_s)}});
    const Choice choice = answer == Yes || answer == YesToAll ? Choice::Drop
        : answer == No || answer == NoToAll                   ? Choice::Keep
                                                              : Choice::Cancel;
    if (answer == YesToAll || answer == NoToAll)
        ForAll = choice;
    return choice;
}

void SubmissionPlan::TellOfUnselectedPages() const
{
    constexpr QStringView Section = u"Submitter";
    constexpr QStringView Key = u"WarnPagesDropped";
    if (m_enginesWithDroppedPages.isEmpty() || GlobalModule::UnattendedRun
        || SettingsFile::ReadInt(Section, Key, 1) == 0)
        return;
    Questions::Box box{
        .Text = GetLocalizedText(
            12025,
            u"The engine(s) %1 only allow submission of the home page/root URL. Therefore, any "
            "sub-pages to these engine(s) have been unselected because they would only be "
            "rejected."_s,
            {{u"%1"_s, m_enginesWithDroppedPages.join(u", "_s)}}),
        .Title = GetLocalizedText(12026, u"Some Pages Unselected"_s),
        .Picture = Questions::Icon::Information,
        .Buttons = {GetLocalizedText(3302, u"OK"_s)},
        .CheckBoxText = GetLocalizedText(12024, u"&Do not display again"_s)};
    Questions::Ask(box);
    if (box.CheckBoxValue)
        SettingsFile::Write(Section, Key, u"0"_s);
}
