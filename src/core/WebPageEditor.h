#pragma once

#include <QString>

namespace WebPageEditor {
/// Where the user chooses another one, for messages.
QString SettingHint();
/// Starts the editor with the file, or tells the user that it would not start.
void Start(const QString &editor, const QString &file);
/// The same with the editor of the settings.
void Open(const QString &file);
} // namespace WebPageEditor
