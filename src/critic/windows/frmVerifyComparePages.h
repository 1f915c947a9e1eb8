#pragma once

#include <QDialog>

class CCriticComparisonPages;
class MultiList;

/// Shows what speaks against each of the top pages, and lets the user choose those that count.
class frmVerifyComparePages : public QDialog {
    Q_OBJECT
public:
    /// Leaves the choice in the pages. False, and they are as they were, when the user cancels.
    static bool VerifyPages(CCriticComparisonPages &pages, const QString &keywords, QWidget *owner);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    frmVerifyComparePages(CCriticComparisonPages &pages, const QString &keywords, QWidget *owner);
    QLayout *BuildList();
    void ListPages();
    void cmdOK_Click();

    CCriticComparisonPages &m_pages;
    MultiList *MultiList1;
};
