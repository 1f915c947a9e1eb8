#pragma once

#include <QString>

namespace CommonProcs {
/// Whether both paths lead to one file or folder that exists, by whatever links and spellings.
bool IsSameFile(const QString &first, const QString &second);
} // namespace CommonProcs
