#pragma once

#include "platform/CCollectionEx.h"
#include "platform/DateValue.h"

#include <QDateTime>
#include <QStringList>
#include <QVariant>

#include <optional>
#include <utility>

/// Procedures that every room uses: settings files, paths, lists, texts, addresses
/// and dates. Paths are taken with either separator and without regard to letter
/// case, and answered with "/".
namespace CommonProcs {

// Settings files (INI)

QString GetProfileString(const QString &file, const QString &section, const QString &key,
                         const QString &defaultText = {});
/// No value removes the key, no key the section. The file is replaced whole, under a lock.
void WriteProfileString(const QString &file, const QString &section, const std::optional<QString> &key,
                        const std::optional<QString> &value);
QStringList ProfileSections(const QString &file);
QStringList ProfileKeys(const QString &file, const QString &section);

QString GetConnectionSetting(const QString &key, const QString &defaultText = {});
void SetConnectionSetting(const QString &key, const QString &value);
QString GetDefaultSmtpServer();

// Files and paths

// For these two, and for whatever is written through NormalizePath, letter case makes no other name.
bool FileExists(const QString &path);
bool FolderExists(const QString &path);

/// What FindFile found, and its place in the search.
struct FindRecord {
    bool IsFolder = false;
    bool IsReadOnly = false;
    QDateTime LastWrite;
    qint64 Size = 0;
};
struct FindState {
    QStringList Rest;
    QString Folder;
};
/// The first entry that matches the pattern; an empty pattern gives the next, the
/// empty text ends.
QString FindFile(const QString &pattern, FindState &state, FindRecord *found = nullptr);
/// The names of the folder's files that match, in name order.
QStringList FileNames(const QString &folder, const QString &pattern);
/// The same; events run while a large folder is read.
QStringList FileNamesBesideEvents(const QString &folder, const QString &pattern);
/// The same with their full paths.
void AddFilesToCollection(QStringList &list, const QString &folder, const QString &pattern);

QString GetFileName(const QString &path);
QString GetFolder(const QString &path);
QString GetFileExtension(const QString &path);
QString RemoveExtension(const QString &path);
QString StripTrailingBackslash(const QString &path);
QString PathJoin(const QString &folder, const QString &name);
/// "/" as separator, and the spelling of an existing entry that differs in letter case only.
QString NormalizePath(const QString &path);
bool IsAbsolutePath(const QString &path);
bool IsValidFileName(const QString &path);
/// Whether the name matches a pattern with "*" and "?", in any letter case.
bool MatchesPattern(const QString &name, const QString &pattern);
/// Makes every missing folder; with `namesFile` the path is that of a file.
bool CreateFolderPath(const QString &path, bool namesFile = false);
/// Writes a new file and puts it in the old one's place when it is complete. The answer is
/// the cause of a failure, after which the old one is unchanged; empty without one.
[[nodiscard]] QString ReplaceFile(const QString &path, const QByteArray &bytes);
QString GetTempFileName(const QString &folder, const QString &extension = {});
void SetFileTimes(const QString &path, double created, double changed, double accessed);

// Lists and texts

/// Where NextToken reads on: starts at -1.
inline constexpr int FirstToken = -1;
/// The next field, and the delimiter itself when none is left. Blanks around a field
/// are dropped only with the delimiter ",".
QString NextToken(const QString &text, int &state, const QString &delimiter, const QString &quotes = {},
                  QString *rest = nullptr);
/// All fields that NextToken gives.
QStringList Tokens(const QString &text, const QString &delimiter, const QString &quotes = {});

/// The items of a list up to the first empty one, each trimmed.
struct ItemState {
    QString Text;
    QString Delimiter;
    int Position = 1;
};
QString FirstItem(const QString &text, const QString &delimiter, ItemState &state);
QString NextItem(ItemState &state);

using Replacement = std::pair<QString, QString>;
/// Fills a message's placeholders in one pass, so that inserted values stay as they are.
QString FormatMessage(const QString &text, std::initializer_list<Replacement> values);
/// Every occurrence; an empty `find` changes nothing.
QString Replace(const QString &text, const QString &find, const QString &replacement,
                Qt::CaseSensitivity cs = Qt::CaseSensitive);
int CountOf2(const QString &text, const QString &find, Qt::CaseSensitivity cs = Qt::CaseSensitive);
int FindFirstOf(const QString &text, const QString &characters, int start = 1);
int FindFirstNotOf(const QString &text, const QString &characters, int start = 1);
QString TrimChars(const QString &text, const QString &characters);
QString CleanText(const QString &text);

/// Kinds of packed names.
enum class SafeName { Engine = 0, Keyword = 2, Folder = -1 };
/// The packed form of a name: engines keep letters and digits only, the others write
/// any other character as "_" and its code.
QString MakeSafeName(const QString &text, SafeName kind = SafeName::Engine, int maximumLength = 0);

/// With `keepBlanks` (addresses that are split into words later) blanks and double
/// quotes stay. Code page -1 is ANSI, or UTF-8 for a text it cannot hold.
QString UrlEncode(const QString &text, bool keepBlanks = false, const QString &keep = {}, int codePage = -1);
QString UrlDecode(const QString &text, int codePage = -1);

/// A null query or fragment is none, an empty one stands in the address.
struct UrlParts {
    int Port = 0; ///< 0: none named
    QString Scheme;
    QString Host;
    QString Query;
    QString Fragment;
    QString Path;
    QString UserInfo; ///< what stands before "@"
};
UrlParts ParseUrl(const QString &address);
QString CombineUrl(const UrlParts &base, const UrlParts &relative);
QString CombineUrl(const QString &base, const QString &relative);

/// "2026-12-26", or with the time of day "2026-12-26 09:30:00".
QString DateToText(double date, bool withTime = false);
/// Reads that form, the user's own forms and English ones; 0 for anything else.
double TextToDate(const QString &text);
bool TextToBoolean(const QString &text);
QString ToHexPadded(quint32 value, int digits);
qint16 HiWord(qint32 value);
qint32 ShiftLeft(qint32 value, int bits);
qint32 ShiftRight(qint32 value, int bits);

/// Lets pending events run once.
void ProcessMessages();
} // namespace CommonProcs
