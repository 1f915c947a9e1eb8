#pragma once

#include "submitter/windows/SubmitterTab.h"

class QMenu;
class QPushButton;
class QVBoxLayout;
class SubmissionList;

/// "A. Automated Submissions": which pages go to which engines.
class SubmitterPagesTab : public SubmitterTab {
    Q_OBJECT
public:
    SubmitterPagesTab();

    SubmissionList *const mlstAutomatedSubmissions;
    QLineEdit *const txtPageName;
    QCheckBox *const chkVerifyPageExists;

    /// Ticked, without a question.
    void Append(const SubmitterPages &rows);
    /// Ticks every row that was not submitted today.
    void SelectDueRows();

    void Load(const SubmitterMission &mission) override;
    void Save(SubmitterMission &mission) const override;
    void Enter(const SubmitterPages &rows) override;
    std::optional<SubmitterProblem> Check(const SubmitterPages &rows) override;

signals:
    /// The user added or removed rows.
    void RowsChanged();
    /// A command cannot do without the domain; the user is told next.
    void DomainNeeded();

private:
    using Command = void (SubmitterPagesTab::*)();
    QPushButton *Button(const QString &name, const QString &caption, Command command);
    QWidget *BuildHeader();
    void AddListWithButtons(QVBoxLayout *layout);
    void AddOptions(QVBoxLayout *layout);
    void BuildMenu();
    void UpdateButtons();
    void EndEditing();

    // The rows that there are

    void mlstAutomatedSubmissions_Click();
    void mlstAutomatedSubmissions_MouseDown(Qt::MouseButton button, Qt::KeyboardModifiers, int x, int y);
    void cmdRemove_Click();
    void cmdRemoveAll_Click();
    void cmdSelectAllPages_Click();
    void cmdDeselectAllPages_Click();
    void cmdSelMultiple_Click();
    void cmdEngines_Click();
    void mnuSubmitListEditDate_Click();
    void mnuSubmitLogin_Click();
    void mnuSubmitListRefresh_Click();
    SubmitterPage CurrentRow() const;

    // New rows: SubmitterPagesTabAdding.cpp

    void cmdAdd_Click();
    void cmdSelectName_Click();
    void cmdAddHomePage_Click();
    void cmdAddByDate_Click();
    void cmdImport_Click();
    /// 0 when the user cancels.
    double AskForModifyDate();
    void AddFiles(const QStringList &paths, bool silent);
    void ADDPAGELIST(const QStringList &items, bool silent);
    void ADDPAGE(const SubmitterPage &page);
    void ADDMULTIPAGES(const SubmitterPages &pages);
    /// Those for which one of the pages has a row.
    QStringList EnginesOf(const SubmitterPages &pages) const;
    /// Nothing when the user does not go on.
    std::optional<QStringList> ChooseEngines(const SubmitterPages &pages, const QString &prompt);
    void OfferRemoval(const SubmitterPage &page, const QStringList &engines);
    void AddRows(const SubmitterPages &pages, const QStringList &engines);
    SubmitterLogIns::Dialog LogInDialog();

    SubmitterLogIns m_logIns;
    bool m_noWarnMultiDomains = false;

    QPushButton *cmdAdd = nullptr;
    QPushButton *cmdRemove = nullptr;
    QList<QPushButton *> m_forAllRows;
    QCheckBox *chkSkipRanking;
    QLineEdit *txtRankPosition;
    QLineEdit *txtRankDays;
    QMenu *mnuSubmitList = nullptr;
    QAction *mnuSubmitLogin = nullptr;
};
