#pragma once

#include "updates/VersionFile.h"

/// What an update check asks of the main window.
class UpdateHost {
public:
    virtual ~UpdateHost() = default;

    /// While a check runs the user begins nothing else.
    virtual void DisableAllFunctions(bool disabled) = 0;
    /// GlobalModule::ProgramDownloadRunning has changed: the Stop button follows.
    virtual void UpdateToolbarFromMenus() = 0;
    virtual bool OpenURL(const QString &address) = 0;
    /// False when a mission could not be saved and the user wants to keep it.
    virtual bool SaveAllOpenForms() = 0;
    virtual void TERMINATEPROGRAM(bool forceSave) = 0;

    enum class Tool { Tethermark, Tagsmith, Cloakwell };
    /// Nothing for a hosted tool that is not installed.
    virtual std::optional<VersionNumber> ToolVersion(Tool tool) const = 0;

    bool StoppedFromEXEUpload = false; ///< Stop was pressed during a check
};
