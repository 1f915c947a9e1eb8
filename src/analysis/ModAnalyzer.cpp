#include "analysis/ModAnalyzer.h"

#include "analysis/CCriticAnalyzer.h"
#include "analysis/CriticDownload.h"
#include "analysis/TopPagesFile.h"
#include "core/CCompanyInfo.h"
#include "core/CFile.h"
#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"

#include <QDir>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
/// False when the user wants the log as it is.
bool PrepareProbeLog(const QString &path)
{
    enum { Append = 1, Overwrite };
    if (!CommonProcs::FileExists(path))
        return true;
    const int answer = Questions::Ask({
        .Text = path + u"\r\n"_s + GetLocalizedText(12515, u"File Exists! What would you like to do?"_s),
        .Title = GetLocalizedText(10970, u"File Exists"_s),
        .Picture = Questions::Icon::Question,
        .Buttons = {GetLocalizedText(9878, u"&Append"_s), GetLocalizedText(9877, u"&Overwrite"_s),
                    GetLocalizedText(3220, u"&Cancel"_s)},
    });
    if (answer == Overwrite)
        CommonModule::RemoveFile(path);
    return answer == Append || answer == Overwrite;
}

void ProbeSites(const QString &topPagesFile, CFile &log)
{
    AnalysisRun run{.NoToAllLocalCopies = true};
    QStringList lines;
    FailSafe::Quietly([&] { lines = TopPagesFile::ReadLines(topPagesFile); });
    for (qsizetype i = 0; i < lines.size() - 1; ++i) {
        const QString address = lines[i].section(u'|', 0, 0);
        const QString site = address.left(address.lastIndexOf(u'/'));
        const QString answer = ModAnalyzer::GetDownloadedFile(run,
                                                              {.UrlToDownload = site + u"/uioiuoerwjk.htm"_s,
                                                               .MainPageDomain = u"PageStringTests"_s,
                                                               .SkipSizeWarnings = true,
                                                               .AnyContent = true})
                                   .FileName;
        CFile page;
        if (answer.isEmpty() || !page.OpenFile(answer, CFile::ReadTextShared, true, false))
            continue;
        log.WriteLine(u"<H1>%1</H1>"_s.arg(
            GetLocalizedText(12516, u"Attempted: %1"_s, {{u"%1"_s, site.toHtmlEscaped()}})));
        log.WriteLine(page.ReadFile());
    }
}
} // namespace

AnalysisOutcome ModAnalyzer::RunPageAnalysis(AnalysisRun &run, CAnalyzerInfo &info,
                                             const QString &sParseStartMarker)
{
    return CCriticAnalyzer(run, info).Analyze(sParseStartMarker);
}

void ModAnalyzer::TESTPAGESTRINGS(const QString &badpage)
{
    const QDir results(TopPagesFolder());
    CFile log;
    if (!PrepareProbeLog(badpage) || !results.exists() || results.isEmpty()
        || !log.OpenFile(badpage, CFile::AppendText, true))
        return;
    const auto clearStatus = qScopeGuard(GlobalModule::CLEARSTATUS);
    QStringList files;
    for (const QString &engine : results.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
        CommonProcs::AddFilesToCollection(files, results.filePath(engine), u"*.dta"_s);
    for (const QString &file : std::as_const(files))
        ProbeSites(file, log);
    log.CloseFile();
}

bool ModAnalyzer::CHECKFOREXISTANCE(const QString &folder, const QString &fileName, bool showErrorMsg)
{
    const QString path = CommonProcs::PathJoin(folder, CommonProcs::TrimChars(fileName, u" \\/"_s));
    const bool exists = CommonProcs::FileExists(path);
    const QString site = HostOf(CCompanyInfo::WebSite());
    if (!exists && showErrorMsg)
        Questions::Tell(
            GetLocalizedText(12527,
                             u"File %1 was not found.\r\nThis file should be present. Download %2 from %3 "
                             "and reinstall to restore this file."_s,
                             {{u"%1"_s, path},
                              {u"%2"_s, AppInfo::ProductName()},
                              {u"%3"_s, site.isEmpty() ? u"its supplier"_s : site}}),
            GetLocalizedText(8715, u"File Not Found"_s), Questions::Icon::Warning);
    return exists;
}
