#pragma once

#include <QDialog>

class EngineList;
struct PageFilter;
class QButtonGroup;
class QCheckBox;
class QLineEdit;
class QPushButton;

/// Asks which rows of the page list are to be ticked. Made anew for each use.
class frmSelMultiPages : public QDialog {
    Q_OBJECT
public:
    explicit frmSelMultiPages(QWidget *owner);

    /// Offers the engines, all chosen. True after OK: then `filter` is the new choice.
    bool SelectPages(const QStringList &engines, PageFilter &filter);

private:
    QWidget *BuildOptionsPane();
    QWidget *BuildEnginesPane();
    void UpdateControlStates();

    QButtonGroup *optWhichPages;
    QLineEdit *txtDate;
    QLineEdit *txtDays;
    QCheckBox *chkUnselectNoMatch;
    EngineList *EngineList1;
    QPushButton *cmdOK;
};
