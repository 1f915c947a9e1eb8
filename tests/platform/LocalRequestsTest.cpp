#include "platform/FileLock.h"
#include "platform/LocalRequests.h"
#include "platform/NamedEvent.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QElapsedTimer>
#include <QFile>
#include <QLocalServer>
#include <QTest>

#include <atomic>
#include <thread>

using namespace Qt::StringLiterals;

/// Locks, requests and signals between programs. Two objects here stand for two programs.
class LocalRequestsTest : public QObject {
    Q_OBJECT

private slots:
    void LockHasOneHolder();
    void LockIsNeverSharedInARace();
    void RequestsArriveWhole();
    void NameHasOneOwner();
    void AStrangerOnTheSocketKeepsNobodyOut();
    void Signals();

private:
    TestHome m_home;
};

void LocalRequestsTest::LockHasOneHolder()
{
    const QString path = m_home.File(u"a.lock"_s);
    QFile leftBehind(path);
    QVERIFY(leftBehind.open(QIODevice::WriteOnly));
    FileLock first(path);
    QVERIFY(first.IsHeld());
    QVERIFY(!FileLock(path, 30).IsHeld());
    first.Release();
    QVERIFY(!QFile::exists(path));
    QVERIFY(FileLock(path).IsHeld());

    QElapsedTimer clock;
    clock.start();
    QVERIFY(!FileLock(m_home.File(u"none/a.lock"_s), FileLock::WhileWritten).IsHeld());
    QVERIFY(clock.elapsed() < FileLock::WhileWritten / 2); // no time would help

    // One that another user has left behind holds up only those who cannot write beside it.
    const QString shared = m_home.File(u"shared"_s);
    QVERIFY(QDir().mkpath(shared));
    WriteAll(shared + u"/a.lock"_s, "");
    QVERIFY(QFile::setPermissions(shared + u"/a.lock"_s, QFile::ReadOwner));
    QVERIFY(QFile::setPermissions(shared, QFile::ReadOwner | QFile::ExeOwner));
    const bool isRoot = QFileInfo(shared).isWritable();
    QCOMPARE(FileLock(shared + u"/a.lock"_s).IsHeld(), isRoot);
    QVERIFY(QFile::setPermissions(shared, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
    QVERIFY(FileLock(shared + u"/a.lock"_s).IsHeld());
}

void LocalRequestsTest::LockIsNeverSharedInARace()
{
    const QString path = m_home.File(u"b.lock"_s);
    std::atomic<int> holders = 0;
    std::atomic<int> collisions = 0;
    const auto work = [&] {
        for (int round = 0; round < 20'000; ++round) {
            const FileLock lock(path);
            if (!lock.IsHeld())
                continue;
            if (++holders > 1)
                ++collisions;
            std::this_thread::yield();
            --holders;
        }
    };
    std::vector<std::thread> threads; // so many that most runs would see it
    for (int i = 0; i < 6; ++i)
        threads.emplace_back(work);
    for (std::thread &thread : threads)
        thread.join();
    QCOMPARE(collisions, 0);
}

void LocalRequestsTest::RequestsArriveWhole()
{
    auto server = std::make_unique<LocalServer>();
    QVERIFY(!LocalRequests::Send(u"Service"_s, "x"));
    QByteArray last;
    QVERIFY(server->Listen(u"Service"_s, [&](const QByteArray &request) {
        last = request;
        if (request == "end")
            server.reset();
    }));
    const QByteArray large(100'000, 'x');
    for (const QByteArray &request : {large, "end"_ba}) {
        QVERIFY(LocalRequests::Send(u"Service"_s, request));
        QTRY_COMPARE(last, request);
    }
    QVERIFY(!server);
}

void LocalRequestsTest::NameHasOneOwner()
{
    const LocalServer::Handler none = [](const QByteArray &) {};
    LocalServer first;
    LocalServer second;
    QVERIFY(first.Listen(u"Name"_s, none));
    QVERIFY(!second.Listen(u"Name"_s, none));
    QVERIFY(LocalRequests::IsServed(u"Name"_s));
    first.Close();
    QVERIFY(!LocalRequests::IsServed(u"Name"_s));
    QVERIFY(second.Listen(u"Name"_s, none));
}

void LocalRequestsTest::AStrangerOnTheSocketKeepsNobodyOut()
{
    LocalServer server;
    QByteArray received;
    const auto answer = [&received](const QByteArray &request) { received = request; };
    QVERIFY(server.Listen(u"Taken"_s, answer));
    const QByteArray sockets = ReadAll(u"/proc/net/unix"_s);
    const qsizetype begin = sockets.lastIndexOf("@Taken-") + 1;
    server.Close();
    QLocalServer stranger;
    stranger.setSocketOptions(QLocalServer::AbstractNamespaceOption);
    QVERIFY(
        begin > 0
        && stranger.listen(QString::fromLatin1(sockets.sliced(begin, sockets.indexOf('\n', begin) - begin))));
    QVERIFY(server.Listen(u"Taken"_s, answer));
    QVERIFY(LocalRequests::Send(u"Taken"_s, "x"));
    QTRY_COMPARE(received, "x");
}

void LocalRequestsTest::Signals()
{
    NamedEvent scheduler;
    NamedEvent program;
    QVERIFY(!program.Open(u"RunEnded"_s));
    QVERIFY(scheduler.Create(u"RunEnded"_s));
    QVERIFY(!scheduler.Wait(20));
    QVERIFY(program.Open(u"RunEnded"_s));
    QVERIFY(program.Set());
    QVERIFY(scheduler.Wait(5000));
    QVERIFY(!scheduler.IsSet());
    scheduler.Close();
    QVERIFY(!program.Set());
}

QTEST_GUILESS_MAIN(LocalRequestsTest)
#include "LocalRequestsTest.moc"
