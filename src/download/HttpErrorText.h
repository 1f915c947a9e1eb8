#pragma once

#include <QString>

/// The text of an HttpXObject's error.
QString HttpErrorText(int number, const QString &text);
