#pragma once

#include "upgrade/MigrationChoices.h"

#include <QDialog>

#include <optional>

class QLabel;
class QLineEdit;
class QListWidget;
class QVBoxLayout;

/// Asks which missions are to be copied or moved, and where to.
class frmMigrateDataFiles : public QDialog {
    Q_OBJECT
public:
    /// Nothing when the user cancels. The three folders to be filled exist afterwards.
    static std::optional<MigrationChoices> ShowMigrate(QWidget *owner, const QString &explanation,
                                                       const MigrationChoices &proposal);

private:
    frmMigrateDataFiles(QWidget *owner, const QString &explanation, const MigrationChoices &proposal);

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

    bool m_move = false;
    bool m_overwrite = false;

    QLineEdit *txtSourcepath;
    QLabel *lblMissions;
    QListWidget *lstMissions;
    QLineEdit *txtMissionDestinationFolder;
    QLineEdit *txtReporterResultsFolder;
    QLineEdit *txtSubmitterResultsFolder;
};
