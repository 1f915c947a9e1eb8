#pragma once

#include <QDialog>

class EngineList;
class QCheckBox;
class QPushButton;

/// Chooses the submission sites for a page, or shows them. Made anew for each use.
class frmEngines : public QDialog {
    Q_OBJECT
public:
    explicit frmEngines(QWidget *owner);
    ~frmEngines() override;

    /// For options that the caller sets beforehand.
    EngineList *const EngineList1;

    /// True after "Finished": then `engines` is the new choice.
    bool ChooseEngines(QString &engines, const QString &prompt);
    void ShowEngines(const QString &prompt, const QString &engine);

private:
    void InitEngines(const QString &prompt);
    void chkSelectAllEngines_Click(bool checked);

    QCheckBox *chkSelectAllEngines;
    QPushButton *cmdCancel;
    QPushButton *cmdOK;
};
