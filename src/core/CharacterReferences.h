#pragma once

#include <QString>

/// Character references in a page's texts, "&amp;" and the usual typographic ones included.
namespace CharacterReferences {
/// The reference with which the text begins, through its ";"; empty when none is near.
QStringView At(QStringView text);
/// Empty for an unknown one.
QString Character(QStringView reference);
/// A decoded character is never decoded again.
QString Decode(QStringView text);
} // namespace CharacterReferences
