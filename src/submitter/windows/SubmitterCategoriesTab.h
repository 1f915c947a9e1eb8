#pragma once

#include "submitter/windows/SubmitterTab.h"

class QListWidget;
class QPushButton;

/// "Categories": the site's category with each engine that wants one.
class SubmitterCategoriesTab : public SubmitterTab {
    Q_OBJECT
public:
    SubmitterCategoriesTab();

    void Load(const SubmitterMission &mission) override;
    void Save(SubmitterMission &mission) const override;
    void Enter(const SubmitterPages &rows) override;
    std::optional<SubmitterProblem> Check(const SubmitterPages &rows) override;

private:
    void lstEngines_Click();
    void lstCategories_Click();
    void cmdCategorySelect_Click();

    CMapString m_CategoryChoices;
    QStringList m_engines; ///< as they stand below the entry for the general category
    QStringList m_entries; ///< of lstCategories, whole

    QListWidget *lstEngines;
    QListWidget *lstCategories;
    QPushButton *cmdCategorySelect;
};
