#pragma once

#include <QDialog>

class EngineList;
class QPushButton;

/// Gives several missions the same engines in one step.
class frmSelectEngines : public QDialog {
    Q_OBJECT
public:
    explicit frmSelectEngines(QWidget *owner);

private:
    void cmdOK_Click();
    /// False when the user turns back.
    bool DisplayHelpMessage() const;
    QStringList SelectMissions();
    void UpdateMissionFiles(const QStringList &missions, const QStringList &engines) const;

    EngineList *EngineList1;
    QPushButton *cmdOK;
    QPushButton *cmdCancel;
};
