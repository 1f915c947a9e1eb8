#pragma once

#include "upload/windows/UploadPage.h"

class QRadioButton;
class QVBoxLayout;

/// The folder in which files are gathered for the user's own FTP program, and that program.
class UploadProgramPage : public UploadPage {
public:
    UploadProgramPage();

    void Load(const UploadMission &mission) override;
    void Save(UploadMission &mission) const override;
    QWidget *ControlFor(UploadField field) const override;

    QCheckBox *const chkUseCustomFTP;

private:
    void AddFolderGroup(QVBoxLayout *layout);
    void AddProgramGroup(QVBoxLayout *layout);
    void ShowDeleteCaption();
    void cmdSelect3_Click();
    void cmdSelect4_Click();

    QLineEdit *txtUploadDirectory;
    QRadioButton *optCopyPages;
    QRadioButton *optMovePages;
    QCheckBox *chkDeleteAll;
    QLineEdit *txtUploadProgram;
};
