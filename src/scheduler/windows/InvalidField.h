#pragma once

#include <QString>

class QWidget;

/// Turns to the control's page, gives it the focus and tells what is wrong with it. Always False,
/// for the check to return.
bool ReportInvalidField(QWidget *control, const QString &text, const QString &title);
/// The same as a plain "Validation Error".
bool ReportInvalidField(QWidget *control, const QString &text);
