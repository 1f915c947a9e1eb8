#pragma once

#include <QMap>
#include <QStringList>

#include <optional>

/// In ten-thousandths, so that 3.01 is never less than 3.01.
using VersionNumber = qint64;

namespace Versions {
VersionNumber FromNumber(double number);
/// The number with which the text begins; "." is its decimal point.
VersionNumber FromText(const QString &text);
/// The shortest form, with the user's decimal separator.
QString ToText(VersionNumber version);
/// Major × 10000 + minor + revision ÷ 10000.
VersionNumber OfProgram();
} // namespace Versions

/// What the update site says of one of its files.
struct UpdateEntry {
    VersionNumber Version = 0;
    VersionNumber PriorToVersion = 0; ///< above 0: only for programs below it
    QString PriorToDate;

    QString FileUrl;
    bool BrowseFileUrl = false; ///< a page to show, not a file to fetch
    bool Compressed = false;
    bool FileLengthCheck = false; ///< the file ends in its own length
    int MinFileSize = 0;
    int Timeout = 15;
    int RetryCount = 2;
    bool Execute = false;

    QStringList InstallExeUrls;
    int ExeFileSize = 0;

    QString UpdatePrompt;
    QString ExeUpdatePrompt;
    QString ExitPrompt;
    QString ErrorMsg;
    QString Msg;
    bool BrowseMsg = false;
    QString Data;

    // Of bulletins
    int ExpireDays = 0;
    int DaysBetweenBulletins = 0;

    static UpdateEntry ParseVerText(const QString &sText, const QString &defaultFileUrl);

    /// Its limits of program version and date allow it.
    bool Applies() const;
    bool IsProgram() const { return Execute || !InstallExeUrls.isEmpty(); }
};

/// The update site's list of its files: an entry for each, which begins with "$" and the name.
class VersionFile {
public:
    explicit VersionFile(const QString &text = {});

    bool IsEmpty() const { return m_entries.isEmpty(); }
    std::optional<UpdateEntry> Entry(const QString &name, const QString &defaultFileUrl) const;

private:
    QMap<QString, QString> m_entries; ///< by the name in upper case
};
