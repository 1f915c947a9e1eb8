#pragma once

#include "submitter/windows/SubmitterTab.h"

class QLineEdit;
class QVBoxLayout;

/// "3. Contact": what only some engines ask about the site and its owner.
class SubmitterContactTab : public SubmitterTab {
    Q_OBJECT
public:
    SubmitterContactTab();

    void Enter(const SubmitterPages &rows) override;
    std::optional<SubmitterProblem> Check(const SubmitterPages &rows) override;

private:
    QWidget *AddContact(QVBoxLayout *layout);
    QWidget *AddWebsite(QVBoxLayout *layout);
    void cmdLoadContactInfo_Click();

    QLabel *lblExtendedDataInfo;
    QWidget *fraContactInfo = nullptr;
    QWidget *fraWebsiteInfo = nullptr;
    QCheckBox *chkAdultContent;
    QLineEdit *txtUserName = nullptr; ///< like its hint, only where a site asks for one
    QLabel *lblUserNameHint = nullptr;
};
