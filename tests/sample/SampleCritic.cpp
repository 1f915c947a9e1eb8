#include "SampleCritic.h"

#include "analysis/ModAnalyzer.h"
#include "core/GlobalModule.h"
#include "critic/CriticEngine.h"
#include "critic/CriticMission.h"
#include "critic/CriticRun.h"
#include "engines/EngineCatalogue.h"
#include "platform/AppInfo.h"
#include "platform/RunTimeError.h"
#include "support/SampleEngine.h"
#include "support/WholeFiles.h"

#include <iostream>

using namespace Qt::StringLiterals;

namespace {
/// As many a first page is: friendly, and with room for advice.
constexpr char Page[] = R"(<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>Welcome to Riverside Tea House</title>
</head>
<body>
<h1>Our spring selection</h1>
<img src="garden.jpg">
<p>Every spring we taste the new harvest and choose six leaves for the tea room. This year four of them
are green: a Sencha from Shizuoka, a Dragon Well, a Jasmine Pearl and a roasted Hojicha.</p>
<p>Green tea wants water well below the boil, and two minutes are enough. Come and try a pot by the
river, or take a tin home. <a href="room.html">Click here</a> for our opening hours.</p>
</body>
</html>
)";
} // namespace

QString CriticiseSamplePage()
try {
    if (!GlobalModule::INITIALIZEGLOBALVARIABLES()) {
        std::cerr << "The page was not analysed: Rankora is running on the sample's folder.\n";
        return {};
    }
    CriticMission mission = CriticMission::New();
    mission.DomainName = SampleEngine::Domain();
    mission.PageName = AppInfo::InProgramFolder(u"Riverside Tea site/green.html"_s);
    mission.Keywords = SampleEngine::Keywords().join(", "_L1);
    mission.SelectedKeyword = u"green tea"_s;
    mission.IgnoreNoiseWords = true;
    mission.SearchEngine = GenericEngineName();
    if (!QFile::exists(mission.PageName)) // the user may have followed the advice
        WriteAll(mission.PageName, Page);

    CAnalyzerInfo info =
        CriticRun::FillAnalyzerInfo(mission, CriticEngine(mission.SearchEngine).NoiseWords());
    AnalysisRun run;
    const AnalysisOutcome outcome = ModAnalyzer::RunPageAnalysis(run, info);
    mission.ResultsPath = outcome.ReportPath;
    if (mission.ResultsPath.isEmpty() || outcome.PageRejected()) {
        std::cerr << "The page was not analysed. " << qPrintable(outcome.MainPageProblem) << '\n';
        return {};
    }
    mission.Write(AppInfo::InProgramFolder(u"Riverside Tea.cmis"_s));
    return mission.ResultsPath;
} catch (const RunTimeError &error) {
    std::cerr << "The page was not analysed. " << error.what() << '\n';
    return {};
}
