#pragma once

#include <QString>

/// Measured figures as the critic's report compares and shows them.
namespace ReportFigures {
/// The seven digits that the figure has: 0.3 as measured is no greater than 0.3 in a rule.
double AsDecimal(float value);
/// Halves round up.
QString OneDecimal(float value);
/// Also of a ratio above 1.
QString Percentage(float ratio);
} // namespace ReportFigures
