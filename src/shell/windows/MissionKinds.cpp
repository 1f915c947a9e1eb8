/*
 * Builds the table of what the user can begin, and answers lookups in it. OwnKinds describes the
 * program's own entries; All puts those from HostedKinds behind them, once, and keeps the result.
 * Of, OfFile and OfWindow go through Find, which searches that table and then the meta-tag tools
 * and hands out pointers into these lists, so the lists must stay as they are. WithFiles and
 * Filter draw on All alone. An entry begins through its own Begin function or, where that is null,
 * through MakeWindow.
 */
#include "shell/windows/MissionKinds.h"

#include "builder/windows/frmGenerator.h"
#include "connectors/windows/CWordTrackerMgr.h"
#include "connectors/windows/Connectors.h"
#include "manager/windows/frmMissionManager.h"
#include "critic/windows/frmAnalyzer.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/Screen.h"
#include "ranking/windows/MissionForm.h"
#include "scheduler/SchedulerClient.h"
#include "shell/windows/HostedKinds.h"
#include "shell/windows/MissionManager.h"
#include "shell/windows/frmExpressMission.h"
#include "submitter/windows/frmSubmitter.h"
#include "upload/windows/frmUploadManager.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
/// The wizard comes first, and may make and run a mission by itself.
QWidget *BeginRanking(QWidget *frame)
{
    const frmExpressMission::Outcome outcome = frmExpressMission::Run(frame);
    // The wish for a window wins: if the outcome also names a mission to run, that mission is not
    // opened here.
    if (outcome.WantsMissionWindow) {
        // Lives until the return below has its value, so it spans the making of the window.
        const BusyPointer busy;
        return MissionForm::NewMission();
    }
    if (!outcome.MissionToRun.isEmpty())
        MainFormHost::Current().OpenFile(outcome.MissionToRun, true, false);
    // Null even when a mission file was opened above: by this way the caller gets no window to
    // bring to the front.
    return nullptr;
}

// The manager object is a temporary and is gone once the launch call returns. There is no child
// window to report, hence the null here and no WindowClass in the table row.
QWidget *BeginKeywordService(QWidget *frame)
{
    CWordTrackerMgr(frame).LaunchWordTracker();
    return nullptr;
}

// The frame is not needed, but the parameter must stay: MissionKind::Begin is a plain function
// pointer of this signature.
QWidget *BeginLogAnalysis(QWidget *)
{
    Connectors::LaunchLoglumen();
    return nullptr;
}

QWidget *BeginScheduler(QWidget *)
{
    SchedulerClient::Show();
    return nullptr;
}

// Relies on the host's new Critic window being a frmAnalyzer, the class that the Critic row names
// in both WindowClass and MakeWindow. Change them together.
void OpenInCritic(const QString &page)
{
    qobject_cast<frmAnalyzer *>(MainFormHost::Current().NewMission(MissionType::Critic))->SetPage(page);
}

// Fields must follow the order of their declaration in MissionKind. A row without an Extension
// counts as having no files, so WithFiles, OfFile and Filter pass it over. Ranking has both Begin
// and MakeWindow: New goes through the wizard, while MakeWindow still supplies a plain window
// ready for OpenMission.
QList<MissionKind> OwnKinds()
{
    // Names and texts are stored by value while the list is built. As All keeps its first result,
    // they stay as they were at that first call.
    return {
        {.Type = MissionType::MissionManager,
         .Name = u"Mission Manager"_s,
         .Purpose = u"All your missions"_s,
         .Description =
             u"Improving your Web site's visibility on the search engines is a process. The Mission "
             "Manager makes the management of this process easy. From here you can see at a glance "
             "all of your mission files for generating new pages, optimizing existing pages, "
             "submitting, reporting, and more."_s,
         .Begin = [](QWidget *) -> QWidget * { return MissionManager::ShowMissionList(MissionType::Any); },
         .WindowClass = &frmMissionManager::staticMetaObject},
        {.Type = MissionType::KeywordService,
         .Name = u"Wordtracker Keywords"_s,
         .Purpose = u"Find keywords"_s,
         .Description =
             u"For most people, your first stop should be Wordtracker Keywords.  It is essential to create a "
             "list of the most popular and effective keywords and phrases that apply to your Web site.  Your "
             "next step would be to check your rankings in the Zevazezu for that keyword list."_s,
         .Begin = BeginKeywordService},
        {.Type = MissionType::Ranking,
         .Name = u"Zevazezu"_s,
         .Purpose = u"Ranking reports"_s,
         .Description = GetLocalizedText(
             4600,
             u"Use the Zevazezu to save hours of time by automating dozens of searches to see how "
             "well your pages rank for the keywords that people might search on to find you.  "
             "Knowing how you're currently positioned is a key step before taking action to "
             "improve your rankings."_s),
         .Begin = BeginRanking,
         .WindowClass = &MissionForm::staticMetaObject,
         .Extension = u"mis"_s,
         .Filter = GetLocalizedText(4607, u"Zevazezu Mission Files (*.mis)|*.mis"_s),
         .MakeWindow = MakeMissionWindow<MissionForm>,
         .RunsUnattended = true},
        {.Type = MissionType::PageBuilder,
         .Name = u"Page Builder"_s,
         .Purpose = u"Create pages"_s,
         .Description = GetLocalizedText(
             4601,
             u"The next step is to generate optimized pages which target keywords and phrases that "
             "apply to your Web site's content.  Creating pages that score high against millions "
             "of other search engine pages has traditionally been both difficult and time "
             "consuming."_s),
         .WindowClass = &frmGenerator::staticMetaObject,
         .Extension = u"gmis"_s,
         .Filter = GetLocalizedText(4948, u"Page Builder Mission Files (*.gmis)|*.gmis"_s),
         .MakeWindow = MakeMissionWindow<frmGenerator>},
        {.Type = MissionType::Critic,
         .Name = u"Zara Veveda"_s,
         .Purpose = u"Page critic"_s,
         .Description = GetLocalizedText(
             4602,
             u"The Zara Veveda will analyze your existing pages, or pages you've generated.  It will then "
             "provide detailed statistics and specific advice on how you can optimize your page's content "
             "to rank higher on each major search engine."_s),
         .WindowClass = &frmAnalyzer::staticMetaObject,
         .Extension = u"cmis"_s,
         .Filter = GetLocalizedText(8816, u"Zara Veveda Mission Files (*.cmis)|*.cmis"_s),
         .MakeWindow = MakeMissionWindow<frmAnalyzer>,
         .OpenPage = OpenInCritic},
        {.Type = MissionType::UploadManager,
         .Name = u"Upload Manager"_s,
         .Purpose = u"Publish by FTP"_s,
         .Description = GetLocalizedText(
             4603, u"Once your pages are ready, %1 can upload the changed pages to your site."_s,
             {{u"%1"_s, AppInfo::ProductName()}}),
         .WindowClass = &frmUploadManager::staticMetaObject,
         .Extension = u"umis"_s,
         .Filter = GetLocalizedText(9688, u"Upload Mission Files (*.umis)|*.umis"_s),
         .MakeWindow = MakeMissionWindow<frmUploadManager>,
         .RunsUnattended = true},
        {.Type = MissionType::Submitter,
         .Name = u"Submitter"_s,
         .Purpose = u"Submit pages"_s,
         .Description =
             u"Once you've uploaded your optimized Web pages, the Submitter sends their addresses to "
             "IndexNow, and helps you to submit them to other sites by hand."_s,
         .WindowClass = &frmSubmitter::staticMetaObject,
         .Extension = u"smis"_s,
         .Filter = GetLocalizedText(9672, u"Submitter Mission Files (*.smis)|*.smis"_s),
         .MakeWindow = MakeMissionWindow<frmSubmitter>,
         .RunsUnattended = true},
        {.Type = MissionType::LogAnalysis,
         .Name = u"Loglumen Analytics"_s,
         .Purpose = u"Analyze traffic"_s,
         .Description = GetLocalizedText(
             4605,
             u"You have invested the time to optimize your site to improve your search position.  Now you "
             "need to understand exactly which engines and keywords drive the most qualified, "
             "highly-targeted traffic to your site.  Loglumen 7 analytics enables you to more wisely invest "
             "your time and money in search activities by allowing you to distinguish between organic and "
             "paid search results, drill down into results by search engine or search phrase, and to "
             "integrate cost data for complete ROI analysis."_s),
         .Begin = BeginLogAnalysis},
        {.Type = MissionType::Scheduler,
         .Name = u"Scheduler"_s,
         .Purpose = u"Run on a timetable"_s,
         .Description = GetLocalizedText(
             4606,
             u"Improving and maintaining your positions is a process. %1 takes this normally complex task "
             "and makes it simple.  The Scheduler allows you to automate tasks such as submitting and "
             "reporting to run after hours, thus saving you valuable time.  Go back and run the Zevazezu to "
             "monitor your progress over time!"_s,
             {{u"%1"_s, AppInfo::ProductName()}}),
         .Begin = BeginScheduler},
    };
}

// Gives the first entry that passes the test, or null. An entry of All therefore wins over a
// meta-tag tool that passes the same test.
template <class Test> const MissionKind *Find(Test test)
{
    // Goes over addresses of the lists, not copies: the pointer returned below must still be valid
    // after this function has ended.
    for (const QList<MissionKind> *kinds : {&MissionKinds::All(), &MissionKinds::MetaTagTools()}) {
        if (const auto found = std::ranges::find_if(*kinds, test); found != kinds->end())
            return &*found;
    }
    return nullptr;
}
} // namespace

namespace MissionKinds {

const QList<MissionKind> &All()
{
    // Built at the first call and kept until the program ends. A hosted tool installed after that
    // does not show up before the next start.
    static const QList<MissionKind> kinds = OwnKinds() + HostedKinds();
    return kinds;
}

QList<MissionKind> WithFiles()
{
    QList<MissionKind> kinds = All();
    // Works on a copy, so the shared table keeps its rows. Pointers into this result last only as
    // long as the caller holds it.
    kinds.removeIf([](const MissionKind &kind) { return !kind.HasFiles(); });
    return kinds;
}

// The type must have a row in one of the lists, as the result is dereferenced unchecked. For a
// hosted tool that means it must be installed.
const MissionKind &Of(MissionType type)
{
    return *Find([type](const MissionKind &kind) { return kind.Type == type; });
}

const MissionKind *OfFile(const QString &path)
{
    return Find([&](const MissionKind &kind) {
        // The dot keeps the extensions apart: "site.gmis" ends with "mis" but not with ".mis", so
        // it goes to Page Builder and not to Ranking. "SITE.MIS" is still Ranking. Without the
        // HasFiles test, an empty extension would leave a lone dot and match any path that ends in
        // one.
        return kind.HasFiles() && path.endsWith(u'.' + kind.Extension, Qt::CaseInsensitive);
    });
}

const MissionKind *OfWindow(const QWidget *window)
{
    // The cast also succeeds for classes derived from WindowClass, and gives null for a null
    // window, which thus has no kind.
    return Find(
        [window](const MissionKind &kind) { return kind.WindowClass && kind.WindowClass->cast(window); });
}

QString Filter()
{
    QString filter;
    for (const MissionKind &kind : WithFiles())
        filter += kind.Filter + u'|';
    // Each kind has added its label and pattern with a bar behind them, such as "Zevazezu Mission
    // Files (*.mis)|*.mis|", so this last pair joins on directly and leaves no bar at the end.
    return filter + GetLocalizedText(2519, u"All Files"_s) + u" (*.*)|*.*"_s;
}
} // namespace MissionKinds
