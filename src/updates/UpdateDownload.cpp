/*
 * Takes one file of the update site from a temporary name to the place where it is used. Fetch
 * stores it at m_path and expands it there, the tests look at it there, and Install copies it into
 * the program folder or Keep gives it its own name. The class does not enforce this order, so a
 * caller must run the tests before Install or Keep. A failed step throws through Require, and the
 * destructor then removes what is left at m_path.
 */
#include "updates/UpdateDownload.h"

#include "core/ShippedData.h"
#include "core/clsUnCompress.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/FileLock.h"
#include "platform/Localisation.h"
#include "platform/RunTimeError.h"
#include "platform/SaveFile.h"
#include "updates/CUpdateLogMgr.h"
#include "updates/SignedProgram.h"

#include <QFile>
#include <QFileInfo>
#include <QStringDecoder>
#include <QtEndian>

using namespace Qt::StringLiterals;

namespace {
void Require(bool passed, const QString &otherwise)
{
    if (!passed)
        throw RunTimeError(ErrorNumber::DeviceError, u"UpdateDownload"_s, otherwise);
}

void Write(const QString &path, const QByteArray &bytes)
{
    // The lock lasts until the function returns, so the file is replaced while it is held. A lock
    // that is not had and a replacement that fails both end as a text in `cause`.
    const FileLock lock(FileLock::PathFor(path), FileLock::WhileWritten);
    const QString cause = lock.IsHeld() ? CommonProcs::ReplaceFile(path, bytes) : u"It is in use."_s;
    Require(cause.isEmpty(), u"Cannot write %1: %2"_s.arg(path, cause));
}

QByteArray Read(const QString &path)
{
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    // An unreadable file and an empty one both give no bytes; the error state tells them apart. An
    // empty file passes.
    Require(file.error() == QFile::NoError, u"Cannot read %1: %2"_s.arg(path, file.errorString()));
    return bytes;
}

/// "data.cfg" lies compressed as "data.lzc".
QString CompressedUrl(const QString &url)
{
    const qsizetype dot = url.lastIndexOf(u'.');
    // A dot counts only behind the last slash. So "a.b/data" becomes "a.b/data.lzc" and is not cut
    // at the dot in "a.b".
    return (dot > url.lastIndexOf(u'/') ? url.left(dot) : url) + u".lzc"_s;
}

bool EndsInItsLength(const QByteArray &bytes)
{
    constexpr qsizetype LengthSize = 4;
    // The length includes its own four bytes: a file of 1000 bytes has to end in E8 03 00 00. Four
    // bytes or fewer fail before anything is read from the end.
    return bytes.size() > LengthSize && qFromLittleEndian<qint32>(bytes.cend() - LengthSize) == bytes.size();
}
} // namespace

UpdateDownload::UpdateDownload(const QString &name)
    : m_name(CommonProcs::GetFileName(name))
    , m_path(CommonProcs::GetTempFileName(AppInfo::UpdatesFolder(), CommonProcs::GetFileExtension(name)))
{
    Require(!m_path.isEmpty(), u"Cannot make the folder %1."_s.arg(AppInfo::UpdatesFolder()));
}

UpdateDownload::~UpdateDownload()
{
    // Runs too when a test has thrown, so a refused file does not stay behind. Install has written
    // a copy by then, which this leaves alone.
    QFile::remove(m_path);
}

void UpdateDownload::Fetch(FileDownload download) const
{
    // Overrules what the caller has set, because all later steps look for the file at m_path.
    download.LocalFile = m_path;
    download.DoGUnzip = false;
    if (download.Timeout <= 0) // which would wait for ever
        download.Timeout = UpdateEntry().Timeout;
    const DownloadedFile file = DownloadFile(download);
    const int status = file.Response.Status();
    // Status 0 means that no answer came. It is tested first, or the next line would report it as
    // an answer with status 0.
    Require(status != 0, u"%1 does not answer."_s.arg(download.URL));
    Require(status == 200, u"%1 answers with status %2."_s.arg(download.URL, QString::number(status)));
    Require(file.Stored && !file.Response.Body.isEmpty(),
            u"%1 did not come whole, or could not be stored."_s.arg(download.URL));
}

void UpdateDownload::Fetch(const UpdateEntry &entry, const QString &description,
                           const std::function<bool()> &cancelled) const
{
    Fetch({.URL = entry.Compressed ? CompressedUrl(entry.FileUrl) : entry.FileUrl,
           .Timeout = entry.Timeout,
           .UserDescription = description,
           .Cancelled = cancelled});
    if (entry.Compressed) {
        clsUnCompress expander;
        // The file is expanded onto itself, so the tests, Text and Install see the expanded bytes
        // under the same path.
        expander.CompressedFile = expander.ExtractToFile = m_path;
        Require(expander.LZUnCompress(), u"%1 cannot be expanded."_s.arg(m_name));
    }
    // With FileLengthCheck the stored length decides. Without it an expanded file passes, since
    // the expansion has succeeded, and a plain one needs MinFileSize bytes: at 5000, a file of
    // 4999 is refused.
    const bool whole = entry.FileLengthCheck
        ? EndsInItsLength(Bytes())
        : entry.Compressed || QFileInfo(m_path).size() >= entry.MinFileSize;
    Require(whole, u"%1 has the wrong length."_s.arg(m_name));
}

QString UpdateDownload::Text() const
{
    const QByteArray bytes = Bytes();
    // Stateless makes a character that is cut off at the end an error, where the decoder would
    // otherwise wait for more bytes. Text that is not valid UTF-8 is then read by Localisation
    // instead.
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = utf8(bytes);
    return utf8.hasError() ? Localisation::BytesToText(bytes) : text;
}

void UpdateDownload::RequireSize(qint64 size) const
{
    Require(QFileInfo(m_path).size() == size, u"%1 has the wrong length."_s.arg(m_name));
}

void UpdateDownload::RequireSignature() const
{
    const QString why = SignedProgram::Distrust(m_path);
    Require(why.isEmpty(), m_name + u": "_s + why);
}

void UpdateDownload::RequireNewerStore(VersionNumber inUse) const
{
    // Files of other kinds pass untested. A store of the same version is refused like an older
    // one.
    Require(!IsStore() || Versions::FromNumber(AppInfo::StoreVersion(m_path)) > inUse,
            u"%1 does not load, or is not newer than the one in use."_s.arg(m_name));
}

QString UpdateDownload::Install() const
{
    const QString target = CommonProcs::NormalizePath(AppInfo::InProgramFolder(m_name));
    // Has to come before the write, which replaces the former store.
    if (IsStore() && QFileInfo::exists(target))
        CUpdateLogMgr::LogEvent(u"The former %1 is kept as %2."_s.arg(m_name, AppInfo::KeepStore(target)));
    Write(target, Bytes());
    return target;
}

QString UpdateDownload::Keep() const
{
    const QString target = CommonProcs::PathJoin(CommonProcs::GetFolder(m_path), m_name);
    Require(SaveFile::PutInPlace(m_path, target), u"Cannot write %1."_s.arg(target));
    QFile::setPermissions(target, QFile::permissions(target) | QFile::ExeOwner); // reports advise to run it
    return target;
}

bool UpdateDownload::IsStore() const
{
    return m_name.endsWith(".cfg"_L1) || m_name.endsWith(".dat"_L1);
}

QByteArray UpdateDownload::Bytes() const
{
    return Read(m_path);
}
