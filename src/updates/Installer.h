#pragma once

#include <QString>

class UpdateHost;

/// A downloaded program that installs a new version.
namespace Installer {
/// Saves the open missions, starts it and ends the program. It stays pending while a mission is
/// unsaved. False, after telling why, when it does not start.
bool Run(const QString &path, UpdateHost &host);

/// The one that an unattended run has fetched, and that waits for a user; empty without one.
QString Pending();
/// Reports tell of it too. The empty path ends the wait.
void SetPending(const QString &path);
/// Asks whether to run it. False when it goes on waiting.
bool OfferPending(UpdateHost &host);
} // namespace Installer
