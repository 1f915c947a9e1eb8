#pragma once

#include <QString>

/// A program from the update site. Its last 64 bytes are the Ed25519 signature of all before them.
namespace SignedProgram {
/// Why the file is not the distributor's; empty when it is. In a build without a key none is.
QString Distrust(const QString &path);
/// Checks the signature once more, and throws RunTimeError when the program does not start.
void Start(const QString &path);
} // namespace SignedProgram
