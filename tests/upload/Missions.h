#pragma once

#include "core/GlobalModule.h"
#include "core/RunLog.h"
#include "support/FtpServer.h"
#include "support/WholeFiles.h"
#include "upload/UploadMission.h"

#include <QRegularExpression>

/// One that sends the files to the server's root folder.
inline UploadMission MissionFor(const FtpServer &server, const QStringList &files)
{
    UploadMission mission;
    mission.DomainName = QStringLiteral("www.tea.example");
    mission.PageQueue = files;
    mission.FTPHost = QStringLiteral("127.0.0.1");
    mission.FTPPort = QString::number(server.Port());
    mission.FTPUserName = QStringLiteral("user");
    mission.FTPPassword = QStringLiteral("secret word");
    return mission;
}

/// Makes files that hold their own names.
inline QStringList MakeFiles(const QString &folder, std::initializer_list<const char *> names)
{
    QStringList paths;
    for (const char *name : names)
        WriteAll(paths.emplace_back(folder + u'/' + QString::fromUtf8(name)), name);
    return paths;
}

/// Separated by blanks, in order.
inline QString NamesIn(const QString &folder)
{
    return QDir(folder).entryList(QDir::AllEntries | QDir::NoDotAndDotDot).join(u' ');
}

/// While it lives the program works through these missions without a user.
class Unattended {
public:
    explicit Unattended(const QStringList &missions = {QStringLiteral("site.umis")})
    {
        QFile::remove(RunLog::PagePath());
        GlobalModule::UnattendedMissions = missions;
        GlobalModule::UnattendedMissionIndex = 0;
        GlobalModule::UnattendedRun = true;
    }
    ~Unattended()
    {
        GlobalModule::UnattendedRun = GlobalModule::KeepMissionWindow = false;
        GlobalModule::UnattendedMissions.clear();
    }

    /// "mission: status" of the run log's rows, the oldest first.
    static QStringList Rows()
    {
        static const QRegularExpression row(
            QStringLiteral(R"(&nbsp;([^<]+mis)</td>.*?</td><td[^>]*>&nbsp;([^<]+)</td>)"));
        QStringList rows;
        for (const auto &found : row.globalMatch(QString::fromUtf8(ReadAll(RunLog::PagePath()))))
            rows.prepend(found.captured(1) + QStringLiteral(": ") + found.captured(2));
        return rows;
    }
};
