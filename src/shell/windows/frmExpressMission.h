#pragma once

#include "missions/ExpressMission.h"

#include <QDialog>

class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QRadioButton;
class QStackedWidget;
class TextBox;
class TreeList;

/// The Quick Start wizard: a ranking mission in four steps, the rest from the template.
class frmExpressMission : public QDialog {
    Q_OBJECT
public:
    /// What is to follow the wizard.
    struct Outcome {
        bool WantsMissionWindow = false; ///< a new, empty one
        QString MissionToRun{};
    };
    /// Shows the wizard, unless the user has chosen the mission window for good.
    static Outcome Run(QWidget *owner);

private:
    enum Page { Selection, Domain, Keywords, Engines, Finish };

    explicit frmExpressMission(QWidget *owner);
    QWidget *BuildBanner();
    QWidget *BuildSelectionPage();
    QWidget *BuildDomainPage();
    QWidget *BuildKeywordPage();
    QWidget *BuildEnginePage();
    QWidget *BuildFinishPage();

    Page CurrentPage() const;
    void ShowPage(Page page);
    bool LoadExpressTemplate();
    void LeaveSelection();
    bool TakeDomain();
    /// What the page lacks; empty when the user may go on.
    QString Complaint() const;
    QStringList SelectedEngines() const;
    void SelectAllEngines(bool selected);
    void FillInTheSummary();
    void SaveMission();

    void cmdNext_Click();
    void cmdMetaTag_Click();
    void ProposeTitle(const QString &domain);

    ExpressMission m_mission;
    Outcome m_outcome;
    QString m_previousDomain;

    QLabel *m_step = nullptr;
    QStackedWidget *Frame = nullptr;
    QRadioButton *optSelectAdvanced = nullptr;
    QCheckBox *chkAlwaysRemember = nullptr;
    QLineEdit *txtDomainName = nullptr;
    QLineEdit *txtTitle = nullptr;
    TextBox *txtKeyword = nullptr;
    TreeList *lstEngine = nullptr;
    QLineEdit *txtSummaryDomain = nullptr;
    QLineEdit *txtSummaryKeywords = nullptr;
    QLineEdit *txtSummarySearchEngines = nullptr;
    QLineEdit *txtSummaryTitle = nullptr;
    QCheckBox *chkRunMissionNow = nullptr;
    QPushButton *cmdBack = nullptr;
    QPushButton *cmdNext = nullptr;
};
