#pragma once

#include "upload/windows/UploadPage.h"

class FtpLog;
class QLabel;
class QPushButton;
class TextBox;

/// The log of the last run.
class UploadResultsPage : public UploadPage {
public:
    UploadResultsPage();

    void Load(const UploadMission &mission) override;
    void Save(UploadMission &mission) const override;

    /// Empties the log for a run, which writes to what is returned.
    FtpLog &BeginLog();
    void EndLog();

    QPushButton *const cmdAddSubmitter;

private:
    QLabel *lblFTPResults;
    TextBox *txtFTPResults;
    FtpLog *m_log;
};
