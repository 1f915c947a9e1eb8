#include "reports/ReportTexts.h"

#include "platform/CommonModule.h"

#include <QLocale>

#include <cmath>

using namespace Qt::StringLiterals;

namespace ReportTexts {
namespace {
struct Unit {
    int OneNumber;
    QString One;
    int ManyNumber;
    QString Many;
};

QString UnitText(int count, const Unit &unit)
{
    if (count == 1)
        return CommonModule::GetLocalizedText(unit.OneNumber, unit.One) + u' ';
    const QString text =
        CommonModule::GetLocalizedText(unit.ManyNumber, unit.Many, {{u"%1"_s, QString::number(count)}});
    return text + u' ';
}
} // namespace

QString FormatElapsedTime(int seconds)
{
    const int hours = seconds / 3600;
    const int minutes = seconds / 60 % 60;
    QString text;
    if (hours > 0)
        text += UnitText(hours, {9885, u"1 Hour,"_s, 9886, u"%1 Hours,"_s});
    if (hours > 0 || minutes > 0)
        text += UnitText(minutes, {9888, u"1 Min,"_s, 9887, u"%1 Mins,"_s});
    return text + UnitText(seconds % 60, {9889, u"1 Sec,"_s, 9890, u"%1 Secs,"_s});
}

QString FormatDecimals(double value)
{
    // Halves round up here, unlike in number conversions.
    const qint64 hundredths = qint64(std::floor(std::abs(value) * 100 + 0.5 + 1e-9));
    QString text = value < 0 && hundredths > 0 ? u"-"_s : QString();
    if (hundredths >= 100)
        text += QString::number(hundredths / 100);
    QString decimals = u"%1"_s.arg(hundredths % 100, 2, 10, QChar(u'0'));
    while (decimals.endsWith(u'0'))
        decimals.chop(1);
    return decimals.isEmpty() ? text : text + QLocale().decimalPoint() + decimals;
}
} // namespace ReportTexts
