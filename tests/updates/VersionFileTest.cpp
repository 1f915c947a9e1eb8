#include "updates/VersionFile.h"

#include <QTest>

using namespace Qt::StringLiterals;

class VersionFileTest : public QObject {
    Q_OBJECT
private slots:
    void initTestCase() { QLocale::setDefault(QLocale(QLocale::German)); }

    /// An entry shows what it has read through the macros of its message.
    void Entries_data()
    {
        QTest::addColumn<QString>("lines");
        QTest::addColumn<QString>("message");
        QTest::newRow("defaults") << "MSG={@VERSION} {@FILEURL} {@TIMEOUT} {@RETRYCOUNT) {@EXECUTE}"
                                  << "0 usual 15 2 False";
        QTest::newRow("any case, any locale") << " version = 3.01 \r\nmsg={@VERSION}"
                                              << "3,01";
        QTest::newRow("first address") << "FILEURL=a?x=1\nFILEURL=b\nMSG={@FILEURL}"
                                       << "a?x=1";
        QTest::newRow("second key wins") << "FILEURL=a\nFILEURL2=c\nFILEURL=b\nMSG={@FILEURL}"
                                         << "c";
        QTest::newRow("browse mark") << "FILEURL=@browse : http://a\nMSG={@BROWSEFILEURL} {@FILEURL}"
                                     << "True http://a";
        QTest::newRow("sections") << "[Other]\nTIMEOUT=1\n[ all ]\nMSG={@TIMEOUT}"
                                  << "15";
        QTest::newRow("comment") << "'TIMEOUT=1\nMSG={@TIMEOUT}"
                                 << "15";
        QTest::newRow("rounding") << "TIMEOUT=2.5\nRETRYCOUNT=3.5\nMSG={@TIMEOUT} {@RETRYCOUNT)"
                                  << "2 4";
        QTest::newRow("data") << "DATA={@VERSION}{@CRLF}\nMSG={@DATA}{@MINFILESIZE}"
                              << "{@VERSION}\r\n{@MINFILESIZE}";
        QTest::newRow("same name again") << "MSG=first\n$FILE.CFG\nMSG=second"
                                         << "first";
    }
    void Entries()
    {
        QFETCH(QString, lines);
        const VersionFile file(u"MSG=before\n$ File.cfg\n"_s + lines + u"\n$other\nMSG=other"_s);
        QTEST(file.Entry(u"file.CFG"_s, u"usual"_s).value().Msg, "message");
        QVERIFY(!file.Entry(u"third"_s, {}));
    }

    void Limits_data()
    {
        QTest::addColumn<QString>("line");
        QTest::addColumn<bool>("applies");
        const auto limit = [](int above) {
            return u"PRIORTOVERSION="_s
                + QString::number(double(Versions::OfProgram() + above) / 10000, 'f', 4);
        };
        QTest::newRow("older programs") << limit(0) << false;
        QTest::newRow("this one too") << limit(1) << true;
        QTest::newRow("until today") << u"PRIORTODATE="_s + QDate::currentDate().toString(Qt::ISODate)
                                     << false;
        QTest::newRow("until later") << u"PRIORTODATE=2999-01-01"_s << true;
    }
    void Limits()
    {
        QFETCH(QString, line);
        QTEST(UpdateEntry::ParseVerText(line, {}).Applies(), "applies");
    }
};

QTEST_GUILESS_MAIN(VersionFileTest)
#include "VersionFileTest.moc"
