#include "download/CAsyncDnsClient.h"

#include <QFile>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>

#include <csignal>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

class Answers : public IDnsNotify {
public:
    void Finished(const QString &sIPAddress, const QVariant &Key) override
    {
        List.append(Key.toString() + u'=' + sIPAddress);
    }
    QStringList List;
};

/// The KVDnsCli that this test's clients have started; 0 without one.
pid_t ServerProcess()
{
    QFile children(u"/proc/self/task/%1/children"_s.arg(getpid()));
    return children.open(QIODevice::ReadOnly) ? children.readAll().split(' ').first().toInt() : 0;
}

} // namespace

/// Look-ups through the real program.
class CAsyncDnsClientTest : public QObject {
    Q_OBJECT

private slots:
    void Answers_data();
    void Answers();
    void EventsRunMeanwhile();
    void NewLookupTakesTheOldOnesPlace();
    void EndsWithItsLastClient();
};

void CAsyncDnsClientTest::Answers_data()
{
    QTest::addColumn<QString>("host");
    QTest::addColumn<QString>("address");
    QTest::addColumn<int>("error");
    QTest::newRow("found") << "localhost"
                           << "127.0.0.1" << 0;
    QTest::newRow("address") << "192.168.1.10"
                             << "192.168.1.10" << 0;
    QTest::newRow("unknown") << "no-such-host.invalid"
                             << "" << 11001;
    QTest::newRow("empty") << ""
                           << "" << -21001;
}

void CAsyncDnsClientTest::Answers()
{
    QFETCH(QString, host);
    QFETCH(QString, address);
    QFETCH(int, error);
    ::Answers answers;
    CAsyncDnsClient client;
    QSignalSpy errors(&client, &CAsyncDnsClient::DnsError);
    client.SetNotificationObject(&answers);
    client.StartKeyedLookup(host, u"3"_s);
    QVERIFY(answers.List.isEmpty());
    QTRY_COMPARE_WITH_TIMEOUT(answers.List, QStringList(u"3="_s + address), 20'000);
    QCOMPARE(errors.size(), error ? 1 : 0);
    if (error > 0)
        QVERIFY(errors[0][0].toInt() == error || errors[0][0].toInt() == 11002); // without a name service
    else if (error)
        QCOMPARE(errors[0][0].toInt(), error);
}

void CAsyncDnsClientTest::EventsRunMeanwhile()
{
    ::Answers answers;
    CAsyncDnsClient client;
    client.SetNotificationObject(&answers);
    client.StartKeyedLookup(u"localhost"_s, 1);
    QTRY_COMPARE(answers.List.size(), 1);

    // A stopped process answers as late as a slow name service.
    const pid_t server = ServerProcess();
    QVERIFY(server > 0);
    kill(server, SIGSTOP);
    client.StartKeyedLookup(u"localhost"_s, 2);
    int ticks = 0;
    QTimer timer;
    connect(&timer, &QTimer::timeout, this, [&ticks] { ++ticks; });
    timer.start(5);
    QTRY_VERIFY(ticks > 20);
    QCOMPARE(answers.List.size(), 1);

    kill(server, SIGKILL);
    QTRY_COMPARE(answers.List, (QStringList{u"1=127.0.0.1"_s, u"2="_s}));
    client.StartKeyedLookup(u"localhost"_s, 3);
    QTRY_COMPARE(answers.List.last(), "3=127.0.0.1"_L1);
}

void CAsyncDnsClientTest::NewLookupTakesTheOldOnesPlace()
{
    ::Answers answers;
    CAsyncDnsClient client;
    client.SetNotificationObject(&answers);
    client.StartKeyedLookup(u"10.0.0.1"_s, 1);
    QCoreApplication::processEvents(); // the first one is on its way
    client.StartKeyedLookup(u"10.0.0.2"_s, 1);
    QTRY_COMPARE(answers.List, QStringList(u"1=10.0.0.2"_s));
}

void CAsyncDnsClientTest::EndsWithItsLastClient()
{
    auto client = std::make_unique<CAsyncDnsClient>();
    connect(client.get(), &CAsyncDnsClient::Finished, this, [&client] {
        QVERIFY(ServerProcess() > 0);
        client.reset();
    });
    client->StartLookup(u"localhost"_s);
    QTRY_VERIFY(!client);
    QTRY_COMPARE(ServerProcess(), 0);
}

QTEST_GUILESS_MAIN(CAsyncDnsClientTest)
#include "CAsyncDnsClientTest.moc"
