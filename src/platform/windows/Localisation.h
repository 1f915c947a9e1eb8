#pragma once

#include <QString>
#include <QVariant>

class QWidget;

namespace Localisation {
/// Gives every control and menu item whose property "Tag" is a number the current
/// language's text of that number; its own text is the default.
void ApplyFormFonts(QWidget *window);
} // namespace Localisation

/// Gives a control its name and, when its caption has one, the caption's text number.
template <class Control> Control *Named(Control *control, const QString &name, int textNumber = 0)
{
    control->setObjectName(name);
    if (textNumber > 0)
        control->setProperty("Tag", textNumber);
    return control;
}
