#include "core/Containers.h"

#include "core/Digests.h"
#include "core/GlobalModule.h"
#include "core/modRankora.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {
constexpr int LongestPath = 260;
} // namespace

QString CMapString::MapString() const
{
    QStringList pairs;
    for (const auto &[from, to] : m_pairs)
        pairs << from + u'=' + to;
    return pairs.join(Delimiter);
}

void CMapString::SetMapString(const QString &text)
{
    Clear();
    const QStringList pieces = Delimiter.isEmpty() ? QStringList(text) : text.split(Delimiter);
    for (const QString &piece : pieces) {
        if (piece.isEmpty())
            continue;
        const qsizetype equals = piece.indexOf(u'=');
        if (equals < 0)
            m_pairs.append({piece, {}});
        else
            m_pairs.append({piece.left(equals), piece.mid(equals + 1)});
    }
}

QString CMapString::MapFrom(int position) const
{
    return position >= 1 && position <= Count() ? m_pairs.at(position - 1).first : QString();
}

QString CMapString::MapTo(int position) const
{
    return position >= 1 && position <= Count() ? m_pairs.at(position - 1).second : QString();
}

int CMapString::LookupIndex(const QString &from) const
{
    for (int i = 0; i < Count(); ++i) {
        const QString &text = m_pairs.at(i).first;
        if (CaseSensitive ? text == from : TextFunctions::SameText(text, from))
            return i + 1;
    }
    return -1;
}

QString CMapString::LookupString(const QString &from, bool defaultToFrom) const
{
    const int index = LookupIndex(from);
    if (index < 0)
        return defaultToFrom ? from : QString();
    return MapTo(index);
}

void CMapString::SetMapTo(const QString &from, const QString &to)
{
    const int index = LookupIndex(from);
    if (index < 0)
        m_pairs.append({from, to});
    else
        m_pairs[index - 1].second = to;
}

void CProgress::Reset(int reportWeight, int downloadWeight)
{
    m_weights[ReportStep] = reportWeight;
    m_weights[Download] = downloadWeight;
    m_position = 0;
    m_maximum = 0;
}

void CProgress::AddToMaxPosition(int kind, double count)
{
    if (kind == ReportStep || kind == Download)
        m_maximum += count * m_weights[kind];
}

void CProgress::AddToCurrPosition(int kind, double count)
{
    if (kind == ReportStep || kind == Download)
        m_position += count * m_weights[kind];
}

QString CFileItem::FullPathName() const
{
    return CommonProcs::PathJoin(Path, Name);
}

CFileList::ItemPointer CFileList::Add(const QString &name, const QString &folder, const QString &type,
                                      const QString &newFolder, const QString &newName)
{
    const auto item = std::make_shared<CFileItem>(CFileItem{name, folder, type, newFolder, newName});
    const QString key = item->FullPathName();
    m_items.AddIfMissing(item, key);
    return m_items.Item(key);
}

CFileList::ItemPointer CFileList::Item(const QString &key) const
{
    return m_items.ItemOrDefault(key, nullptr);
}

CFileList::ItemPointer CFileList::Item(int position) const
{
    return m_items.ItemOrDefault(position, nullptr);
}

void CFileList::AddCopies(const QString &folder, const QStringList &names, const QString &copyDestination,
                          const QString &statusDescription, bool shortenNames)
{
    DirectoryCopy copy;
    copy.Status = statusDescription;
    copy.ShortenNames = shortenNames;
    for (const QString &name : names)
        AddFile(CommonProcs::StripTrailingBackslash(folder), name, copyDestination, copy);
}

void CFileList::AddFilesFromDirectory(const QString &folder, bool subFolders, const QString &masks,
                                      const QString &copyDestination, const QString &statusDescription,
                                      bool shortenNames)
{
    if (folder.isEmpty())
        return;
    DirectoryCopy copy{subFolders, CommonProcs::Tokens(masks, u";"_s), copyDestination, statusDescription,
                       shortenNames};
    copy.Masks.removeAll(QString());
    if (copy.Masks.isEmpty())
        copy.Masks << u"*"_s;
    AddDirectory(CommonProcs::StripTrailingBackslash(folder), copyDestination, copy);
}

void CFileList::AddDirectory(const QString &folder, const QString &destination, DirectoryCopy &copy)
{
    // Listed first: the copies may go below the folder itself.
    const QStringList subFolders = copy.SubFolders
        ? QDir(CommonProcs::NormalizePath(folder))
              .entryList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks)
        : QStringList();
    QStringList files;
    for (const QString &mask : std::as_const(copy.Masks))
        CommonProcs::AddFilesToCollection(files, folder, mask);
    files.removeDuplicates();
    if (!destination.isEmpty() && !files.isEmpty())
        CommonProcs::CreateFolderPath(destination);

    for (const QString &file : std::as_const(files))
        AddFile(folder, CommonProcs::GetFileName(file), destination, copy);
    for (const QString &subFolder : subFolders) {
        const QString path = CommonProcs::PathJoin(folder, subFolder);
        if (!copy.Destination.isEmpty() && QDir(path) == QDir(copy.Destination))
            continue;
        AddDirectory(path, destination.isEmpty() ? QString() : CommonProcs::PathJoin(destination, subFolder),
                     copy);
    }
}

void CFileList::AddFile(const QString &folder, const QString &name, const QString &destination,
                        DirectoryCopy &copy)
{
    const ItemPointer item = Add(name, folder, CommonProcs::GetFileExtension(name));
    if (!destination.isEmpty()) {
        item->NewPath = destination;
        item->NewName = copy.ShortenNames ? ShortName(destination, name) : name;
        modRankora::FileCopy(CommonProcs::PathJoin(folder, name),
                             CommonProcs::PathJoin(destination, item->NewName));
    }
    ++copy.Done;
    GlobalModule::SetStatus(QString::number(copy.Done) + u" files copied "_s + copy.Status);
}

/// A name under which the path stays below the longest one that every system takes.
QString CFileList::ShortName(const QString &folder, const QString &name)
{
    const QString path = CommonProcs::PathJoin(folder, name);
    if (path.size() < LongestPath)
        return name;
    const QString extension = CommonProcs::GetFileExtension(name);
    const QString digest = CHashMD5::DigestStrToHexStr(path) + u'.' + extension;
    if (CommonProcs::PathJoin(folder, digest).size() < LongestPath)
        return digest;
    return CommonProcs::GetFileName(CommonProcs::GetTempFileName(folder, extension));
}
