#include "core/GlobalModule.h"
#include "engines/EngineCatalogue.h"
#include "engines/EngineFigures.h"
#include "engines/SubmissionLimits.h"

#include <QLocale>
#include <QTest>

using namespace Qt::StringLiterals;

/// What an engine list offers, in which order, and how much may be submitted where.
class EngineCatalogueTest : public QObject {
    Q_OBJECT

private:
    static void Define(const QString &key, const QVariant &value)
    {
        GlobalModule::EngineDefinitionStore.SetValue(key, value);
    }
    static QString Names(const QList<EngineCatalogue::Engine> &engines)
    {
        QStringList names;
        for (const EngineCatalogue::Engine &engine : engines)
            names += engine->EngineName();
        return names.join(u',');
    }
    static EngineCatalogue Load(const QString &names, const QString &preferred = {})
    {
        EngineCatalogue catalogue;
        catalogue.Region = u"All"_s;
        catalogue.Load(names.split(u','), preferred,
                       [](const QString &name) { return name != u"Refused"_s; });
        return catalogue;
    }

private slots:
    void initTestCase()
    {
        QLocale::setDefault(QLocale(QLocale::English, QLocale::UnitedStates));
        for (const QString &name : {u"Alpha"_s, u"Beta"_s, u"Gamma"_s, u"Delta"_s})
            Define(name + "LinkPopularity"_L1, u"0"_s);
        Define(u"AlphaAlexaRating"_s, u"300"_s);
        Define(u"BetaAlexaRating"_s, u"100"_s);
        Define(u"GammaLinkPopularity"_s, u"5"_s);
        Define(u"BetaLinkPopularity"_s, u"9"_s);
        Define(u"DeltaImportanceSortAdjuster"_s, u"500"_s);
        Define(u"BetaType"_s, u"2"_s);
        Define(u"GammaImportanceTier"_s, u"1"_s);
        Define(u"NorthRegion"_s, u"Sweden"_s);
        Define(u"SouthRegion"_s, u"Italy"_s);
        GlobalModule::SubmitterEngineStore.SetValue(u"EngineList@Opal300"_s, u"Site One, Direct"_s);
        Define(u"AlphaSubmitterName"_s, u"Site One\r\nGone"_s);
        Define(u"BetaSubmitterName"_s, u"site one"_s);
    }

    void Names()
    {
        const EngineCatalogue catalogue = Load(u"Yahoo, yahoo ,,Refused,AltaVista"_s, u"yahoo, Yahoo"_s);
        QCOMPARE(Names(catalogue.Engines().values()), u"AltaVista,Yahoo"_s);
        QCOMPARE(catalogue.TotalItemCount(), 2);
        QCOMPARE(catalogue.EngineId(u"YAHOO"_s), 2);
        QCOMPARE(catalogue.NamesWith(CEngineInfo::Preferred), QStringList(u"Yahoo"_s));
    }

    void Orders_data()
    {
        QTest::addColumn<EngineCatalogue::Order>("order");
        QTest::addColumn<QString>("expected");
        QTest::newRow("names") << EngineCatalogue::Order::Alphabetical << u"Alpha,Beta,Delta,Gamma"_s;
        // Delta by its adjuster; Gamma has no Alexa figure, which counts as the best.
        QTest::newRow("importance") << EngineCatalogue::Order::Importance << u"Delta,Beta,Gamma,Alpha"_s;
        QTest::newRow("Alexa") << EngineCatalogue::Order::Alexa << u"Beta,Alpha"_s;
        QTest::newRow("links") << EngineCatalogue::Order::LinkPopularity << u"Beta,Gamma"_s;
    }
    void Orders()
    {
        QFETCH(EngineCatalogue::Order, order);
        EngineCatalogue catalogue = Load(u"Alpha,Beta,Gamma,Delta"_s);
        catalogue.SortedBy = order;
        QTEST(Names(catalogue.GlobalEngines()), "expected");
        catalogue.Remove(u"beta"_s);
        QVERIFY(!Names(catalogue.GlobalEngines()).contains(u"Beta"_s));
    }

    void Filters_data()
    {
        QTest::addColumn<int>("importance");
        QTest::addColumn<int>("type");
        QTest::addColumn<QString>("region");
        QTest::addColumn<QString>("global");
        QTest::addColumn<QString>("regional");
        QTest::addColumn<QString>("hidden"); // of all engines, when all are chosen
        const QString all = u"All"_s;
        QTest::newRow("none") << 0 << 0 << all << u"Alpha,Beta,Gamma"_s << u"North,South"_s << QString();
        QTest::newRow("region") << 0 << 0 << u"Italy"_s << u"Alpha,Beta,Gamma"_s << u"South"_s << u"North"_s;
        QTest::newRow("tier") << 1 << 0 << all << u"Gamma"_s << QString() << u"Alpha,Beta,North,South"_s;
        QTest::newRow("preferred") << -1 << 0 << all << u"Alpha"_s << u"South"_s << u"Beta,Gamma,North"_s;
        QTest::newRow("type") << 0 << 2 << all << u"Beta"_s << QString() << u"Alpha,Gamma,North,South"_s;
        QTest::newRow("pages") << 0 << 99 << all << u"Alpha,Gamma"_s << u"North,South"_s << u"Beta"_s;
    }
    void Filters()
    {
        QFETCH(int, importance);
        QFETCH(int, type);
        QFETCH(QString, region);
        EngineCatalogue catalogue = Load(u"Alpha,Beta,Gamma,North,South"_s, u"Alpha,South"_s);
        catalogue.Importance = importance;
        catalogue.Type = type;
        catalogue.Region = region;
        QTEST(Names(catalogue.GlobalEngines()), "global");
        QTEST(Names(catalogue.RegionalEngines()), "regional");
        QVERIFY(catalogue.HiddenSelection().isEmpty());
        catalogue.Select({}, u","_s);
        QTEST(Names(catalogue.HiddenSelection()), "hidden");
    }

    void Figures_data()
    {
        QTest::addColumn<QString>("figure");
        QTest::addColumn<QString>("popularity");
        QTest::addColumn<QString>("rating");
        QTest::newRow("number") << u"12345"_s << u"12,345   (Higher is better)"_s
                                << u"12,345   (Lower is better)"_s;
        QTest::newRow("remark") << u"12345 in May"_s << u"12,345 in May   (Higher is better)"_s
                                << u"12345 in May"_s;
        QTest::newRow("none") << u"<Unknown>"_s << u"<Unknown>"_s << u"<Unknown>"_s;
    }
    void Figures()
    {
        QFETCH(QString, figure);
        QTEST(EngineFigures::LinkPopularity(figure), "popularity");
        QTEST(EngineFigures::AlexaRating(figure), "rating");
    }

    void Limits_data()
    {
        QTest::addColumn<QString>("recommended");
        QTest::addColumn<QString>("custom");
        QTest::addColumn<QString>("entries");
        QTest::addColumn<int>("current");
        QTest::newRow("between") << u"40"_s << QString()
                                 << u"1|2|3|4|5|10|15|20|25|40 (Recommended!)|50|100|Custom..."_s << 9;
        QTest::newRow("usual, custom")
            << u"10"_s << u"12"_s << u"1|2|3|4|5|10 (Recommended!)|12 (Custom)|15|20|25|50|100|Custom..."_s
            << 6;
        QTest::newRow("above all") << u"150"_s << u"15"_s
                                   << u"1|2|3|4|5|10|15|20|25|50|100|150 (Recommended!)|Custom..."_s << 6;
        QTest::newRow("no number") << u"many"_s << u"few"_s
                                   << u"1|2|3|4|5|10|15|20|25|40 (Recommended!)|50|100|Custom..."_s << 9;
    }
    void Limits()
    {
        QFETCH(QString, recommended);
        QFETCH(QString, custom);
        GlobalModule::SubmitterEngineStore.SetValue(u"SiteOneMaxPages"_s, recommended);
        GlobalModule::UserStore.SetValue(u"SiteOneSubmitLimit"_s, custom);
        const SubmissionLimits::Choices choices(u"Site One"_s);
        QTEST(choices.Texts().join(u'|'), "entries");
        QTEST(choices.Current(), "current");
    }

    void TypedLimits()
    {
        QCOMPARE(SubmissionLimits::ReadLimit(u"9999"_s), 9999);
        for (const QString &text : {u"0"_s, u"-3"_s, u"abc"_s, u"12345"_s, u""_s})
            QVERIFY(!SubmissionLimits::ReadLimit(text));
    }

    void SubmitterEngines()
    {
        QVERIFY(SubmissionLimits::IsSubmitterEngine(u"SITE ONE"_s) == false);
        QVERIFY(SubmissionLimits::IsSubmitterEngine(u"Site-One"_s)); // by the packed name
        QVERIFY(SubmissionLimits::IsSubmitterEngine(u"Alpha"_s)); // fed by a site
        QVERIFY(!SubmissionLimits::IsSubmitterEngine(u"Beta"_s)); // letter case counts there
        QVERIFY(!SubmissionLimits::IsSubmitterEngine(u"Gamma"_s));
    }
};

QTEST_GUILESS_MAIN(EngineCatalogueTest)
#include "EngineCatalogueTest.moc"
