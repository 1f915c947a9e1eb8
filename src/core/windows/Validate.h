#pragma once

#include "core/Validate.h"

class QKeyEvent;
class QWidget;

namespace Validate {
/// Checks the addresses of a text box (one line or many), one a line, and puts them into
/// their clean form. At an invalid one it tells the user, selects that line and returns False.
bool ValidateEmailAddressField(QWidget *box, EmailField field);

/// The key filter of a control: "[NUM]" lets only digits be typed.
void SetValidationMethod(QWidget *control, const QString &method);
/// Whether the control's filter drops the key, with a beep.
bool VALIDATEKEYS(const QWidget *control, const QKeyEvent &key);
} // namespace Validate
