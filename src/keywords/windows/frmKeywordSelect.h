#pragma once

#include "keywords/KeywordTexts.h"
#include "keywords/windows/KeywordBasket.h"

#include <QDialog>

class QCheckBox;
class QListWidget;
class QPushButton;

/// Lets the user choose which of the found keywords enter a keyword list.
class frmKeywordSelect : public QDialog {
    Q_OBJECT
public:
    /// The chosen keywords, one a line; empty when the user cancels.
    static QString ShowKeywordSelect(const QString &sKeywordList, KeywordBasket::Layout nMissionOption,
                                     QWidget *owner);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    frmKeywordSelect(const QString &keywords, KeywordBasket::Layout missionOption, QWidget *owner);

    void FillList(const KeywordTexts::Choices &choices);
    int SelectedCount() const;
    void ToggleCurrent();
    void UpdateToggleCaption();
    void cmdToggleSelection_Click();
    void chkIncludeQuotes_Click();
    void cmdOK_Click();

    KeywordBasket::Layout m_nMissionOption;
    QString m_sResult;
    QListWidget *lstKeywords;
    QCheckBox *chkIncludeQuotes;
    QPushButton *cmdToggleSelection;
};
