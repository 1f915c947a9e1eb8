#pragma once

#include "submitter/GuidedEngines.h"

#include <QDialog>

class QLineEdit;

/// Takes one guided engine of the user's own, and saves it.
class frmSubmissionAssistant : public QDialog {
    Q_OBJECT
public:
    /// Edits the engine of that name, without one a new engine. Answers the name under which it
    /// was saved; nothing when it was not.
    static QString EditEngine(const QString &name, QWidget *owner);

private:
    frmSubmissionAssistant(const CustomGuidedEngine &engine, QWidget *owner);
    CustomGuidedEngine Entered() const;
    void cmdOK_Click();

    QLineEdit *txtEngineName;
    QLineEdit *txtSubmissionURL;
    QLineEdit *txtHelpURL;
    QLineEdit *txtTitleLimit;
    QLineEdit *txtDescLimit;
};
