#include "bench/Bench.h"
#include "core/GlobalModule.h"
#include "missions/MissionSlots.h"
#include "ranking/CMissionState.h"
#include "ranking/SearchJobBuilder.h"
#include "ranking/SearchPlan.h"
#include "support/SampleEngine.h"
#include "support/TestHome.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {

constexpr int Engines = 20;
constexpr int Keywords = 1000;
constexpr double SecondMs = 1000;

void FillMission(MissionDataType &mission, const TestHome &home)
{
    QStringList keywords;
    for (int i = 0; i < Keywords; ++i)
        keywords.append(u"keyword %1"_s.arg(i));
    mission.MissionID = 1;
    mission.DomainName = u"www.site.example"_s;
    mission.SearchKeywords = keywords.join(u"\r\n"_s);
    mission.SearchKeywordsCheck = 1;
    mission.SearchMatches = 30;
    mission.OutputPath = home.File(u"results"_s);
    for (int i = 0; i < Engines; ++i) {
        mission.PickedEngines.append(u"Engine%1"_s.arg(i));
        SampleEngine::AddDefinition(GlobalModule::EngineDefinitionStore, u"http://engine%1.example/"_s.arg(i),
                                    mission.PickedEngines.last());
    }
}

SearchJobs MakeSearches(const MissionDataType &mission)
{
    SearchJobBuilder builder(
        mission, [&](const QString &name) { return int(mission.PickedEngines.indexOf(name)) + 1; });
    const SearchJobs jobs = builder.MakeSearches(PlanSearches(mission));
    if (jobs.Count() != Engines * Keywords)
        qFatal("Only %d searches.", int(jobs.Count()));
    return jobs;
}
} // namespace

int main(int argc, char *argv[])
{
    const TestHome home;
    const QCoreApplication application(argc, argv);
    const int slot = MissionModule::TakeSlot();
    GlobalModule::MissionWindows[slot].FileName = home.File(u"bench.mis"_s);
    MissionDataType &mission = *GlobalModule::MissionRecords[slot];
    FillMission(mission, home);

    std::vector<double> times;
    SearchJobs jobs;
    for (int i = 0; i < 5; ++i)
        times.push_back(Bench::Milliseconds([&] { jobs = MakeSearches(mission); }));
    Bench::Print("Make 20,000 searches (reference: 1 s)", Bench::Median(times), SecondMs);

    // What the run keeps of each finished search
    constexpr int part = Engines * Keywords / 10;
    CMissionState state(RunPurpose::Reports);
    state.ReadSavedState(slot);
    state.BeginRecording();
    QElapsedTimer timer;
    timer.start();
    times.clear();
    int count = 0;
    for (const SearchJob &job : jobs) {
        state.SearchCompleted(job->Description());
        if (++count % part == 0)
            times.push_back(double(timer.nsecsElapsed()) / 1e6), timer.restart();
    }
    Bench::Print("Record the last 2,000 (first 2,000)", times.back(), times.front());
    state.MissionCompleted();
}
