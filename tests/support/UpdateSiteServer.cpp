/*
 * Plays an update site on top of WebServer and makes the files it offers. The constructor puts the
 * public key and the server's address into environment variables, which started programs inherit;
 * Signed uses the private half of the same key. Files are offered below /updates/, and the
 * server's request log tells which were fetched.
 */
#include "support/UpdateSiteServer.h"

#include "platform/KeyedDataFile.h"
#include "support/WholeFiles.h"

#include <QTemporaryDir>
#include <QtEndian>

#include <openssl/evp.h>

using namespace Qt::StringLiterals;

namespace {
EVP_PKEY *Key()
{
    // Made once per process, so what Signed has signed fits the key that a later server announces.
    static const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), EVP_PKEY_free);
    return key.get();
}

uchar *Bytes(QByteArray &bytes)
{
    return reinterpret_cast<uchar *>(bytes.data());
}
} // namespace

UpdateSiteServer::UpdateSiteServer()
{
    size_t size = 32;
    QByteArray publicKey(qsizetype(size), 0);
    EVP_PKEY_get_raw_public_key(Key(), Bytes(publicKey), &size);
    qputenv("RANKORA_UPDATE_KEY", publicKey.toBase64());
    qputenv("RANKORA_WEB_SITE", Url().toUtf8());
}

// The variables belong to the whole process, so let only one such server live at a time.
UpdateSiteServer::~UpdateSiteServer()
{
    qunsetenv("RANKORA_UPDATE_KEY");
    qunsetenv("RANKORA_WEB_SITE");
}

void UpdateSiteServer::List(const QByteArray &entries)
{
    Offer(u"rk_3.ver"_s, entries);
}

void UpdateSiteServer::Offer(const QString &name, const WebAnswer &file)
{
    Answer(u"/updates/"_s + name, file);
}

QString UpdateSiteServer::TakeFetched()
{
    QStringList names;
    // Keeps what follows the last slash: "/updates/a.bin" becomes "a.bin".
    for (const WebRequest &request : Requests())
        names += request.Path.section(u'/', -1);
    ForgetRequests();
    return names.join(u' ');
}

QByteArray UpdateSiteServer::Signed(const QByteArray &program)
{
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> signer(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    size_t size = 64;
    QByteArray signature(qsizetype(size), 0);
    QByteArray bytes = program;
    // No digest is named because Ed25519 does its own hashing; its signature has 64 bytes.
    EVP_DigestSignInit(signer.get(), nullptr, nullptr, nullptr, Key());
    EVP_DigestSign(signer.get(), Bytes(signature), &size, Bytes(bytes), size_t(bytes.size()));
    return program + signature;
}

QByteArray UpdateSiteServer::Store(const QMap<QString, QString> &values)
{
    KeyedDataFile store;
    for (const auto &[key, value] : values.asKeyValueRange())
        store.SetValue(key, value);
    const QTemporaryDir folder;
    store.Save(folder.filePath(u"store"_s));
    // Read before the folder goes out of scope, which deletes it with the file.
    return ReadAll(folder.filePath(u"store"_s));
}

QByteArray UpdateSiteServer::Compressed(const QByteArray &file)
{
    QByteArray packed("SZDD\x88\xF0\x27\x33\x41\0\0\0\0\0", 14);
    // The unpacked size fills the last four of the 14 header bytes.
    qToLittleEndian(quint32(file.size()), packed.data() + 10);
    // A flag byte of eight set bits announces eight literals, so nothing is really packed: 9 bytes
    // become 14 + (1 + 8) + (1 + 1) = 25.
    for (qsizetype at = 0; at < file.size(); at += 8)
        packed += '\xFF' + file.mid(at, 8); // eight bytes as they are
    return packed;
}
