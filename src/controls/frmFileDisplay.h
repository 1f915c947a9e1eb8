#pragma once

#include <QDialog>

class QLabel;
class QPushButton;
class TextBox;

/// Shows a longer text to read, with a line about it. The caller fills it in.
class frmFileDisplay : public QDialog {
    Q_OBJECT
public:
    explicit frmFileDisplay(QWidget *parent);

    TextBox *const TextBuffer;
    QLabel *const lblInstructions;
    QPushButton *const cmdOK;
};
