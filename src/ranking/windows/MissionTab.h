#pragma once

#include "missions/MissionDataType.h"
#include "missions/windows/MissionPage.h"

/// A page of the ranking mission window.
class MissionTab : public MissionPage<MissionDataType> {
protected:
    /// Takes only digits, and only so many.
    QLineEdit *AddDigitsBox(const QString &name, Field<int> field, int digits);
    /// A text that is no date counts as none.
    QLineEdit *AddDateBox(const QString &name, Field<double> field);
};
