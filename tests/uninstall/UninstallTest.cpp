#include "core/SchedulerAutostart.h"
#include "platform/RegistryKey.h"
#include "support/Installation.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QDirIterator>
#include <QLibrary>
#include <QProcess>
#include <QTest>

#include <optional>

#include <fcntl.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {
const QString User = u"HKEY_CURRENT_USER"_s;
const QString OwnKey = uR"(Software\Brightfold\Rankora\Opal 3.0)"_s;
const QString ToolKey = uR"(Software\Brightfold\Tagwarden)"_s;

/// But for the tables that the desktop makes for all programs.
QStringList FilesBelow(const QString &folder)
{
    QStringList files;
    for (QDirIterator file(folder, QDir::Files | QDir::System, QDirIterator::Subdirectories);
         file.hasNext();) {
        const QString name = file.next().sliced(folder.size() + 1);
        if (name.contains("rankora"_L1) || !name.contains("mime"_L1))
            files.append(name);
    }
    files.sort();
    return files;
}
} // namespace

/// The installed RkUninstall, on a real installation and a home of the test's own.
class UninstallTest : public QObject {
    Q_OBJECT

    TestHome m_home;
    std::optional<Installation> m_installed;
    QString m_told;

    QString Folder() const { return m_home.File(u"home/Rankora"_s); }
    QString Elsewhere() const { return m_home.File(u"photos/1.html"_s); }

    /// Its exit code. With something to type it runs on a terminal.
    int Uninstall(const QByteArray &typed = {})
    {
        const int terminal = posix_openpt(O_RDWR | O_NOCTTY);
        const auto hangUp = qScopeGuard([terminal] { close(terminal); });
        if (unlockpt(terminal) != 0 || write(terminal, typed.constData(), typed.size()) < 0)
            qFatal("No terminal");
        QProcess program;
        program.setProcessChannelMode(QProcess::MergedChannels);
        program.setStandardInputFile(typed.isEmpty() ? QProcess::nullDevice()
                                                     : QFile::decodeName(ptsname(terminal)));
        program.start(m_installed->File(u"bin/RkUninstall"_s), QStringList());
        program.waitForFinished(60'000);
        m_told = QString::fromUtf8(program.readAll());
        return program.exitStatus() == QProcess::NormalExit ? program.exitCode() : -1;
    }

private slots:
    void init()
    {
        m_installed.emplace();
        qputenv("HOME", m_home.File(u"home"_s).toUtf8());
        qputenv("RANKORA_HOME", Folder().toUtf8());
        qputenv("XDG_DATA_DIRS", "/none");
        WriteAll(Folder() + u"/Results/shop/History3-1.dat"_s, "years of it");
        WriteAll(Elsewhere(), "not ours");
        WriteAll(SchedulerAutostart::EntryPath(),
                 "[Desktop Entry]\nExec=\"" + m_installed->File(u"bin/RkSched3"_s).toUtf8()
                     + "\" \"MINIMIZE\"\n");
        RegistryKey::SetValue(User, OwnKey, u"Path"_s, Folder());
        RegistryKey::SetValue(u"UploadProxyLogon"_s, u"Credentials"_s, u"KVRK"_s, u"a password"_s);
    }

    void RunningSchedulerStopsIt()
    {
        const QStringList before = FilesBelow(m_installed->Prefix());
        QProcess scheduler;
        scheduler.start(m_installed->File(u"bin/RkSched3"_s), QStringList());
        QVERIFY(scheduler.waitForStarted());
        QCOMPARE(Uninstall("yes\nyes\n"), 1);
        QVERIFY2(m_told.contains(u"\"Rankora 3.0 Scheduler\" application is currently running"_s),
                 qPrintable(m_told));
        QCOMPARE(FilesBelow(m_installed->Prefix()), before);
        QVERIFY(QFile::exists(SchedulerAutostart::EntryPath()) && QFile::exists(Folder()));
        QCOMPARE(scheduler.state(), QProcess::Running);
        scheduler.kill();
        scheduler.waitForFinished();
    }

    void RemovesAllAndFollowsNoLink()
    {
        WriteAll(m_installed->File(u"bin/other"_s), "another program");
        const QString photos = QFileInfo(Elsewhere()).path();
        const QString help = m_installed->File(u"share/rankora-data/help"_s);
        QVERIFY(QDir(help).removeRecursively() && QFile::link(photos, help));
        QVERIFY(QFile::link(photos, Folder() + u"/Results/photos"_s));
        QProcess nameServer;
        nameServer.start(m_installed->File(u"bin/KVDnsCli"_s), QStringList());
        QVERIFY(nameServer.waitForStarted());

        QVERIFY2(Uninstall("yes\nyes\n") == 0, qPrintable(m_told));
        QVERIFY(nameServer.waitForFinished(1000));
        QCOMPARE(FilesBelow(m_installed->Prefix()), QStringList{u"bin/other"_s});
        QVERIFY(!ReadAll(m_installed->File(u"share/mime/globs2"_s)).contains("rankora"));
        QVERIFY(!QFile::exists(m_installed->File(u"share/rankora-data"_s)) && !QFile::exists(Folder()));
        QCOMPARE(FilesBelow(m_home.File(u"config"_s)), QStringList());
        QCOMPARE(ReadAll(Elsewhere()), "not ours");
    }

    void MissionsStay_data()
    {
        QTest::addColumn<QByteArray>("typed");
        QTest::addColumn<QString>("programFolder");
        QTest::newRow("no") << "yes\nno\n"_ba << u"home/Rankora"_s;
        QTest::newRow("only Return") << "yes\n\n"_ba << u"home/Rankora"_s;
        QTest::newRow("no user") << ""_ba << u"home/Rankora"_s;
        QTest::newRow("the home folder") << "yes\nyes\n"_ba << u"home"_s;
        QTest::newRow("above it") << "yes\nyes\n"_ba << u"home/Rankora/../.."_s;
    }

    void MissionsStay()
    {
        QFETCH(QByteArray, typed);
        QFETCH(QString, programFolder);
        qputenv("RANKORA_HOME", m_home.File(programFolder).toUtf8());
        QVERIFY2(Uninstall(typed) == 0, qPrintable(m_told));
        QCOMPARE(FilesBelow(m_installed->Prefix()), QStringList());
        QCOMPARE(ReadAll(Folder() + u"/Results/shop/History3-1.dat"_s), "years of it");
    }

    void SecondInstallationGoesOn_data()
    {
        QTest::addColumn<QByteArray>("variable");
        QTest::addColumn<QString>("folder");
        QTest::newRow("in the menu") << "XDG_DATA_DIRS"_ba << u"share"_s;
        QTest::newRow("in the path") << "PATH"_ba << u"bin"_s;
        QTest::newRow("started once") << ""_ba << QString();
    }
    void SecondInstallationGoesOn()
    {
        QFETCH(QByteArray, variable);
        QFETCH(QString, folder);
        const Installation other;
        const QByteArray before = qgetenv(variable);
        if (variable.isEmpty())
            QProcess::execute(other.File(u"bin/Rankora3"_s), {u"START(none.mis)"_s, u"CLOSE"_s});
        else
            qputenv(variable, other.File(folder).toUtf8() + ':' + before);
        const auto alone = qScopeGuard([&] { qputenv(variable, before); });
        const QByteArray logInStart =
            "[Desktop Entry]\nExec=\"" + other.File(u"bin/RkSched3"_s).toUtf8() + "\" MINIMIZE\n";
        WriteAll(SchedulerAutostart::EntryPath(), logInStart);
        QVERIFY2(Uninstall("yes\nyes\n") == 0, qPrintable(m_told));
        QCOMPARE(FilesBelow(m_installed->Prefix()), QStringList());
        QCOMPARE(ReadAll(SchedulerAutostart::EntryPath()), logInStart);
        QCOMPARE(RegistryKey::GetValue(User, OwnKey, u"Path"_s), Folder());
        QVERIFY(QFile::exists(Folder()));
    }

    void WhatCannotBeRemovedIsToldAndTriedAgain()
    {
        const QString list = m_installed->File(u"lib/rankora/installed-files"_s);
        const QByteArray whole = ReadAll(list);
        WriteAll(list, whole + QDir(m_installed->Prefix()).relativeFilePath(Elsewhere()).toUtf8() + '\n');
        QCOMPARE(Uninstall("yes\nyes\n"), 1);
        QVERIFY2(m_told.contains(u"1.html"_s) && !m_told.contains(u"DELETE"_s), qPrintable(m_told));
        QVERIFY(QFile::exists(Elsewhere()) && QFile::exists(SchedulerAutostart::EntryPath()));

        WriteAll(list, whole);
        RegistryKey::SetValue(u"HKEY_LOCAL_MACHINE"_s,
                              uR"(Software\Microsoft\Windows\CurrentVersion\Uninstall\Tagwarden 3)"_s,
                              u"UninstallString"_s, u"its own"_s);
        RegistryKey::SetValue(User, ToolKey, u"Path"_s, u"kept"_s);
        QCOMPARE(Uninstall(), 0);
        QCOMPARE(RegistryKey::GetValue(User, OwnKey, u"Path"_s), QString());
        QCOMPARE(RegistryKey::GetValue(User, ToolKey, u"Path"_s), u"kept"_s);
    }

    void OtherProgramsCallItByName()
    {
        QLibrary library(m_installed->File(u"lib/libKVUninst.so"_s));
        const auto find = reinterpret_cast<int (*)()>(library.resolve("FindOurProcess"));
        const auto launch = reinterpret_cast<int (*)(const char *)>(library.resolve("LaunchProgram"));
        QVERIFY2(find && launch, qPrintable(library.errorString()));
        QCOMPARE(find(), 0);
        const QString script = m_home.File(u"setup"_s);
        WriteAll(script, "#!/bin/sh\n: > \"$0.ran\"\n");
        QFile::setPermissions(script, QFile::ReadOwner | QFile::ExeOwner);
        QCOMPARE(launch(script.toUtf8().constData()), 0);
        QTRY_VERIFY(QFile::exists(script + u".ran"_s));
    }
};

QTEST_GUILESS_MAIN(UninstallTest)

#include "UninstallTest.moc"
