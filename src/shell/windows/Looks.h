#pragma once

#include <QString>

class QFont;
class QIcon;
class QLabel;
class QWidget;

// What the main window and its dialogs have in common.

QFont Scaled(QFont font, double factor);
/// Bold, and larger than other texts by the factor.
QLabel *Heading(const QString &text, double factor);
QLabel *PictureLabel(const QIcon &picture, int side);
/// Gives the widget the dark ground of the sidebar, and its labels the colours for it.
void PutOnGround(QWidget *widget);
/// A caption in which "&" stands for itself.
QString Literally(QString text);
