#pragma once

#include <QString>

/// Writes a self-signed certificate (with its key in a second file) for localhost,
/// *.test and 127.0.0.1.
void WriteTestCertificate(const QString &certificateFile, const QString &keyFile);
