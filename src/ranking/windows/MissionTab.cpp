#include "ranking/windows/MissionTab.h"

#include "core/windows/Validate.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"

using namespace Qt::StringLiterals;

namespace {
QString ShortDate(double date)
{
    return date == 0 ? QString() : Dates::Format(date, u"Short Date"_s);
}
} // namespace

QLineEdit *MissionTab::AddDigitsBox(const QString &name, Field<int> field, int digits)
{
    QLineEdit *box = AddNumberBox(name, field);
    box->setMaxLength(digits);
    Validate::SetValidationMethod(box, u"[NUM]"_s);
    return box;
}

QLineEdit *MissionTab::AddDateBox(const QString &name, Field<double> field)
{
    // In some countries a short date has more than ten characters.
    const int length = qMax(10, int(ShortDate(Dates::FromDate({2000, 12, 28})).size()));
    QLineEdit *box =
        AddBox(name, field, ShortDate, [](const QString &text) { return CommonProcs::TextToDate(text); });
    box->setMaxLength(length);
    return FitToDigits(box, length);
}
