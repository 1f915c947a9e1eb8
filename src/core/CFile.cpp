#include "core/CFile.h"

#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"
#include "platform/FileLock.h"
#include "platform/Localisation.h"
#include "platform/Questions.h"
#include "platform/RunTimeError.h"
#include "platform/SaveFile.h"

#include <QElapsedTimer>
#include <QFileInfo>
#include <QThread>

#include <sys/file.h>

using namespace Qt::StringLiterals;

namespace {
constexpr int RetryEveryMs = 250;

bool IsExclusive(int mode)
{
    return mode == CFile::WriteText || mode == CFile::AppendText || mode == CFile::ReadWriteBytes;
}

QIODevice::OpenMode DeviceMode(int mode)
{
    switch (mode) {
    case CFile::WriteText: // emptied only under the lock
    case CFile::ReadWriteBytes:
        return QIODevice::ReadWrite;
    case CFile::AppendText:
    case CFile::AppendTextShared:
        return QIODevice::Append;
    default:
        return QIODevice::ReadOnly;
    }
}

int OpenErrorNumber(const QString &path)
{
    const QFileInfo file(path);
    if (!QFileInfo(file.path()).isDir())
        return ErrorNumber::PathNotFound;
    if (!file.exists())
        return QFileInfo(file.path()).isWritable() ? ErrorNumber::FileNotFound
                                                   : ErrorNumber::PermissionDenied;
    return file.isDir() ? ErrorNumber::PathFileAccess : ErrorNumber::PermissionDenied;
}

QString Attributes(const QFileInfo &file)
{
    QStringList attributes;
    if (file.isDir())
        attributes << u"folder"_s;
    if (file.isHidden())
        attributes << u"hidden"_s;
    if (!file.isWritable())
        attributes << u"read-only"_s;
    return attributes.isEmpty() ? u"normal"_s : attributes.join(u", "_s);
}
} // namespace

CFile::CFile() = default;

CFile::~CFile()
{
    FailSafe::Quietly([this] { CloseFile(); });
}

bool CFile::OpenFile(const QString &filename, int mode, bool allowFail, bool displayError)
{
    CloseFile();
    for (;;) {
        QString cause;
        QElapsedTimer sinceFirstTry;
        sinceFirstTry.start();
        for (;;) {
            if (TryOpen(filename, mode, cause))
                return true;
            if (!displayError)
                return false;
            if (sinceFirstTry.elapsed() >= RetryForMs)
                break;
            QThread::msleep(RetryEveryMs);
        }
        if (AskToRetry(filename, cause))
            continue;
        if (allowFail)
            return false;
        throw RunTimeError(OpenErrorNumber(CommonProcs::NormalizePath(filename)), u"CFile.OpenFile"_s,
                           u"Error opening %1. %2"_s.arg(filename, cause));
    }
}

bool CFile::AskToRetry(const QString &path, const QString &cause)
{
    QString text = CommonProcs::FormatMessage(u"Error opening %1."_s, {{u"%1"_s, path}}) + u"\r\n"_s + cause;
    const QFileInfo file(CommonProcs::NormalizePath(path));
    if (file.exists())
        text += u"\r\nAttributes: "_s + Attributes(file);
    Questions::Box box;
    box.Text = text;
    box.Title = CommonModule::GetLocalizedText(8755, u"File Open Error"_s);
    box.Picture = Questions::Icon::Warning;
    box.Buttons = {CommonModule::GetLocalizedText(2512, u"&Retry"_s),
                   CommonModule::GetLocalizedText(2513, u"&Abort"_s)};
    return Questions::Ask(box) == 1;
}

bool CFile::TryOpen(const QString &filename, int mode, QString &cause)
{
    if (filename.isEmpty()) {
        cause = u"The file name is empty."_s;
        return false;
    }
    for (;;) {
        const QString path = CommonProcs::NormalizePath(filename);
        auto file = std::make_unique<QFile>(mode == WriteText ? SaveFile::PlaceOf(path) : path);
        if (!file->open(DeviceMode(mode))) {
            cause = file->errorString();
            return false;
        }
        if (flock(file->handle(), (IsExclusive(mode) ? LOCK_EX : LOCK_SH) | LOCK_NB) != 0) {
            cause = u"The file is in use."_s;
            return false;
        }
        if (!FileLock::IsStillNamed(file->fileName(), file->handle()))
            continue;
        if (mode == WriteText && !file->resize(0)) {
            cause = file->errorString();
            return false;
        }
        m_file = std::move(file);
        m_name = filename;
        m_mode = mode;
        return true;
    }
}

void CFile::CloseFile()
{
    if (!m_file)
        return;
    const std::unique_ptr<QFile> file = std::move(m_file);
    const QString name = std::exchange(m_name, {});
    m_mode = 0;
    const bool written = !file->isWritable() || (file->flush() && file->error() == QFile::NoError);
    const int number = WriteErrorNumber(*file);
    const QString cause = file->errorString();
    file->close();
    if (!written)
        throw RunTimeError(number, u"CFile.CloseFile"_s, u"Error writing %1. %2"_s.arg(name, cause));
}

void CFile::CloseAndDelete()
{
    if (!m_file)
        return;
    m_file->unsetError();
    // Deleted while the lock is held: afterwards the name may be the next holder's.
    QFile::remove(m_file->fileName());
    m_file.reset();
    m_name.clear();
    m_mode = 0;
}

bool CFile::IsOpen() const
{
    return m_file != nullptr;
}

qint64 CFile::Length() const
{
    return m_file ? m_file->size() : 0;
}

bool CFile::EndOfFile() const
{
    return !m_file || m_file->atEnd();
}

QString CFile::ReadLine()
{
    RequireOpen();
    // Looks ahead in growing steps, for a line may also end at a CR alone.
    for (qint64 length = 256;; length *= 4) {
        const QByteArray ahead = m_file->peek(length);
        const bool complete = ahead.size() < length;
        if (ahead.isEmpty())
            throw RunTimeError(ErrorNumber::PastEndOfFile, u"CFile.ReadLine"_s, u"Input past end of file."_s);
        const auto end =
            std::find_if(ahead.cbegin(), ahead.cend(), [](char c) { return c == '\r' || c == '\n'; });
        const qsizetype lineLength = end - ahead.cbegin();
        qsizetype endLength = 0;
        if (end != ahead.cend()) {
            const bool lastSeen = lineLength + 1 == ahead.size();
            if (*end == '\r' && lastSeen && !complete)
                continue; // its LF may follow
            endLength = *end == '\r' && !lastSeen && end[1] == '\n' ? 2 : 1;
        } else if (!complete) {
            continue;
        }
        m_file->skip(lineLength + endLength);
        return Localisation::BytesToText(QByteArrayView(ahead).first(lineLength), ActiveCodePage());
    }
}

QString CFile::ReadFile()
{
    RequireOpen();
    m_file->seek(0);
    const QByteArray bytes = m_file->readAll();
    if (m_file->error() != QFile::NoError)
        throw RunTimeError(ErrorNumber::DeviceError, u"CFile.ReadFile"_s, m_file->errorString());
    return Localisation::BytesToText(bytes, ActiveCodePage());
}

QString CFile::Read(qint64 position, qint64 count)
{
    RequireOpen();
    const qint64 before = m_file->pos();
    const qint64 available = m_file->size() - (position - 1);
    QByteArray bytes;
    if (position >= 1 && count > 0 && available > 0 && m_file->seek(position - 1))
        bytes = m_file->read(qMin(count, available));
    m_file->seek(before);
    return Localisation::BytesToText(bytes, ActiveCodePage());
}

void CFile::WriteLine(const QString &text)
{
    RequireOpen();
    Write(Localisation::TextToBytes(text, ActiveCodePage()) + "\r\n");
}

void CFile::WritePartialLine(const QString &text)
{
    if (m_file && !IsTextMode())
        Write(Localisation::TextToBytes(text, ActiveCodePage()));
}

bool CFile::IsTextMode() const
{
    return m_mode != ReadWriteBytes && m_mode != ReadBytes;
}

int CFile::ActiveCodePage() const
{
    return IsTextMode() ? Localisation::Ansi : m_codePage;
}

void CFile::RequireOpen() const
{
    if (!m_file)
        throw RunTimeError(ErrorNumber::BadFileNumber, u"CFile"_s, u"No file is open."_s);
}

void CFile::Write(const QByteArray &bytes)
{
    if (m_file->write(bytes) != bytes.size())
        throw RunTimeError(WriteErrorNumber(*m_file), u"CFile.WriteLine"_s,
                           u"Error writing %1. %2"_s.arg(m_name, m_file->errorString()));
}

int CFile::WriteErrorNumber(const QFileDevice &file)
{
    return file.error() == QFile::ResourceError ? ErrorNumber::DiskFull : ErrorNumber::DeviceError;
}
