#pragma once

#include <QString>

/// The definition of the one search engine that a user may add.
namespace CustomEngine {
QString Path();
/// Writes a definition to start from.
void CreateCustomConfig(const QString &name, const QString &homePage);
} // namespace CustomEngine
