#pragma once

#include <QDialog>

class KeywordLists;
class MultiList;
class QPushButton;

/// The saved keyword lists, to choose one or to delete some.
class frmKeywordListMgr : public QDialog {
    Q_OBJECT
public:
    /// The name of the chosen list, empty when the user cancels.
    static QString ShowKWManager(KeywordLists &lists, QWidget *owner);

private:
    frmKeywordListMgr(KeywordLists &lists, QWidget *owner);

    void DisplayKeywordLists();
    void EnableButtons();
    void cmdSelect_Click();
    void cmdDelete_Click();

    KeywordLists &m_lists;
    QString m_name;
    MultiList *mlstKeywordLists;
    QPushButton *cmdSelect;
    QPushButton *cmdDelete;
};
