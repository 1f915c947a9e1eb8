#pragma once

#include <QString>

/// Writes a self-signed certificate (with its key in a second file) for localhost,
/// 127.0.0.1, shop.test, engine.test and their subdomains.
void WriteTestCertificate(const QString &certificateFile, const QString &keyFile);
