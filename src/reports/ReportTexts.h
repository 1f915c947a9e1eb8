#pragma once

#include <QString>

/// Small texts that reports and the windows around them write alike.
namespace ReportTexts {
/// "1 Hour, 2 Mins, 5 Secs, ", with the comma and blank at the end.
QString FormatElapsedTime(int seconds);
/// At most two decimals, none that are zero, and no zero before the point: ".25".
QString FormatDecimals(double value);
} // namespace ReportTexts
