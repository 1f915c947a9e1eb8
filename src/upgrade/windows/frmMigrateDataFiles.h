#pragma once

#include "upgrade/MigrationChoices.h"

#include <QDialog>

#include <functional>

class QLabel;
class QLineEdit;
class QListWidget;
class QVBoxLayout;

/// Asks which missions are to be copied or moved, and where to.
class frmMigrateDataFiles : public QDialog {
    Q_OBJECT
public:
    using Migration = std::function<void(const MigrationChoices &)>;
    /// Migrates unless the user cancels, when the three folders to be filled exist. The dialog stays
    /// open meanwhile: nobody ends the program with missions half moved.
    static void ShowMigrate(QWidget *owner, const QString &explanation, const MigrationChoices &proposal,
                            const Migration &migrate);
    void reject() override;

private:
    frmMigrateDataFiles(QWidget *owner, const QString &explanation, const MigrationChoices &proposal,
                        const Migration &migrate);

    struct FolderRow {
        QString Caption;
        QString ButtonName;
        QString Prompt;
    };
    void AddFolderRow(QVBoxLayout *layout, QLineEdit *box, const FolderRow &row);
    void RefreshMissionList();
    void Finish(bool move);
    bool ValidateForm(const QString &sAction);
    /// False when the user cancels.
    bool AskToOverwrite(const QString &sAction);

    const Migration m_migrate;
    bool m_overwrite = false;

    QLineEdit *txtSourcepath;
    QLabel *lblMissions;
    QListWidget *lstMissions;
    QLineEdit *txtMissionDestinationFolder;
    QLineEdit *txtReporterResultsFolder;
    QLineEdit *txtSubmitterResultsFolder;
};
