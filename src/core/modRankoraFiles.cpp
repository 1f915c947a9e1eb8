#include "core/CFile.h"
#include "core/GlobalModule.h"
#include "core/modRankora.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FileLock.h"
#include "platform/Questions.h"
#include "platform/RunTimeError.h"
#include "platform/SaveFile.h"

#include <QFileInfo>

#include <climits>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr qint64 LowDiskSpace = 3500000;

void MakeWritable(const QString &path)
{
    const QFileInfo file(path);
    if (file.exists() && !file.isWritable())
        QFile::setPermissions(path, file.permissions() | QFile::WriteOwner | QFile::WriteUser);
}

/// The target is replaced only by the complete copy.
void Copy(const QString &source, const QString &target)
{
    MakeWritable(source);
    MakeWritable(target);
    QFile from(source);
    if (!from.open(QIODevice::ReadOnly))
        throw RunTimeError(ErrorNumber::PermissionDenied, u"modRankora.FileCopy"_s, from.errorString());
    SaveFile to(target);
    bool good = to.open(QIODevice::WriteOnly);
    while (good && !from.atEnd()) {
        const QByteArray piece = from.read(1 << 20);
        good = !piece.isEmpty() && to.write(piece) == piece.size();
    }
    if (from.error() != QFile::NoError)
        throw RunTimeError(ErrorNumber::DeviceError, u"modRankora.FileCopy"_s, from.errorString());
    if (!good || !to.commit())
        throw RunTimeError(CFile::WriteErrorNumber(to), u"modRankora.FileCopy"_s, to.errorString());
    SaveFile::BringToDisk(CommonProcs::GetFolder(target)); // who moves a file deletes the original next
}

QString CopyMessage(int number, const QString &text, const QString &source, const QString &destination)
{
    return GetLocalizedText(number, text, {{u"%1"_s, source}, {u"%2"_s, destination}});
}

bool WantsAnotherTry(const QString &source, const QString &destination, const RunTimeError &error)
{
    Questions::Box box;
    box.Title = GetLocalizedText(2509, u"Error Copying File"_s);
    box.Text = CopyMessage(2510, u"Error copying '%1' to '%2'"_s, source, destination) + u"\r\n"_s
        + GetLocalizedText(
                   2511, u"{ErrDesc} (Error {ErrNbr})"_s,
                   {{u"{ErrDesc}"_s, error.Description}, {u"{ErrNbr}"_s, QString::number(error.Number)}});
    box.Picture = Questions::Icon::Warning;
    box.Buttons = {GetLocalizedText(2512, u"&Retry"_s), GetLocalizedText(2513, u"&Abort"_s)};
    return Questions::Ask(box) == 1;
}
} // namespace

void modRankora::FileCopy(const QString &source, const QString &destination)
{
    const QString from = CommonProcs::NormalizePath(source);
    const QString to = CommonProcs::NormalizePath(destination);
    if (QFile::encodeName(from).size() >= PATH_MAX || QFile::encodeName(to).size() >= PATH_MAX)
        throw RunTimeError(
            ErrorNumber::BadFileNumber, u"modRankora.FileCopy"_s,
            u"The length of the path + filename is greater than the maximum allowed by your OS."_s);
    if (!QFileInfo(from).isFile()) {
        const QString text =
            CopyMessage(2508, u"Error copying '%1' to '%2' - Source does not exist."_s, source, destination);
        Questions::Tell(text, GetLocalizedText(2509, u"Error Copying File"_s), Questions::Icon::Warning);
        if (GlobalModule::UnattendedRun)
            throw RunTimeError(ErrorNumber::FileNotFound, u"modRankora.FileCopy"_s, text);
        return;
    }
    if (QFileInfo(from) == QFileInfo(to))
        return;

    const FileLock lock(FileLock::PathFor(to), FileLock::WhileWritten);
    if (!lock.IsHeld())
        throw RunTimeError(
            ErrorNumber::PermissionDenied, u"modRankora.FileCopy"_s,
            GetLocalizedText(2507, u"Could not open file because it was in use by another instance of %1."_s,
                             {{u"%1"_s, AppInfo::ProductName()}}));
    for (;;) {
        try {
            Copy(from, to);
            return;
        } catch (const RunTimeError &error) {
            if (!WantsAnotherTry(source, destination, error))
                throw;
        }
    }
}

bool modRankora::CheckDiskspace(const QString &path)
{
    if (path.startsWith("//"_L1) || path.startsWith("\\\\"_L1)
        || GlobalModule::GetDiskFreeBytes(path) >= LowDiskSpace)
        return true;
    const QString text =
        GetLocalizedText(9811,
                         u"WARNING!  You have less than 3.5MB of disk space left for %1.  Please "
                         "free up some disk space, or files may not be saved. Continue now?"_s,
                         {{u"%1"_s, path}});
    return Questions::Confirm(text, GetLocalizedText(9812, u"LOW DISK SPACE"_s));
}
