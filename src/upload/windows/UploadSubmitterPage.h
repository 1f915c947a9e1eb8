#pragma once

#include "upload/windows/UploadPage.h"

/// Whether the submitter's reports are published, and what is taken out of them.
class UploadSubmitterPage : public UploadPage {
public:
    UploadSubmitterPage();

    QWidget *ControlFor(UploadField field) const override;
    /// Chooses the reports of that folder.
    void Preset(const QString &folder);

private:
    void chkPrepareSubmitFiles_Click();

    QCheckBox *chkPrepareSubmitFiles;
    QLineEdit *txtSubmitDirectory;
    QCheckBox *chkRemoveSubmitArchives;
    QCheckBox *chkRemoveActualSubmitResults;
};
