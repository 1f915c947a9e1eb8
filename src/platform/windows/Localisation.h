#pragma once

class QWidget;

namespace Localisation {
/// Gives every control and menu item whose property "Tag" is a number the current
/// language's text of that number; its own text is the default.
void ApplyFormFonts(QWidget *window);
} // namespace Localisation
