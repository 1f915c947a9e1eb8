#include "bench/Bench.h"
#include "core/CDataStore.h"
#include "core/GlobalModule.h"
#include "engines/EngineClass.h"
#include "engines/PageContent.h"
#include "missions/MissionDataType.h"
#include "platform/AppInfo.h"
#include "platform/EventPause.h"
#include "results/ChangedPages.h"
#include "results/CReportsKeywordMatches.h"
#include "results/MissionDomains.h"
#include "results/ResultExtraction.h"
#include "support/TestHome.h"

#include <QCoreApplication>
#include <QFile>
#include <QTest>

#include <gumbo.h>

using namespace Qt::StringLiterals;

namespace {
constexpr int Pages = 200;
constexpr int Rounds = 5;

/// Cuts the stored page again and again and finds the mission's domains in it.
void CutPages(const QString &storedPage, MissionDataType &mission)
{
    const MissionDomains domains(mission);
    EventPause pause;
    ChangedPages changes(mission, domains, u"Bing"_s, false);
    ResultExtraction extraction(mission, domains, u"Bing"_s, changes, pause);
    EngineClass job;
    job.SetEngineName(u"Bing"_s);
    job.SetKeyword(u"how to read file in JS"_s);
    job.LocalFileName = storedPage;
    job.CodePage = 65001;
    CReportsKeywordMatches matches;
    CDataStore topPositions;
    for (int i = 0; i < Pages; ++i)
        extraction.ExtractKeywordMatches(job, extraction.ReadContent(job, true), matches, topPositions);
    if (matches.SearchMatchesCount() != 10 * Pages)
        qFatal("The page was not cut into its ten results.");
}

void ParsePages(const QByteArray &page)
{
    for (int i = 0; i < Pages; ++i)
        gumbo_destroy_output(
            &kGumboDefaultOptions,
            gumbo_parse_with_options(&kGumboDefaultOptions, page.constData(), size_t(page.size())));
}
} // namespace

int main(int argc, char *argv[])
{
    const TestHome home;
    const QCoreApplication application(argc, argv);
    QFile saved(QFINDTESTDATA("../results/bing-results.html"));
    if (!GlobalModule::EngineDefinitionStore.Load(AppInfo::ShippedDataFolder() + u"/rk_eng2.cfg"_s)
        || !saved.open(QFile::ReadOnly))
        qFatal("No definitions or no page.");
    const QByteArray page = saved.readAll();
    QFile stored(home.File(u"page.htm"_s));
    if (!stored.open(QFile::WriteOnly))
        qFatal("No stored page.");
    stored.write(MissionModule::UnparsedPageMarker.toLatin1() + page);
    stored.close();

    MissionDataType mission;
    QStringList domains;
    for (int i = 1; i <= 20; ++i)
        domains << u"site%1.example"_s.arg(i, 2, 10, QChar(u'0'));
    mission.DomainName = domains.join(u", "_s);
    Bench::Compare(
        "200 result pages (reference: parse HTML)", [&] { CutPages(stored.fileName(), mission); },
        [&] { ParsePages(page); }, Rounds);
}
