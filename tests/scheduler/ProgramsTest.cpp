#include "Events.h"
#include "SampleMissions.h"
#include "platform/LocalRequests.h"
#include "scheduler/SchedulerRequest.h"
#include "support/Installation.h"
#include "support/TestHome.h"

#include <QProcess>
#include <QTest>

/// Both programs as they are installed, by the real clock.
class ProgramsTest : public QObject {
    Q_OBJECT

    static constexpr int Patience = 90'000;
    TestHome m_home;
    Installation m_installed;
    SampleMissions m_missions;

    void StartScheduler(QProcess &scheduler)
    {
        scheduler.setProcessChannelMode(QProcess::ForwardedChannels); // a pipe would end with it
        scheduler.start(m_installed.File(u"bin/RkSched3"_s), {u"MINIMIZE"_s});
        QTRY_VERIFY_WITH_TIMEOUT(LocalRequests::IsServed(SchedulerRequest::Name), Patience);
    }
    static double Soon() { return Dates::Now() + 1.0 / 86400; }
    void StoreMission(int id, const QString &name, double start, const QMap<QString, QString> &keys = {})
    {
        m_missions.Write(m_home.File(name));
        StoreEvent(id, m_installed.File(u"bin/Rankora3"_s), u"START(%1) CLOSE HIDELOG"_s.arg(name), start,
                   keys);
    }
    /// Without the rows that the main program writes on its way.
    static QString Outcomes()
    {
        return LogRows().filter(QRegularExpression(u"^(Started|Completed|Failed)"_s)).join(", "_L1);
    }

private slots:
    void cleanup() { RemoveEventsAndLog(); }

    void DueEventsRunOneAfterTheOtherAndOnce()
    {
        QProcess scheduler;
        StartScheduler(scheduler);
        QProcess second;
        StartScheduler(second);
        QTRY_COMPARE_WITH_TIMEOUT(second.state(), QProcess::NotRunning, Patience);
        QCOMPARE(second.exitCode(), 0);

        WriteAll(m_home.File(u"no program"_s), "text");
        const double due = Soon();
        StoreEvent(1, m_home.File(u"no program"_s), {}, due);
        StoreEvent(2, m_installed.File(u"bin/Rankora3"_s), u"START(gone.mis) CLOSE HIDELOG"_s, due);
        StoreMission(3, u"a.mis"_s, due);
        StoreMission(4, u"b.mis"_s, due, {{u"Frequency"_s, u"ONETIME"_s}, {u"DeleteAfterRun"_s, u"1"_s}});
        QTRY_COMPARE_WITH_TIMEOUT(
            Outcomes(),
            u"Failed, Started gone.mis, Failed gone.mis, Started a.mis, Completed a.mis, Started b.mis, Completed b.mis"_s,
            Patience);
        QVERIFY(!Stored(2, "LastRun").isEmpty());
        QCOMPARE(Stored(4, "Program"), QString());
        scheduler.kill();
        scheduler.waitForFinished();
    }

    void ARunOutlivesItsScheduler()
    {
        QProcess scheduler;
        StartScheduler(scheduler);
        StoreMission(1, u"c.mis"_s, Soon());
        QTRY_VERIFY_WITH_TIMEOUT(!Stored(1, "LastRun").isEmpty(), Patience);
        scheduler.kill();
        scheduler.waitForFinished();
        StartScheduler(scheduler);
        QTRY_COMPARE_WITH_TIMEOUT(Outcomes(), u"Started c.mis, Completed c.mis"_s, Patience);
        scheduler.kill();
        scheduler.waitForFinished();
    }
};

QTEST_GUILESS_MAIN(ProgramsTest)

#include "ProgramsTest.moc"
