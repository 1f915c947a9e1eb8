#include "analysis/ReportFigures.h"

#include "core/GlobalModule.h"

namespace ReportFigures {

double AsDecimal(float value)
{
    return QString::number(double(value), 'g', 7).toDouble();
}

QString OneDecimal(float value)
{
    return GlobalModule::FixPercent(AsDecimal(value), true, false, true);
}

QString Percentage(float ratio)
{
    return GlobalModule::FixPercent(AsDecimal(ratio) * (ratio > 1 ? 100 : 1));
}
} // namespace ReportFigures
