#pragma once

#include <QString>

/// Clean-up rules of engine definitions, one rule a line.
namespace MissionModule {

/// "start{@}end{@Replace}text": replaces every block, markers included.
QString ApplyStripBlockRules(const QString &rules, const QString &text);
/// "find{@Replace}text".
QString ApplyStripStringRules(const QString &rules, const QString &text);
/// The text between two markers; an empty marker is the text's own end.
QString GetTextBetween(const QString &text, const QString &startMarker, const QString &endMarker);
void EmptyIframes(QString &text);
/// What an attribute's text in a page means: every character reference decoded, "&amp;" too.
QString DecodeAttributeText(const QString &text);

/// The block from the first start marker through the end marker and the character behind
/// it; with `exclude` from behind the start marker through the end marker's first character.
QString ParseBlock(const QString &text, const QString &startMarker, const QString &endMarker, bool exclude);
} // namespace MissionModule
