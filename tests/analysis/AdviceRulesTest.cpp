#include "analysis/AdviceEngine.h"
#include "analysis/CriticFindings.h"
#include "core/GlobalModule.h"
#include "platform/RunTimeError.h"
#include "support/TestHome.h"
#include "support/WebServer.h"
#include "support/WholeFiles.h"

#include <QTest>

using namespace Qt::StringLiterals;

namespace {
const QByteArray Page = R"(<html><head><title>Used car sale in one two three four five six</title>
<meta charset="utf-8"><meta name="keywords" content="car, used"></head>
<body><h2>A used car</h2><a href="list.pdf">Click here</a><img alt="used car">
used car x used car x used car x x x x x x x x x x x x</body></html>)";

void SetFields(CDataStore &store, const QString &record, const QString &fields)
{
    store.AddRecord(record);
    for (const QString &field : fields.split(u';', Qt::SkipEmptyParts)) {
        store.AddField(field.section(u'=', 0, 0));
        store.SetFieldValue(field.section(u'=', 1));
    }
}
} // namespace

/// The language of the rules, tried on one page.
class AdviceRulesTest : public QObject {
    Q_OBJECT

private:
    TestHome m_home;
    CAnalyzerInfo m_info;

    /// Rules stand one a line, as "field=value;field=value". Unless they say otherwise they are
    /// meant for the engine and the section, and their text is "yes".
    QString Advice(const QString &rules)
    {
        CDataStore store;
        int number = 100;
        for (const QString &rule : rules.split(u'\n'))
            SetFields(store, QString::number(++number),
                      u"Primary= 2;EngineList=Other, Globe ,X;Description=yes;"_s + rule);
        SetFields(store, u"CriticNoEngine"_s, u"Description=no engine"_s);
        SetFields(store, u"CriticNoAdvice"_s, u"Description=no advice"_s);

        AnalysisRun run;
        CCriticAnalyzer analyzer(run, m_info);
        analyzer.MeasurePage(analyzer.Documents().MainDocument(), QString::fromUtf8(Page));
        const CriticFindings findings{m_info, analyzer,     analyzer.Documents(), analyzer.Statistics(),
                                      40,     m_home.Path()};
        QStringList advice;
        try {
            AdviceEngine(findings, AdviceRule::ReadAll(store))
                .Advise(AdviceEngine::Section::PageAnalysis, [&](const QString &text) { advice += text; });
        } catch (const RunTimeError &) {
            advice += u"error"_s;
        }
        return advice.join(u" / "_s);
    }

private slots:
    void initTestCase()
    {
        WriteAll(m_home.File(u"car.htm"_s), Page);
        SetFields(
            GlobalModule::EngineAveragesPT, u"Globe"_s,
            u"GenerateNoAlts=yes;Title Words=14;Title Certainty=2;Title Words StdDev=3;Title Frequency=.49;"
            "Body Text Frequency=1;Body Text Certainty=1;Body Text Frequency StdDev=1;Page Certainty=1;"
            "Page Frequency StdDev=1;Heading Max Length in words=2"_s);
        SetFields(GlobalModule::EngineAveragesPT, u"Counter"_s, u"Title Words=99"_s);
        GlobalModule::EngineDefinitionStore.SetValue(u"GlobeRegion"_s, u"Spain"_s);
        GlobalModule::EngineDefinitionStore.SetValue(u"GlobeMainPage"_s, u"http://globe.test/"_s);
        GlobalModule::SubmitterEngineStore.SetValue(u"GlobeSupportedCodePages"_s, u"1252\r\n65001"_s);
        GlobalModule::CriticKnowledge.SetValue(u"FreeDomainName"_s, u"free.test, pages.test,"_s);
        GlobalModule::CriticKnowledge.SetValue(u"Body TextHelp"_s, u"body.htm"_s);
        GlobalModule::CriticSources.SetValue(u"GlobeSourceCrawler"_s, u"A,<a href=\"b\">B</a>,C"_s);
        GlobalModule::CriticSources.SetValue(u"BSourceAliasName"_s, u"Bee"_s);
        GlobalModule::CriticSources.SetValue(u"GlobeSourcePPC"_s, u"A,B"_s);
        GlobalModule::CriticSources.SetValue(u"GlobePaidSubmissionURL"_s, u"pay.test"_s);
    }

    void init()
    {
        m_info = {};
        m_info.Page_FilePath_Name = m_home.File(u"car.htm"_s);
        m_info.Page_URLIn = u"https://pages.test/used-car/index.html"_s;
        m_info.Page_DomainName = u"www.pages.test/used-car"_s;
        m_info.Page_SearchEngine = u"Globe"_s;
        m_info.Page_SearchKeywords = u"used car"_s;
        m_info.AnalysisAreasExcluded = CriticArea::Comment;
    }

    void Statistics_data()
    {
        QTest::addColumn<QString>("test");
        QTest::addColumn<QString>("expected");
        const auto row = [](const char *test, const char *expected) {
            QTest::newRow(test) << test << expected;
        };
        row("Area1=title;Statistic1=Words-3", "7");
        row("Area1=Title;Statistic1=Frequency+2", "3");
        row("Area1=Title;Statistic1=Prominence", "100");
        row("Area1=Title;Statistic1=Weight", "0");
        row("Area1=Body Text;Statistic1=Prominence Weight;SpecialExpressionID=%", "30.0%");
        row("Area1=Body Text;Statistic1=Frequency;SpecialExpressionID=.", "3.0");
        row("Area1=Page;Statistic1=Occurance", "7");
        row("Area1=Meta;Statistic1=Keywords Commas+5", "1");
        row("Area1=Head;Statistic1=title;SpecialExpressionID=Adjacent", "1");
        row("Area1=Head;Statistic1=Meta Keywords;SpecialExpressionID=Adjacent", "0");
        row("Area1=Domain Name;Statistic1=Keywords", "16");
        row("Area1=Domain Name;Statistic1=Sub-Directory", "1");
        row("Area1=Domain Name;Statistic1=Sub-Directory not free", "0");
        row("Area1=HomePage", "1");
        row("Area1=PageName", "1");
        row("Area1=PageNameNotHome", "0");
        row("Area1=Reporter;Statistic1=Region", "Spain");
        row("Area1=StringOnPage;Statistic1=none|<H2", "1");
        row("Area1=StringOnPage;Statistic1=none||<H2", "0");
        row("Area1=StringInArea;Compare1=Link Text;Statistic1=click", "1");
        row("Area1=StringInArea;Compare1=Heading;Statistic1=sale", "0");
        row("Area1=StringInArea;Compare1=Heading;Statistic1=a used", "1");
        row("Area1=StringInArea;Compare1=Url;Statistic1=.pdf", "1");
        row("Area1=StringInArea;Compare1=Url;Statistic1=.pd", "0");
    }
    void Statistics()
    {
        QFETCH(QString, test);
        QTEST(Advice(test + u";Description={FILE1}{TRUE/FALSE}||"_s), "expected");
    }

    void Rules_data()
    {
        QTest::addColumn<QString>("rules");
        QTest::addColumn<QString>("expected");
        const auto row = [](const char *name, const QString &rules, const char *expected) {
            QTest::newRow(name) << rules << expected;
        };
        const QString title = u"Area1=Title;Statistic1=Words;"_s; // 10
        const QString heading = u"Area2=Heading;Statistic2=Words;"_s; // 3
        const QString trend = u"Compare1={RANGE};Description={INCREASE/DECREASE}{RANGE};"_s;
        row("other section", u"Area1=AlwaysForEngine;Primary=02"_s, "no advice");
        row("engine not named", u"Area1=AlwaysDisplay\nArea1=AlwaysForEngine;EngineList=Other"_s,
            "yes / no engine");
        row("kinds of engines", u"Area1=AlwaysForSE\nArea1=AlwaysForPPC\nArea1=AlwaysForNonRegional"_s,
            "yes / no engine");
        row("country", u"Area1=AlwaysForCountry{@spain}\nArea1=AlwaysForCountry{@Peru}"_s, "yes / no engine");
        row("malformed area", u"Area1=AlwaysDisplay\nArea1=A{B"_s, "yes / error");
        row("no value", title + u"Compare1=>"_s, "no advice");
        row("engine's value", title + u"Compare1==;Value1={Title Words}-4"_s, "yes");
        row("seven digits", u"Area1=Body Text;Statistic1=Prominence Weight;Compare1=>;Value1=.3"_s,
            "no advice");
        row("and", title + heading + u"Compare1=>;Value1=9;Conjunction=and;Compare2=<>;Value2=3"_s,
            "no advice");
        row("or", title + heading + u"Compare1=<;Value1=9;Conjunction=OR;Compare2=>=;Value2=3"_s, "yes");
        row("no conjunction", title + heading + u"Compare1=<;Value1=9;Compare2==;Value2=3"_s, "no advice");
        row("excluded area", u"Area1=Comment;WhenAreaDoesNotExist=y"_s, "no advice");
        row("excluded second area", u"Area1=AlwaysForEngine;Area2=Comment"_s, "no advice");
        row("ignored area", u"Area1=Alt;Statistic1=Occurance;WhenAreaExists=Y"_s, "no advice");
        row("area without averages", u"Area1=Heading;Statistic1=Words;WhenAreaExists=Y"_s, "no advice");
        row("its frequency", u"Area1=Meta Keywords;Statistic1=Frequency;WhenAreaExists=Y"_s, "yes");
        row("its limit", u"Area1=Heading;Statistic1=Words;Compare1=>;Value1={Heading Max Length in words}"_s,
            "yes");
        row("rare in top pages", title + u"Compare1={FREQ>.49};Value1=1"_s, "no advice");
        row("below the range", title + trend + u"Value1={Title Words}"_s, "increasing from 12 to 16");
        row("in the range", title + trend + u"Value1=12"_s, "no advice");
        row("ranges add up",
            u"Area1=Body Text;Statistic1=Frequency;Value1=1;%1\nArea1=Page;Statistic1=Frequency;Value1=50;%1"_s
                .arg(trend),
            "decreasing from 1 to 2 / decreasing from 1 to 2");
        row("words add up",
            title
                + u"Value1=30\nArea1=Body Text;Statistic1=Words;Value1=200\n"
                  "Area1=Page;Statistic1=Words;Compare1=<;Value1=1;Description={VALUE1}"_s,
            "230");
        row("long domain", u"Area1=DomainNameLimit;Value1=18\nArea1=DomainNameLimit;Value1=19"_s, "yes");
    }
    void Rules()
    {
        QFETCH(QString, rules);
        QTEST(Advice(rules), "expected");
    }

    void Texts_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("expected");
        const auto row = [](const char *text, const char *expected) {
            QTest::newRow(text) << text << expected;
        };
        row("a title, the body text. titles: title",
            "a Title, the <A HREF=\"body.htm\">Body Text</A>. titles: title");
        row("{FILE1} word(s), { value1 } word(s)", "10 words, 1 word");
        row("{AREA1}{UNKNOWN} {open", "Title open");
        row("a{TRUE/FALSE}b||c", "ab");
        row("a{TRUE/FALSE}b", "error");
        row("a{OPTIONAL}b{SUBMITLINK}c{OPTIONAL}d{/OPTIONAL}e{/OPTIONAL}f", "af");
        row("{OPTIONAL}{SOURCEFEATURED}{/OPTIONAL}", "no advice");
        row("{OPTIONAL:KEEPIF[[FILE1]]>\"9\"}a{/OPTIONAL}{OPTIONAL:KEEPIF[[FILE1]]>\"10\"}b{/OPTIONAL}", "a");
        row("{OPTIONAL:KEEPIF[[SOURCEPPC]]=\"a AND b\"}a{/OPTIONAL}", "a");
        row("{OPTIONAL:KEEPIF}", "error");
        row("more<-@->try {INCREASE/DECREASE} it", "try decreasing it");
        row("{SOURCECRAWLER}", "A, <a href=\"b\">Bee</a>, and C");
        row("{PAIDSUBMISSIONURL}pay{/PAIDSUBMISSIONURL}.", "<A HREF='http://pay.test'>pay</A>.");
        row("{ENGINENAME}", "<A HREF=\"http://globe.test/\">Globe</A>");
        row("{HELPURL}plain{/HELPURL} {ANALYSISLINK}below", "plain <A HREF=\"#DetailArea\">below</A>");
        row("{FREEDOMAINNAME} {SUPPORTEDCHARSET}", "pages.test utf-8");
        row("links{POPULARITYCOUNT}", "no advice");
    }
    void Texts()
    {
        QFETCH(QString, text);
        QTEST(Advice(u"Area1=Title;Statistic1=Words;Compare1=>;Value1=0;Description="_s + text), "expected");
    }

    void HelpPageIsWrittenOnce()
    {
        const QString rule =
            u"Area1=AlwaysForEngine;Value1=7;Description={HELPLINK}../why{/HELPLINK};HelpLinkText="_s;
        QCOMPARE(Advice(rule + u"{enginename} {VALUE1} {x}"_s), u"<A HREF=\"CRHlp___WHY.htm\">../why</A>"_s);
        Advice(rule + u"later"_s);
        QVERIFY(ReadAll(m_home.File(u"CRHlp___WHY.htm"_s)).contains("<STRONG>Globe 7 {x}</STRONG>"));
    }

    void LinksAreToldOnlyWhenCounted()
    {
        WebServer server;
        server.Answer(u"/counts"_s, "<html><body>There are about 1,234 linking pages.</body></html>");
        server.Answer(u"/refuses"_s, "<html><body>Are you a robot? Please come back later.</body></html>");
        KeyedDataFile &engines = GlobalModule::EngineDefinitionStore;
        engines.SetValue(u"CounterPopularityCountStart"_s, u"about"_s);
        engines.SetValue(u"CounterPopularityCountEnd"_s, u"linking"_s);
        m_info.DoLinkPopularity = true;
        m_info.LinkPopEngine = u"Counter"_s;
        // The second rule shows whose averages are read after the count.
        const QString rules = u"Area1=AlwaysDisplay;Description={OPTIONAL}{POPULARITYCOUNT}{/OPTIONAL}\n"
                              "Area1=AlwaysForEngine;Value1={Title Words};Description={VALUE1}"_s;
        QCOMPARE(Advice(rules), u"14"_s);

        engines.SetValue(u"CounterPopularityLink"_s, server.Url(u"/refuses?d={DOMAINNAME}"_s));
        QCOMPARE(Advice(rules), u"14"_s);
        QCOMPARE(server.Requests(u"/refuses"_s).size(), 1);

        engines.SetValue(u"CounterPopularityLink"_s, server.Url(u"/counts?d={DOMAINNAME}"_s));
        QCOMPARE(
            Advice(rules),
            u"1234 links to domain www.pages.test/used-car were found using Counter to perform the check.   / 14"_s);
    }
};

QTEST_GUILESS_MAIN(AdviceRulesTest)
#include "AdviceRulesTest.moc"
