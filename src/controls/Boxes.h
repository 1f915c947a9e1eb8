#pragma once

#include <QList>
#include <QString>

class QAbstractButton;
class QLineEdit;
class QWidget;

// What forms do with their text boxes and check boxes.

/// The box's limit is for typing: a longer text stays whole.
void SetWholeText(QLineEdit *box, const QString &text);
/// As wide as a number of so many digits needs, which stands at its right.
QLineEdit *FitToDigits(QLineEdit *box, int digits = 3);
/// Lets the user choose a folder for the box. False when none was chosen.
bool BrowseInto(QLineEdit *box, const QString &startFolder, const QString &title);
/// The controls can be used only while the box is ticked.
void EnableWith(QAbstractButton *box, const QList<QWidget *> &controls);
