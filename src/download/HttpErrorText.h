#pragma once

#include <QString>

/// The text of an HttpXObject's error.
QString HttpErrorText(int number, const QString &text);
/// What a status from 400 on says, which is a refusal whatever its page reads; `otherwise` for a lower one.
QString RefusalText(int status, const QString &otherwise = {});
