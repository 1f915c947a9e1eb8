#pragma once

#include "ranking/windows/MissionTab.h"

#include <functional>

/// Where a mission's results lie, and what is kept of earlier ones.
class ArchiveTab : public MissionTab {
    Q_OBJECT
public:
    /// The function gives the title of the mission as the window shows it now.
    explicit ArchiveTab(std::function<QString()> title);

    /// The full path, as a run would use it.
    QString ResultsFolder() const;
    /// That is no change by the user.
    void ShowResultsFolder(const QString &folder);

    QCheckBox *const ArchiveCheck;
    QLineEdit *const ResultsDirText;

private:
    void ResultsDirButton_Click();

    std::function<QString()> m_title;
};
