#pragma once

#include "toolhosts/windows/ToolControls.h"

namespace GlobalModule {
// Whether the tool's plugin lies in the program folder, loads, and is of this build.
bool IsTagsmithAvailable();
bool IsCloakwellAvailable();
bool IsTethermarkAvailable();
} // namespace GlobalModule

/// The application objects of the separately installed tools.
namespace HostedTools {
/// Before any tool is asked for. It must live as long as the program.
void SetCallBack(ICtlEvents &mainWindow);

// Each throws RunTimeError when its tool is not available.
TagsmithApp &Tagsmith();
CloakwellApp &Cloakwell();
TethermarkApp &Tethermark();

/// The editor and the page extensions have changed.
void ApplySettings();

inline constexpr int HelpContents = 0;
inline constexpr QStringView TagsmithHelp = u"tagwarden3.hlp";
void ShowHelp(QStringView helpFile, int topic);
} // namespace HostedTools
