#pragma once

#include "ranking/windows/MissionTab.h"

#include <functional>

class QButtonGroup;
class QGroupBox;
class QLayout;
class QListWidget;

/// The export of the mission's history to a text file, after each run or at once.
class ExportTab : public MissionTab {
    Q_OBJECT
public:
    /// The functions answer for the mission as the window shows it now; the last one asks about a stranger's.
    ExportTab(std::function<MissionDataType()> shownMission, std::function<QString()> historyFile,
              std::function<bool()> mayReachOut);

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

    QLineEdit *const txtExportFromDate;
    QLineEdit *const txtExportToDate;
    QLineEdit *const txtLastExport;
    QLineEdit *const txtExportFileName;

private:
    QLayout *BuildDateRange();
    QLayout *BuildColumns();
    QLayout *BuildFile();
    void UpdateDateControls();
    /// The first and the last day as typed; empty is no limit.
    std::pair<QString, QString> DateRange() const;
    bool ISVALIDEXPORTFILE();
    bool MayOverwrite() const;

    void chkExportData_Click();
    void optExport_Click(int period);
    void cmdExportFileName_Click();
    void cmdExportAsciiNow_Click();

    std::function<MissionDataType()> m_shownMission;
    std::function<QString()> m_historyFile;
    std::function<bool()> m_mayReachOut;

    QGroupBox *chkExportData;
    QButtonGroup *m_periods; ///< by Reports1::ExportPeriod
    QWidget *fraCustomDates;
    QListWidget *lstExportColumns;
    QCheckBox *chkExportUniqueFileName;
};
