#pragma once

/// What the main window needs of the outside services beside their dialogs.
namespace Connectors {
/// From now on keyword lists can import from the services.
void SignUp();
/// Opens the log-analysis product in the browser, where the user's log-on settings say it is.
void LaunchLoglumen();
} // namespace Connectors
