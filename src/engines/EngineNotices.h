#pragma once

#include <QString>

namespace modRankora {
/// Whether the definitions switch the engine off for this version of the program, or it lacks the
/// user's key. The reason is appended to the message.
bool IsEngineDisabled(const QString &packName, QString *message = nullptr);
/// Whether the engine has a bulletin; it is appended to the text.
bool AppendEngineBulletin(const QString &packName, bool suppress, QString *text = nullptr);

/// Says what an engine's definition lacks: in a box, or in the run log when nobody is there.
void TellAboutEngine(const QString &text, const QString &title);
} // namespace modRankora
