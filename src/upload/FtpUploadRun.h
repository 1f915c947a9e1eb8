#pragma once

#include "ftp/CFtpClient.h"
#include "upload/FtpSites.h"
#include "upload/UploadRun.h"

/// Sends the queued files and the prepared reports into one folder of an FTP server.
class FtpUploadRun : public UploadRun {
public:
    /// Without information messages it neither asks before nor sums up; failures are told all the same.
    FtpUploadRun(const UploadMission &mission, const FtpProxy &proxy, FtpLog &log, bool suppressInfoMsgs);

    void Stop() override;

private:
    Outcome Deliver() override;
    bool UserAgrees() const;
    Outcome PrepareAndSend();
    /// The queued files that exist; the outcome when the run shall end for one that does not.
    std::optional<Outcome> ListQueuedFiles(QStringList &files);
    Outcome FailWithoutFiles();
    Outcome Send(const QStringList &files, bool reportsAreComplete);
    void SumUp(bool reportsAreComplete);
    Outcome FailAfter(const RunTimeError &error);

    FtpProxy m_proxy;
    bool m_bSuppressInfoMsgs;
    CFtpClient m_oFtpClient;
    int m_uploaded = 0;
    int m_notUploaded = 0;
};
