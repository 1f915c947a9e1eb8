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
    /// Fills an empty box; with `replace` also one whose folder the user has not chosen.
    void ProposeResultsFolder(const std::function<QString()> &propose, bool replace);

    QCheckBox *const ArchiveCheck;
    QLineEdit *const ResultsDirText;

private:
    void ResultsDirButton_Click();

    std::function<QString()> m_title;
    bool m_bResultsDirChanged = false;
};
