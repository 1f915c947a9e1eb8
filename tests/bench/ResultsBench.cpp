#include "core/CDataStore.h"
#include "core/GlobalModule.h"
#include "engines/EngineClass.h"
#include "engines/PageContent.h"
#include "missions/MissionDataType.h"
#include "platform/AppInfo.h"
#include "results/CReportsKeywordMatches.h"
#include "results/EventPause.h"
#include "results/MissionDomains.h"
#include "results/ResultExtraction.h"
#include "support/TestHome.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>

#include <gumbo.h>

#include <cstdio>

using namespace Qt::StringLiterals;

namespace {
constexpr int Pages = 1000;

/// Seconds to cut the stored page and find the domains in it.
double CutPages(const QString &storedPage, MissionDataType &mission)
{
    const MissionDomains domains(mission);
    EventPause pause;
    ResultExtraction extraction(mission, domains, u"Bing"_s, pause);
    EngineClass job;
    job.SetEngineName(u"Bing"_s);
    job.SetKeyword(u"how to read file in JS"_s);
    job.LocalFileName = storedPage;
    job.CodePage = 65001;
    CReportsKeywordMatches matches;
    CDataStore topPositions;
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < Pages; ++i)
        extraction.ExtractKeywordMatches(job, extraction.ReadContent(job, true), matches, topPositions);
    if (matches.SearchMatchesCount() != 10 * Pages)
        qFatal("The page was not cut into its ten results.");
    return double(timer.nsecsElapsed()) / 1e9;
}

double ParsePages(const QByteArray &page)
{
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < Pages; ++i) {
        GumboOutput *output =
            gumbo_parse_with_options(&kGumboDefaultOptions, page.constData(), size_t(page.size()));
        gumbo_destroy_output(&kGumboDefaultOptions, output);
    }
    return double(timer.nsecsElapsed()) / 1e9;
}
} // namespace

int main(int argc, char *argv[])
{
    const TestHome home;
    const QCoreApplication application(argc, argv);
    GlobalModule::EngineDefinitionStore.Load(AppInfo::ShippedDataFolder() + u"/rk_eng2.cfg"_s);
    QFile saved(QStringLiteral(SOURCE_FOLDER "/tests/results/bing-results.html"));
    saved.open(QFile::ReadOnly);
    const QByteArray page = saved.readAll();
    const QString storedPage = home.File(u"page.htm"_s);
    QFile stored(storedPage);
    stored.open(QFile::WriteOnly);
    stored.write(MissionModule::UnparsedPageMarker.toLatin1() + page);
    stored.close();

    MissionDataType mission;
    QStringList domains;
    for (int i = 1; i <= 20; ++i)
        domains << u"site%1.example"_s.arg(i, 2, 10, QChar(u'0'));
    mission.DomainName = domains.join(u", "_s);

    const double ours = CutPages(storedPage, mission);
    const double theirs = ParsePages(page);
    std::printf("cut 1000 result pages (s; reference: parse them as HTML): %.2f %.2f %.2f\n", ours, theirs,
                ours / theirs);
}
