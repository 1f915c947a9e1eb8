#pragma once

struct BackupSettings;

/// Backs up what the settings name, and always the program's own settings and keys. The user is
/// told the outcome. Events run meanwhile.
bool MakeBackup(const BackupSettings &settings);
