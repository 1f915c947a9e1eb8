#pragma once

#include <QString>

/// Writes a self-signed certificate (with its key in a second file) for localhost,
/// 127.0.0.1, shop.test, engine.test and their subdomains, or for other names.
void WriteTestCertificate(
    const QString &certificateFile, const QString &keyFile,
    const char *names =
        "DNS:localhost,DNS:shop.test,DNS:*.shop.test,DNS:engine.test,DNS:*.engine.test,IP:127.0.0.1");
