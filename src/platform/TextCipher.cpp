#include "platform/TextCipher.h"

#include "platform/AppInfo.h"
#include "platform/RunTimeError.h"
#include "platform/SystemSettings.h"

#include <QCryptographicHash>

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

using namespace Qt::StringLiterals;

namespace {

constexpr int NonceSize = 12;
constexpr int TagSize = 16;
const auto Mark = u"{KV1}"_s;
constexpr auto Form =
    QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals | QByteArray::AbortOnBase64DecodingErrors;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const uchar *Bytes(const QByteArray &bytes)
{
    return reinterpret_cast<const uchar *>(bytes.constData());
}

uchar *Bytes(QByteArray &bytes)
{
    return reinterpret_cast<uchar *>(bytes.data());
}

QByteArray Key(const QString &passPhrase)
{
    return QCryptographicHash::hash(passPhrase.toUtf8(), QCryptographicHash::Sha256);
}

/// The enciphered bytes of a text, null when it is none.
QByteArray Enciphered(const QString &text)
{
    if (!text.startsWith(Mark))
        return {};
    const auto decoded = QByteArray::fromBase64Encoding(QStringView(text).mid(Mark.size()).toLatin1(), Form);
    return decoded && (*decoded).size() >= NonceSize + TagSize ? *decoded : QByteArray();
}

} // namespace

namespace TextCipher {

QByteArray EncryptBytes(const QByteArray &bytes, const QString &passPhrase)
{
    // Nonce, the enciphered bytes, tag
    QByteArray result(NonceSize + bytes.size() + TagSize, Qt::Uninitialized);
    uchar *nonce = Bytes(result);
    uchar *body = nonce + NonceSize;
    uchar *tag = body + bytes.size();
    const QByteArray key = Key(passPhrase);
    const Context context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int written = 0;
    if (!context || RAND_bytes(nonce, NonceSize) != 1
        || EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), nonce) != 1
        || EVP_EncryptUpdate(context.get(), body, &written, Bytes(bytes), int(bytes.size())) != 1
        || EVP_EncryptFinal_ex(context.get(), tag, &written) != 1
        || EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag) != 1)
        throw RunTimeError(ErrorNumber::DeviceError, u"TextCipher"_s, u"The text could not be enciphered."_s);
    return result;
}

QByteArray DecryptBytes(const QByteArray &bytes, const QString &passPhrase)
{
    const qsizetype size = bytes.size() - NonceSize - TagSize;
    if (size < 0)
        return {};
    const uchar *nonce = Bytes(bytes);
    const uchar *body = nonce + NonceSize;
    QByteArray tag = bytes.right(TagSize);
    QByteArray result(size, Qt::Uninitialized);
    const QByteArray key = Key(passPhrase);
    const Context context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int written = 0;
    const bool whole = context
        && EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), nonce) == 1
        && EVP_DecryptUpdate(context.get(), Bytes(result), &written, body, int(size)) == 1
        && EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, TagSize, Bytes(tag)) == 1
        && EVP_DecryptFinal_ex(context.get(), Bytes(result) + size, &written) == 1;
    return whole ? result : QByteArray();
}

QString Encrypt(const QString &text, const QString &passPhrase)
{
    if (text.isEmpty())
        return {};
    return Mark + QString::fromLatin1(EncryptBytes(text.toUtf8(), passPhrase).toBase64(Form));
}

QString Decrypt(const QString &text, const QString &passPhrase)
{
    const QByteArray bytes = Enciphered(text);
    return bytes.isNull() ? text : QString::fromUtf8(DecryptBytes(bytes, passPhrase));
}

bool IsEnciphered(const QString &text)
{
    return !Enciphered(text).isNull();
}

QString EncryptPassword(const QString &password)
{
    return IsEnciphered(password) ? password : Encrypt(password, SystemSettings::StoredPasswordPassPhrase());
}

QString DecryptPassword(const QString &stored)
{
    const QString password = Decrypt(stored, SystemSettings::StoredPasswordPassPhrase());
    return password.isEmpty() ? stored : password;
}

QString UnreadablePasswordText()
{
    return u"A stored password cannot be read: it was saved with another %1. Put that file back, or enter "
           "the password again."_s.arg(AppInfo::InProgramFolder(u"keys.ini"_s));
}

} // namespace TextCipher
