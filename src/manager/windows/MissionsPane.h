#pragma once

#include "manager/MissionSummaries.h"
#include "manager/windows/FolderPane.h"
#include "manager/windows/OfferedTool.h"

class QComboBox;

/// The missions of a folder.
class MissionsPane : public FolderPane {
    Q_OBJECT
public:
    explicit MissionsPane(const OfferedTools &tools);

    /// All missions for a kind that is not offered.
    void SetFilter(MissionType type);
    MissionType CurrentType() const;
    void EnableMissionControls(bool enable);
    /// Asks the scheduler again.
    void RefreshSchedules();
    void SaveMissionCache() { m_summaries.SaveMissionCache(); }

signals:
    /// While `done` is false the list is empty and waits for more.
    void Loading(int found, int loaded, bool done);

private:
    void BuildFilter();
    void BuildCommands();
    const ListKind &Filter() const;
    void cboFilter_Click();

    QStringList Patterns() const override;
    void Populate() override;
    Rows RowsIn(ListOrder order) const override;
    bool UpdateCommands() override;
    void OpenCurrentRow() override;

    MissionType SelectedMissionType() const;
    void OpenMission(bool run, bool viewResults);

    const OfferedTools m_tools;
    MissionSummaries m_summaries;
    QTimer tmrCacheTimer;
    QComboBox *cboFilter;
    QList<QAction *> m_fileItems; ///< offered for every mission
    QAction *mnuMissionPopupNew = nullptr;
    QAction *mnuMissionPopupOpen = nullptr;
    QAction *mnuMissionPopupViewReports = nullptr;
    QAction *mnuMissionPopupSchedule = nullptr;
    QAction *mnuMissionPopupEditSchedule = nullptr;
};
