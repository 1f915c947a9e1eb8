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

    /// Shows the source of a page and returns the phrase that the user marks in it; empty when
    /// the user cancels or has been told that the file cannot be read.
    static QString SelectHTMLText(const QString &path, QWidget *owner);

    TextBox *const TextBuffer;
    QLabel *const lblInstructions;
    QPushButton *const cmdOK;
    QPushButton *const cmdCancel; ///< hidden at first
};
