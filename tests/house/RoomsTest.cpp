#include "support/WholeFiles.h"

#include <QDirIterator>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

class RoomsTest : public QObject {
    Q_OBJECT

private slots:
    /// The click would arrive after the wait, when the button does something else.
    void NoWaitHoldsInputBack()
    {
        QDirIterator files(QStringLiteral(SOURCES), {u"*.cpp"_s, u"*.h"_s}, QDir::Files,
                           QDirIterator::Subdirectories);
        QVERIFY(files.hasNext());
        while (files.hasNext())
            QVERIFY2(!ReadAll(files.next()).contains("ExcludeUserInputEvents"), qPrintable(files.filePath()));
    }

    void Includes_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QString>("header");
        QTest::addColumn<bool>("builds");
        const auto row = [](const char *file, const char *header, bool builds) {
            QTest::addRow("%s: %s", file, header)
                << QString::fromUtf8(file) << QString::fromUtf8(header) << builds;
        };
        row("controls/A.cpp", "core/windows/Validate.h", true);
        row("controls/A.cpp", "ranking/MissionRun.h", false);
        row("controls/A.cpp", "../ranking/MissionRun.h", false);
        row("missions/windows/A.h", "controls/ToolWindow.h", true);
        row("missions/windows/A.h", "ranking/windows/MissionForm.h", false);
        row("ranking/A.cpp", "missions/windows/DomainBox.h", false);
    }

    void Includes()
    {
        QFETCH(QString, file);
        QFETCH(QString, header);
        const QTemporaryDir house;
        WriteAll(house.filePath(file), "#include \"" + header.toUtf8() + "\"\n");
        QProcess check;
        check.start(QStringLiteral(CMAKE_COMMAND),
                    {u"-DFOLDER="_s + house.filePath(file.section(u'/', 0, 0)),
                     QStringLiteral("-DROOMS=" ROOMS), u"-P"_s, QStringLiteral(CHECK_SCRIPT)});
        QVERIFY(check.waitForFinished());
        QTEST(check.exitCode() == 0, "builds");
    }
};

QTEST_GUILESS_MAIN(RoomsTest)

#include "RoomsTest.moc"
