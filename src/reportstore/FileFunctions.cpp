/*
 * Reads, copies, deletes and finds files, and splits CSV lines into fields. Failed file operations
 * are thrown: deleteFile uses one of the library's own numbers, which Failures::Attempt can turn
 * into a result, and the others raise errors that travel on to the caller. The CSV helpers take
 * one field at a time from the front of a shared view until it is empty.
 */
#include "reportstore/FileFunctions.h"

#include "platform/CommonProcs.h"
#include "platform/SaveFile.h"
#include "reportstore/Failures.h"

#include <QDir>
#include <QFileInfo>

#include <optional>

using namespace Qt::StringLiterals;

namespace {
/// Takes a well-formed quoted field and its comma from the front of the text.
std::optional<QString> getNextCsvQuotedField(QStringView &text)
{
    // The caller's text changes only once the field is complete, so a malformed one can be read
    // again as unquoted.
    QString field;
    for (QStringView rest = text.mid(1);;) {
        const qsizetype quote = rest.indexOf(u'"');
        if (quote < 0)
            return std::nullopt;
        field += rest.left(quote);
        rest = rest.mid(quote + 1);
        if (rest.isEmpty() || rest.startsWith(u',')) {
            text = rest.mid(1);
            return field;
        }
        // A doubled quote stands for one: "a""b" gives a"b. Any other character after a quote
        // makes the field malformed.
        if (!rest.startsWith(u'"'))
            return std::nullopt;
        field += u'"';
        rest = rest.mid(1);
    }
}

QString getNextCsvField(QStringView &text)
{
    if (const auto quoted = text.startsWith(u'"') ? getNextCsvQuotedField(text) : std::nullopt)
        return *quoted;
    const qsizetype comma = text.indexOf(u',');
    const QStringView field = comma < 0 ? text : text.left(comma);
    // Skips the comma too; after the last field this leaves an empty view.
    text = text.mid(field.size() + 1);
    return field.toString();
}
} // namespace

namespace FileFunctions {

void OpenToRead(QFile &file)
{
    if (!file.open(QIODevice::ReadOnly))
        Failures::Raise(ErrorNumber::PathFileAccess,
                        u"Cannot read %1: %2"_s.arg(file.fileName(), file.errorString()));
}

QByteArray GetFile(const QString &path)
{
    QFile file(path);
    OpenToRead(file);
    return file.readAll();
}

bool CreateMissingFolders(const QString &path)
{
    // mkdir makes only the last folder of the path, so its parent must exist. It also returns
    // false for a folder that is already there, which is no error here.
    const bool made = QDir().mkdir(path);
    if (!made && !CommonProcs::FolderExists(path))
        Failures::Raise(ErrorNumber::PathNotFound, u"Cannot create the folder %1."_s.arg(path));
    return made;
}

void deleteFile(const QString &path)
{
    // A file that was not there to begin with counts as deleted.
    if (!QFile::remove(path) && QFile::exists(path))
        Failures::Fail(ErrorConstants::FileNotDeleted);
}

void copyFile(const QString &source, const QString &target)
{
    if (QFileInfo(source).canonicalFilePath() == QFileInfo(target).canonicalFilePath())
        return;
    QFile original(source);
    OpenToRead(original);
    SaveFile copy(target);
    bool whole = copy.open(QIODevice::WriteOnly);
    while (whole && !original.atEnd())
        whole = copy.write(original.read(1 << 16)) > 0;
    if (!whole || !copy.commit())
        Failures::Raise(ErrorNumber::DeviceError,
                        u"Cannot copy %1 to %2: %3"_s.arg(source, target, copy.errorString()));
}

QStringList MatchingFiles(const QString &folder, const QString &pattern)
{
    if (!pattern.contains(u'*')) {
        const QFileInfo file(CommonProcs::NormalizePath(CommonProcs::PathJoin(folder, pattern)));
        return file.isFile() ? QStringList(file.filePath()) : QStringList();
    }
    QStringList files;
    for (const QString &name : CommonProcs::FileNames(folder, u"*"_s)) {
        // Only the first star is a wildcard: "data*.csv" finds names that begin with "data" and
        // end in ".csv", in either case of letters.
        if (name.startsWith(pattern.section(u'*', 0, 0), Qt::CaseInsensitive)
            && name.endsWith(pattern.section(u'*', 1), Qt::CaseInsensitive))
            files << CommonProcs::NormalizePath(CommonProcs::PathJoin(folder, name));
    }
    return files;
}

QStringList getCsvFieldsArray(QStringView line)
{
    QStringList fields;
    // An empty field between commas is kept, but nothing is added after a final comma: "a,,b"
    // gives three fields and "a,b," two.
    while (!line.isEmpty())
        fields << getNextCsvField(line);
    return fields;
}

} // namespace FileFunctions
