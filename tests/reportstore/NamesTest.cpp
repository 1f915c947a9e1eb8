#include "reportstore/CommonFunctions.h"
#include "reportstore/DBBuilder.h"
#include "reportstore/DBTools.h"
#include "reportstore/FileFunctions.h"

#include <QTest>

using namespace Qt::StringLiterals;

/// Stored names and the callers' own rely on these rules.
class NamesTest : public QObject {
    Q_OBJECT

private slots:
    void Rules_data()
    {
        QTest::addColumn<QString>("made");
        QTest::addColumn<QString>("expected");
        const auto row = [](const QString &made, const QString &expected) {
            QTest::newRow(qPrintable(expected)) << made << expected;
        };
        const auto file = [&](int report, int profile, int keptOfReport, int keptOfProfile) {
            row(DBTools::MungeDataFileName(QString(profile, u'p'), QString(report, u'r')),
                QString(keptOfReport, u'r') + u'_' + QString(keptOfProfile, u'p'));
        };
        file(40, 23, 40, 23);
        file(40, 31, 30, 31);
        file(40, 40, 30, 30);
        file(32, 32, 32, 30);
        row(CommonFunctions::MakeInternalReportGuid({}), u"0000LL"_s);
        row(CommonFunctions::MakeInternalReportGuid(u"-"_s), u"-300LL-"_s);
        row(DBBuilder::UniqueFieldNames({u"% Change"_s, u"((x))"_s, u"Visits (Total)"_s}).join(u' '),
            u"PercentChange _x_ Visits_Total"_s);
        row(DBBuilder::UniqueFieldNames({u"Visits"_s, u"visits"_s, u"Visits"_s, u"rowid"_s, u"я"_s})
                .join(u' '),
            u"Visits visits_1 Visits_2 rowid_1 _1"_s);
        const auto fields = [&](QStringView line, const QString &expected) {
            row(FileFunctions::getCsvFieldsArray(line).join(u'|'), expected);
        };
        fields(u",a,,b,", u"|a||b"_s);
        fields(uR"("x,y","a""b","","""")", uR"(x,y|a"b||")"_s);
        fields(uR"("a"b,c"d,"e,f)", uR"("a"b|c"d|"e|f)"_s);
    }

    void Rules()
    {
        QFETCH(QString, made);
        QTEST(made, "expected");
    }
};

QTEST_APPLESS_MAIN(NamesTest)
#include "NamesTest.moc"
