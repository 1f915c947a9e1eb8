/*
 * Builds an X.509 certificate in memory with OpenSSL, signs it with a new P-256 key of its own and
 * writes both as PEM files. The fields and extensions are filled in before the signature, which
 * covers them. A file that can't be written ends the program.
 */
#include "support/TestCertificate.h"

#include <QFile>

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <memory>

namespace {

void AddExtension(X509 *certificate, int kind, const char *value)
{
    X509V3_CTX context;
    X509V3_set_ctx_nodb(&context);
    // Issuer and subject are the same certificate, as it signs itself.
    X509V3_set_ctx(&context, certificate, certificate, nullptr, nullptr, 0);
    X509_EXTENSION *extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value);
    X509_add_ext(certificate, extension, -1);
    // X509_add_ext stored a copy, so this one is still ours to free.
    X509_EXTENSION_free(extension);
}

template <class Write> void WriteFile(const QString &path, Write write)
{
    const std::unique_ptr<BIO, decltype(&BIO_free_all)> file(BIO_new_file(QFile::encodeName(path), "w"),
                                                             BIO_free_all);
    if (!file || !write(file.get()))
        qFatal("Cannot write %s", qPrintable(path));
}

} // namespace

void WriteTestCertificate(const QString &certificateFile, const QString &keyFile, const char *names)
{
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), X509_free);
    X509 *const x509 = certificate.get();
    // Versions count from zero: 2 means v3, the first that may have extensions.
    X509_set_version(x509, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
    // Starts an hour ago, so that a slightly slow clock doesn't find it not yet valid.
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 24 * 3600);
    X509_set_pubkey(x509, key.get());
    X509_NAME *const name = X509_get_subject_name(x509);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char *>("localhost"),
                               -1, -1, 0);
    X509_set_issuer_name(x509, name);
    AddExtension(x509, NID_basic_constraints, "critical,CA:TRUE");
    AddExtension(x509, NID_subject_alt_name, names);
    X509_sign(x509, key.get(), EVP_sha256());

    WriteFile(certificateFile, [x509](BIO *file) { return PEM_write_bio_X509(file, x509); });
    WriteFile(keyFile, [&key](BIO *file) {
        // Without a cipher the key is written unencrypted and can be read without a password.
        return PEM_write_bio_PrivateKey(file, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    });
}
