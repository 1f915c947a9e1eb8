// Analyses pages for a phrase, noise words on, against Gumbo merely parsing them.
//
//     bench_Analysis [folder of pages]

#include "Bench.h"
#include "analysis/CCriticAnalyzer.h"
#include "analysis/SavedPage.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QCoreApplication>
#include <QProcess>

#include <gumbo.h>

using namespace Qt::StringLiterals;

namespace {
/// From the file to the figures, as a run does it.
void Analyse(const QString &path)
{
    CAnalyzerInfo info;
    info.Page_SearchKeywords = u"used car"_s;
    info.NoiseWordList = u"a,an,and,are,as,at,by,for,from,in,is,it,of,on,or,the,to,with"_s;
    AnalysisRun run;
    CCriticAnalyzer analyzer(run, info);
    CCriticDocument &document = analyzer.Documents().MainDocument();
    analyzer.MeasurePage(document, ModAnalyzer::NormalizePageText(path).Text);
    if (document.Prominence() < 0 || document.WordCount() < 1)
        qFatal("No words in %s", qPrintable(path));
}

void Parse(const QString &path)
{
    const QByteArray page = ReadAll(path);
    gumbo_destroy_output(
        &kGumboDefaultOptions,
        gumbo_parse_with_options(&kGumboDefaultOptions, page.constData(), size_t(page.size())));
}

void AgainstGumbo(const QString &path)
{
    Bench::Compare(
        qPrintable(QFileInfo(path).fileName() + u" : Gumbo"_s), [&] { Analyse(path); }, [&] { Parse(path); },
        21);
}

constexpr std::pair<const char *, const char *> Kinds[] = {
    {"article",
     "<div class=\"post\"><h2>A used car for the winter</h2><p>The price of a car is set by its age &amp; by "
     "the way it was used, says <a href=\"https://cars.test/used/guide\">our guide</a>.</p>"
     "<img src=\"car.jpg\" alt=\"A red car\"><script>show(1);</script><!-- end --></div>\n"},
    {"one paragraph", "The price of a used car is set by its age and by the way it was driven. "},
    {"all tags", "<div class=\"a\"><b></b><a href=\"/car\"></a><br></div>"},
};

QString MakePage(const QString &path, const QByteArray &piece, qsizetype size)
{
    WriteAll(path,
             "<html><head><title>Used cars</title></head><body>" + piece.repeated(size / piece.size())
                 + "</body></html>");
    return path;
}

constexpr QLatin1StringView OnceSwitch("--once");

/// What is made at the first use would count for the short page ten times as much as for the long.
void AnalyseOnce(const TestHome &home, const QString &path)
{
    Analyse(MakePage(home.File(u"first"_s), Kinds[0].second, 1000));
    std::printf("%f", Bench::ProcessorMilliseconds([&] { Analyse(path); }));
}

double MillisecondsInNewProcess(const QString &path)
{
    QProcess process;
    process.start(QCoreApplication::applicationFilePath(), {OnceSwitch, path});
    if (!process.waitForFinished() || process.exitStatus() != QProcess::NormalExit)
        qFatal("%s was not analysed.", qPrintable(path));
    return process.readAllStandardOutput().toDouble();
}

/// Each page meets an unused heap. In one process the allocator keeps the short page's memory from
/// round to round and hands the long one's back, so that only the long one pays the system for it.
void CompareSizes(const char *name, const QString &longPage, const QString &shortPage)
{
    std::vector<double> longTimes;
    std::vector<double> shortTimes;
    for (int round = 0; round < 15; ++round) {
        longTimes.push_back(MillisecondsInNewProcess(longPage));
        shortTimes.push_back(MillisecondsInNewProcess(shortPage));
    }
    Bench::Print(name, Bench::Median(longTimes), Bench::Median(shortTimes));
}
} // namespace

int main(int argc, char *argv[])
{
    const TestHome home;
    const QCoreApplication application(argc, argv);
    if (application.arguments().value(1) == OnceSwitch) {
        AnalyseOnce(home, application.arguments().value(2));
        return 0;
    }
    if (argc > 1) {
        for (const QFileInfo &page : QDir(application.arguments().at(1)).entryInfoList({u"*.htm*"_s}))
            AgainstGumbo(page.filePath());
        return 0;
    }
    for (const auto &[name, piece] : Kinds) {
        const QString page = MakePage(home.File(QString::fromLatin1(name)), piece, 200'000);
        AgainstGumbo(page);
        CompareSizes("    ten times as long : once", MakePage(page + u", long"_s, piece, 2'000'000), page);
    }
}
