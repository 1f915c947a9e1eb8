// Analyses pages for a phrase, noise words on, against Gumbo merely parsing them.
//
//     bench_Analysis [folder of pages]

#include "Bench.h"
#include "analysis/CCriticAnalyzer.h"
#include "analysis/SavedPage.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QCoreApplication>

#include <ctime>
#include <gumbo.h>
#include <malloc.h>

using namespace Qt::StringLiterals;

namespace {
/// From the file to the figures, as a run does it.
void Analyse(const QString &path)
{
    CAnalyzerInfo info;
    info.Page_SearchKeywords = u"used car"_s;
    info.NoiseWordList = u"a,an,and,are,as,at,by,for,from,in,is,it,of,on,or,the,to,with"_s;
    CCriticAnalyzer analyzer(info);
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

/// By processor time: on a busy machine long work is interrupted more often than short.
template <class Ours, class Reference> void Compare(const char *name, Ours ours, Reference reference)
{
    const auto milliseconds = [](auto work) {
        const std::clock_t start = std::clock();
        work();
        return 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    std::vector<double> ourTimes;
    std::vector<double> referenceTimes;
    for (int round = 0; round < 21; ++round) {
        ourTimes.push_back(milliseconds(ours));
        referenceTimes.push_back(milliseconds(reference));
    }
    Bench::Print(name, Bench::Median(ourTimes), Bench::Median(referenceTimes));
}

void AgainstGumbo(const QString &path)
{
    Compare(
        qPrintable(QFileInfo(path).fileName() + u" : Gumbo"_s), [&] { Analyse(path); }, [&] { Parse(path); });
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
} // namespace

int main(int argc, char *argv[])
{
    const TestHome home;
    const QCoreApplication application(argc, argv);
    if (argc > 1) {
        for (const QFileInfo &page : QDir(application.arguments().at(1)).entryInfoList({u"*.htm*"_s}))
            AgainstGumbo(page.filePath());
        return 0;
    }
    for (const auto &[name, piece] : Kinds)
        AgainstGumbo(MakePage(home.File(QString::fromLatin1(name)), piece, 200'000));

    // Left to itself the allocator keeps the short page's memory from round to round and hands the
    // long one's back, so that only the long one would pay the system for it each time.
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    for (const auto &[name, piece] : Kinds) {
        const QString page = home.File(QString::fromLatin1(name));
        const QString longPage = MakePage(page + u", long"_s, piece, 2'000'000);
        Compare(
            QByteArray(name).append(", ten times : once").constData(), [&] { Analyse(longPage); },
            [&] { Analyse(page); });
    }
}
