/*
 * Checks the signature at the end of a downloaded program and starts the program as a process of
 * its own. Distrust cuts the file in two, lets OpenSSL compare the parts and answers with a reason
 * or an empty text. Start asks Distrust first and throws PermissionDenied for any reason, while a
 * process that does not start gives PathFileAccess, so a caller can tell the two apart.
 */
#include "updates/SignedProgram.h"

#include "platform/RunTimeError.h"
#include "platform/SystemSettings.h"

#include <QFile>
#include <QProcess>

#include <openssl/evp.h>

#include <memory>

using namespace Qt::StringLiterals;

namespace {
constexpr qsizetype SignatureSize = 64;

const uchar *Bytes(QByteArrayView bytes)
{
    return reinterpret_cast<const uchar *>(bytes.data());
}

bool Verifies(QByteArrayView program, QByteArrayView signature, QByteArrayView publicKey)
{
    // OpenSSL gives null for a key of the wrong length, which the test of both pointers below
    // turns into a refusal.
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, Bytes(publicKey), size_t(publicKey.size())),
        EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // Ed25519 takes no separate digest, so that argument is null, and it needs the whole program
    // in one call. OpenSSL answers 1 for a match and 0 or less otherwise, hence the comparisons
    // with 1.
    return key && check && EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, key.get()) == 1
        && EVP_DigestVerify(check.get(), Bytes(signature), size_t(signature.size()), Bytes(program),
                            size_t(program.size()))
        == 1;
}
} // namespace

QString SignedProgram::Distrust(const QString &path)
{
    const QByteArray key = SystemSettings::UpdateKey();
    if (key.isEmpty())
        return u"This build has no key to check the signatures of programs."_s;
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    const QByteArrayView all(bytes);
    // A file that cannot be opened arrives here as no bytes and is refused as too short. Of 1000
    // bytes the first 936 are checked against the last 64; a file of just 64 would hold no
    // program.
    if (all.size() <= SignatureSize || !Verifies(all.chopped(SignatureSize), all.last(SignatureSize), key))
        return u"The program has no valid signature."_s;
    return {};
}

void SignedProgram::Start(const QString &path)
{
    if (const QString why = Distrust(path); !why.isEmpty())
        throw RunTimeError(ErrorNumber::PermissionDenied, u"SignedProgram"_s, why);
    QFile::setPermissions(path, QFile::permissions(path) | QFile::ExeOwner | QFile::ExeUser);
    QProcess program;
    program.setProgram(path);
    if (!program.startDetached())
        throw RunTimeError(ErrorNumber::PathFileAccess, u"SignedProgram"_s, program.errorString());
}
