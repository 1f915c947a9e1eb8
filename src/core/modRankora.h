#pragma once

#include <QString>
#include <QStringList>

/// Helpers around missions, file names and lists.
namespace modRankora {

/// What the browser identity, the host and the referring page give as header lines.
/// The identity passed in is kept while the engine knows it; the one used comes back.
QString GETEMULATENETSCAPESTRING(const QString &hostName, const QString &engineName,
                                 bool useSubmitterAgentText, const QString &referer, bool useFullUrlInReferer,
                                 QString &lastIdentity);
/// Connects to the Internet when the program must dial; tells the user when it cannot.
bool ESTABLISHCONNECTION(bool checkForUpdate);
enum class Simultaneous { Searches = 1, Submissions = 2 };
/// True when the user wants to enter the value again.
bool ConfirmSimultaneousValue(Simultaneous kind);

void FileCopy(const QString &source, const QString &destination);
/// False when the disk is nearly full and the user does not want to go on.
bool CheckDiskspace(const QString &path);
QString ChangeFileExtension(const QString &path, const QString &extension);
QString GetFileBaseName(const QString &path);
QString MakeSafeFileName(const QString &text);
QString DOMAINTOFILENAME(const QString &domain, const QString &prefix = {}, const QString &suffix = {});
/// The names of web pages, each as "*.htm".
QStringList WebPagePatterns();
int FindWebPageExtension(const QString &text);
QString GetWebPageFileFilter(const QString &title);
bool IsQualifiedURL(const QString &text);

bool ISINLIST(const QString &list, const QString &item, const QString &delimiter);
qint32 SetFlagBits(qint32 &word, qint32 mask, bool on);
QString ToBaseNText(qint32 value, int base, int minimumLength = 0);
QString DateToBase36Text(double date);
double Base36TextToDate(const QString &text);
QString GetBarSeparatedPart(bool first, const QString &text);
} // namespace modRankora

namespace modVersionSpecificInfo {
QString GetUserConfigFilePath();
}
