#include "core/Digests.h"

#include "platform/CommonProcs.h"

#include <QCryptographicHash>
#include <QFile>
#include <QtEndian>

QString CHashMD5::DigestStrToHexStr(const QString &text)
{
    QByteArray bytes(text.size() * 2, Qt::Uninitialized);
    qToLittleEndian<char16_t>(text.utf16(), text.size(), bytes.data());
    return QString::fromLatin1(QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex().toUpper());
}

bool CHashMD5::HaveSameBytes(const QString &file, const QString &other)
{
    const QString digest = DigestFileToHexStr(file);
    return !digest.isEmpty() && digest == DigestFileToHexStr(other);
}

QString CHashMD5::DigestFileToHexStr(const QString &path)
{
    QFile file(CommonProcs::NormalizePath(path));
    QCryptographicHash hash(QCryptographicHash::Md5);
    if (!file.open(QIODevice::ReadOnly) || !hash.addData(&file))
        return {};
    return QString::fromLatin1(hash.result().toHex().toUpper());
}
