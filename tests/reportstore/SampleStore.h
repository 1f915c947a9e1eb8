#pragma once

#include "support/WholeFiles.h"

#include <QProcess>
#include <QTemporaryDir>

/// What the sqlite3 command prints for the statements, rows parted by "; ".
inline QString Sql(const QString &database, const QString &statements)
{
    QProcess sqlite;
    sqlite.setProcessChannelMode(QProcess::MergedChannels);
    sqlite.start(QStringLiteral("sqlite3"),
                 {QStringLiteral("-nullvalue"), QStringLiteral("NULL"), database, statements});
    if (!sqlite.waitForFinished(-1))
        qFatal("Cannot run sqlite3");
    return QString::fromUtf8(sqlite.readAll().trimmed().replace('\n', "; "));
}

/// An export as the log-analysis product's exporter writes it.
struct SampleExport {
    struct Bucket {
        QByteArray Start;
        QByteArrayList Rows;
        QByteArray More{}; ///< lines of its table in the meta file
        QByteArray Marks{};
    };

    QByteArray Report = "Top";
    QByteArray ProfileName = "My Site";
    QByteArray CharacterSet = "utf-8";
    QByteArray Config{};
    QByteArrayList Columns{"D1,1,1,page,,Page,,String", "M1,2,2,visits,,Visits,,Number"};
    QList<Bucket> Buckets{{"2026-3-5", {"/tea,12", "/cake,30"}}};

    QString Name(const char *ending) const { return QString::fromLatin1("P1_" + Report + '_' + ending); }

    QByteArray Meta() const
    {
        QByteArray meta = "StatusCode,0\nErrorMessage,\nRdeSchemaVersion,7.1\nTimePeriod,March\nCharacterSet,"
            + CharacterSet + "\nProfile,{P-1},\"" + ProfileName + "\"\nReport," + Report + ",Pages (Top)\n\n";
        for (int i = 0; i < Buckets.size(); ++i) {
            const Bucket &bucket = Buckets[i];
            const QByteArray number = QByteArray::number(i + 1);
            meta += "[Table_" + number + "]\nBucketType,daily\nStartDate," + bucket.Start + "\nLineCount,"
                + QByteArray::number(bucket.Rows.size()) + '\n' + bucket.More + '\n';
            if (!bucket.Marks.isEmpty())
                meta += "[Row_" + number + "]\n" + bucket.Marks + '\n';
        }
        meta += "[Column_1]\nItemNumber\n" + Columns.join(",,,,,,,,,,\n") + ",,,,,,,,,,\n\n";
        return meta.replace('\n', "\r\n");
    }

    void WriteTo(const QString &folder) const
    {
        const QString start = folder + u'/' + Name("");
        WriteAll(start + QStringLiteral("meta.csv"), Meta());
        WriteAll(start + QStringLiteral("help.txt"), "It's a report.");
        WriteAll(start + QStringLiteral("cfg.ini"),
                 "[Main]\r\nnumExports=1\r\n[Export1]\r\nprofile={P-1}\r\nFormat=mdb\r\nnumReports=1\r\n"
                 "password=secret\r\nreport1="
                     + Report + "\r\n" + Config);
        for (int i = 0; i < Buckets.size(); ++i)
            WriteAll(start + QStringLiteral("data%1.csv").arg(i + 1),
                     (QByteArrayList{"captions"} + Buckets[i].Rows).join("\r\n") + "\r\n");
    }
};

/// The folder of a store, empty at first.
class SampleStore {
public:
    SampleStore() { QDir().mkpath(Path); }

    QString File(const QString &name) const { return Path + u'/' + name; }
    QString Result(const QString &name = {}) const
    {
        return File(QStringLiteral("temp/RDE_Results/") + name);
    }
    QString Control() const { return File(QStringLiteral("Glintboards_Master.MDB")); }
    QString Data(const char *ending = "") const
    {
        return File(QString::asprintf("LL_Exports/PagesTop_MySite%s.MDB", ending));
    }
    QString Visits() const { return Sql(Data(), QStringLiteral("SELECT Page, Visits FROM LL_Data")); }

    void MoveTo(const QString &name)
    {
        const QString aside = Folder.filePath(QStringLiteral("aside"));
        QDir().rename(Path, aside);
        Path = Folder.filePath(name);
        QDir().rmdir(Path);
        QDir().mkpath(QFileInfo(Path).path());
        QDir().rename(aside, Path);
    }

    QTemporaryDir Folder;
    QString Path = Folder.filePath(QStringLiteral("Ann's, store"));
};
