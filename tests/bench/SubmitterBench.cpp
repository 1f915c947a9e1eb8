#include "Bench.h"

#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "submitter/SubmitterMission.h"
#include "submitter/SubmitterMissionFile.h"
#include "support/SubmissionSites.h"
#include "support/TestHome.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QProcess>

#include <sys/resource.h>

using namespace Qt::StringLiterals;

namespace {

constexpr int FewPages = 2'000;
constexpr int ManyPages = 20'000;

QString SaveMission(const TestHome &home, const SubmissionSites &sites, int pages)
{
    SubmitterMission mission = SubmitterMission::WithUserDefaults();
    mission.Domain = sites.Domain();
    mission.Name = u"Anna"_s;
    mission.Email = u"anna@shop.test"_s;
    mission.OutputPath = home.File(u"results%1"_s.arg(pages));
    mission.SlowSubmit = mission.VerifyPageExists = mission.WarnIfTooMany = false;
    for (int i = 0; i < pages; ++i)
        mission.Pages.append({u"%1/page%2.htm"_s.arg(pages).arg(i), SubmissionSites::Open, true});
    SubmitterMissionFile file(home.File(u"pages%1.smis"_s.arg(pages)));
    file.WRITEMISSION(mission);
    QDir().mkpath(mission.OutputPath);
    return file.FileName();
}

/// The real program, as the scheduler starts it.
void Submit(const QString &mission)
{
    QProcess program;
    QEventLoop ended; // the directory answers meanwhile
    QObject::connect(&program, &QProcess::finished, &ended, &QEventLoop::quit);
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    program.start(AppInfo::ProgramPath(u"Rankora3"_s),
                  {u"START(%1)"_s.arg(mission), u"CLOSE"_s, u"HIDELOG"_s});
    ended.exec();
    if (program.exitCode() != 0)
        qFatal("The run failed.");
}

/// By the programs that have ended; the system counts in blocks.
double MegabytesWritten()
{
    rusage used{};
    getrusage(RUSAGE_CHILDREN, &used);
    return double(used.ru_oublock) * 512 / 1e6;
}
} // namespace

int main(int argc, char *argv[])
{
    const TestHome home;
    const QCoreApplication application(argc, argv);
    AppInfo::InstallShippedData();
    if (!GlobalModule::INITIALIZEGLOBALVARIABLES())
        return 1;
    SubmissionSites sites;
    sites.Directories.Answer(u"/open/take"_s, WebAnswer("<html>Thank you, your page was added.</html>"));
    KeyedDataFile &store = GlobalModule::SubmitterEngineStore;
    sites.AddDefinitions(store);
    store.SetValue(u"OpenIndexParsePattern"_s, u"0"_s);
    store.SetValue(u"OpenIndexMaxPages"_s, u"0"_s);
    store.Save();

    const auto pageTime = [&](int pages) {
        const QString mission = SaveMission(home, sites, pages);
        return Bench::Milliseconds([&] { Submit(mission); }) / pages;
    };
    const double few = pageTime(FewPages);
    const double before = MegabytesWritten();
    Bench::Print("Submit one of 20,000 pages (of 2,000)", pageTime(ManyPages), few);
    std::printf("%-40s %9.0f MB\n", "Written for 20,000 pages", MegabytesWritten() - before);
}
