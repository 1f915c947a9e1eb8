#pragma once

#include "core/modRankora.h"

class QComboBox;
class QListWidget;

namespace modRankora {

/// Fills the control with the items of the text; returns their number.
int PopulateList(QComboBox *box, const QString &text, const QString &delimiter);
int PopulateList(QListWidget *list, const QString &text, const QString &delimiter);
/// Chooses the first entry that equals the text exactly; -1 and no change without one.
int SetListIndexByName(QComboBox *box, const QString &text);
int SetListIndexByName(QListWidget *list, const QString &text);
} // namespace modRankora
