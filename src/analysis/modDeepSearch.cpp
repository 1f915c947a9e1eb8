#include "analysis/modDeepSearch.h"

#include "analysis/CAnalyzerInfo.h"
#include "analysis/CriticDownload.h"
#include "analysis/DeepSearchExport.h"
#include "analysis/LinkPopularity.h"
#include "analysis/ModAnalyzer.h"
#include "analysis/TopPagesFile.h"
#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "core/MainWindowHost.h"
#include "core/MissionTexts.h"
#include "core/RunOutcome.h"
#include "core/WebPageEditor.h"
#include "platform/CommonModule.h"
#include "platform/SettingsFile.h"

#include <QFileInfo>
#include <QProcess>
#include <QScopeGuard>
#include <QTimer>

using namespace Qt::StringLiterals;
using namespace modDeepSearch;
using CommonModule::GetLocalizedText;

namespace {
/// The statistics look at the first thirty pages, and set those of the sixth ten against them.
bool IsPassedOver(int position)
{
    return position >= 31 && position <= 50;
}

EngineDefinition Definition(const QString &engine)
{
    return EngineDefinition(CommonProcs::MakeSafeName(engine));
}

/// The path with its file's name cut at the first dot, and this behind it.
QString WithEnding(const QString &path, const QString &ending)
{
    return CommonProcs::PathJoin(CommonProcs::GetFolder(path),
                                 CommonProcs::GetFileName(path).section(u'.', 0, 0) + ending);
}

QString ExportFileOfThisRun(ExportKind kind)
{
    const QString path = ExportFileName();
    if (path.isEmpty() || !GlobalModule::UnattendedRun)
        return path;
    return WithEnding(path,
                      kind == InexactExport     ? u"_inexact.csv"_s
                          : kind == ExactExport ? u"_exact.csv"_s
                                                : u"_single.csv"_s);
}

void ShowWarnings(const QString &path)
{
    if (path.isEmpty() || GlobalModule::UnattendedRun)
        return;
    const QString editor = GlobalModule::GetWebPageEditorPath();
    if (editor.isEmpty() || !QProcess::startDetached(editor, {path}))
        Questions::Tell(GetLocalizedText(4111, u"No editor could be started for this file:"_s) + u"\r\n"_s
                            + path + WebPageEditor::SettingHint(),
                        GetLocalizedText(10835, u"Shell Error"_s), Questions::Icon::Warning);
}

/// False when the user gives up.
bool Reconnect()
{
    while (!MainWindowHost::Required().InsureConnection(false)) {
        if (!Questions::Confirm(
                GetLocalizedText(
                    4103, u"Unable to re-establish an Internet Connection!\r\nDo you wish to try again?"_s),
                GetLocalizedText(4104, u"No Internet Connection"_s)))
            return false;
    }
    return true;
}

/// One deep search. Its steps answer False when it was stopped.
class DeepSearch {
public:
    DeepSearch(DeepSearchHost &host, const Mission &mission, RunOutcome &outcome)
        : m_host(host)
        , m_mission(mission)
        , m_outcome(outcome)
    {
    }
    bool Run();

private:
    void OpenExport();
    bool AnalyzeSearches();
    bool IsLeftFromEarlierRun(const QString &list) const;
    bool AnalyzeSearch(const QString &engine, const QString &keyword);
    bool AnalyzePage(const QString &engine, const QString &keyword, const QString &line, int position);
    void JudgePages();
    bool CountEngineLinks(const QString &counter, const QString &item);
    bool MayGoOn(bool reconnect);

    DeepSearchHost &m_host;
    const Mission m_mission;
    RunOutcome &m_outcome;
    AnalysisRun m_run{.DeepSearchAnalysis = true};
    std::optional<DeepSearchExport> m_export;
    int m_triedPages = 0;
    int m_skippedPages = 0;
};

bool DeepSearch::Run()
{
    QTimer stop; // it ends the transfer that is under way, too
    stop.callOnTimeout([this] { m_run.AnalysisCancelled |= m_host.ReportsCancelled(); });
    stop.start(100);
    OpenExport();
    m_host.ShowDeepSearch(true);
    bool complete = AnalyzeSearches();
    if (complete)
        JudgePages();
    if (complete && m_mission.LinkPopularity) {
        const QString counter = EngineDefinition().Text(u"EngineForLinkPop");
        complete =
            CountEngineLinks(counter, u"LinkPopularity"_s) && CountEngineLinks(u"Alexa"_s, u"AlexaRating"_s);
    }
    if (m_export)
        ShowWarnings(m_export->Close());
    if (m_export && complete && m_skippedPages < m_triedPages)
        m_outcome.AddNote(u"The deep search has written its table to %1"_s.arg(
            ExportFileOfThisRun(m_mission.Settled.Kind)));
    return complete;
}

void DeepSearch::OpenExport()
{
    const ExportAnswer answer = m_mission.Settled.Answer;
    const QString path = ExportFileOfThisRun(m_mission.Settled.Kind);
    if (!path.isEmpty() && (answer != CancelExport || !CommonProcs::FileExists(path)))
        m_export.emplace(path, answer == OverwriteExport);
}

bool DeepSearch::AnalyzeSearches()
{
    for (const QString &engine : m_mission.Engines) {
        for (const QString &line : m_mission.Keywords.split(u'\n')) {
            const QString keyword = line.trimmed();
            if (!MayGoOn(true) || (!keyword.isEmpty() && !AnalyzeSearch(engine, keyword)))
                return false;
        }
    }
    return MayGoOn(false);
}

/// Its positions would go into the table with today's date.
bool DeepSearch::IsLeftFromEarlierRun(const QString &list) const
{
    return m_mission.ListsOfFailedSearches.contains(list)
        && !(ModAnalyzer::IsCutShort(list) && QFileInfo(list).lastModified().date() == QDate::currentDate());
}

bool DeepSearch::AnalyzeSearch(const QString &engine, const QString &keyword)
{
    const QString path = ModAnalyzer::TopPagesFileName(engine, keyword);
    if (!CommonProcs::FileExists(path) || IsLeftFromEarlierRun(path))
        return true;
    // Later pages stand in for those that cannot be analysed.
    const int reserve = Definition(engine).Text(u"IndexDateStart").isEmpty() ? 2 : 3;
    const QStringList lines = TopPagesFile::ReadLines(path).mid(0, m_mission.TopPages * reserve);
    int counted = 0;
    for (int position = 1; position <= lines.size() && counted < m_mission.TopPages; ++position) {
        const QString &line = lines[position - 1];
        GlobalModule::SetStatus(GetLocalizedText(4105, u"Processing...%1"_s, {{u"%1"_s, line}}));
        CommonProcs::ProcessMessages();
        if (!MayGoOn(false))
            return false;
        if (!line.isEmpty())
            counted += IsPassedOver(position) || AnalyzePage(engine, keyword, line, position);
    }
    if (counted < m_mission.TopPages && ModAnalyzer::IsCutShort(path))
        m_outcome.AddProblem(
            u"The list of %1 for '%2' was cut short by a failed search."_s.arg(engine, keyword));
    return true;
}

/// Whether the page counts.
bool DeepSearch::AnalyzePage(const QString &engine, const QString &keyword, const QString &line, int position)
{
    CCriticComparisonPage page;
    TopPagesFile::ParseLine(line, page);
    const bool cached = !page.CachedURL.isEmpty();

    CAnalyzerInfo info;
    info.Export = m_export ? &*m_export : nullptr;
    info.Page_URLIn = cached ? page.CachedURL : page.Url;
    info.Page_DomainName = ModAnalyzer::HostOf(info.Page_URLIn);
    info.Page_SearchEngine = engine;
    info.Page_SearchKeywords =
        m_mission.Settled.Keywords == WithoutQuotes ? ModAnalyzer::StripQuotes(keyword) : keyword;
    info.Page_SearchPosition = position;
    info.Page_PartialMatch = TextFunctions::SameText(
        GlobalModule::EngineAverages.GetValue(engine, u"EnablePartialMatching"_s), u"YES");
    info.Page_Summarize = 1;
    const AnalysisOutcome analysis = ModAnalyzer::RunPageAnalysis(
        m_run, info,
        cached ? MissionModule::ExpandCharCodes(Definition(engine).Text(u"AltAnalysisURLParseStart"))
               : QString());
    if (analysis.PageRejected() && m_export)
        m_export->NoteSkippedPage(info, analysis.MainPageProblem);
    ++m_triedPages;
    m_skippedPages += analysis.PageRejected();
    return !analysis.PageRejected();
}

void DeepSearch::JudgePages()
{
    if (m_skippedPages == 0)
        return;
    const QString text =
        u"The deep search could not analyze %1 of %2 pages."_s.arg(m_skippedPages).arg(m_triedPages);
    if (m_skippedPages == m_triedPages)
        m_outcome.Fail(text);
    else
        m_outcome.AddNote(text);
}

/// Asks `counter` about the site of every engine, and keeps the answers as that item.
bool DeepSearch::CountEngineLinks(const QString &counter, const QString &item)
{
    const ModAnalyzer::LinkQuery query{counter, Definition(counter).Text(u"PopularityLink")};
    const QString path = AppInfo::InProgramFolder(u"rk_eng20LINKPOP.cfg"_s);
    KeyedDataFile counts;
    counts.Load(path);
    int enginesWithLinks = 0;
    for (const QString &engine :
         CommonProcs::Tokens(EngineDefinition().Text(u"EngineList@Opal300"), u","_s)) {
        if (!MayGoOn(false))
            return false;
        const QString host = ModAnalyzer::HostOf(Definition(engine).Text(u"MainPage"));
        if (const int links =
                ModAnalyzer::CountLinks(m_run, query, host, GlobalModule::EngineAveragesSG).value_or(0)) {
            ++enginesWithLinks;
            counts.SetValue(CommonProcs::MakeSafeName(engine) + item, QString::number(links));
            counts.Save(path);
        }
    }
    if (enginesWithLinks == 0 && !query.Pattern.isEmpty())
        m_outcome.AddProblem(u"%1 gave no link counts."_s.arg(counter));
    counts.SetValue(item + u"EngineCount"_s, enginesWithLinks);
    counts.SetValue(item + u"LastUpdate"_s, QVariant::fromValue(DateValue{Dates::Now()}));
    counts.Save(path);
    return true;
}

/// Waits while the user wants a pause.
bool DeepSearch::MayGoOn(bool reconnect)
{
    if (m_host.ReportsCancelled() || m_run.AnalysisCancelled)
        return false;
    if (!m_host.DeepSearchMissionPaused())
        return true;
    m_host.BeginDeepSearchPause();
    Questions::Tell(4101, u"This Deep Search is paused. Click OK to continue it."_s, 4102,
                    u"Deep Search Paused"_s, Questions::Icon::Warning);
    const bool connected = !reconnect || Reconnect();
    m_host.EndDeepSearchPause();
    return connected;
}
} // namespace

QString modDeepSearch::ExportFileName()
{
    const QString name = SettingsFile::Read(u"Critic", u"ExportforSearch").trimmed();
    if (name.isEmpty())
        return {};
    const QString path = CommonProcs::IsAbsolutePath(name) ? name : AppInfo::InProgramFolder(name);
    return CommonProcs::GetFileName(path).contains(u".csv", Qt::CaseInsensitive)
        ? path
        : WithEnding(path, u".csv"_s);
}

bool modDeepSearch::ANALYZETOPPAGES(DeepSearchHost &host, const Mission &mission, RunOutcome &outcome)
{
    const auto end = qScopeGuard([&] {
        GlobalModule::SetStatus({});
        host.ShowDeepSearch(false);
    });
    GlobalModule::SetStatus(GetLocalizedText(4100, u"Wait."_s) + u"....."_s);
    return DeepSearch(host, mission, outcome).Run();
}
