#pragma once

#include "download/Download.h"

#include <QObject>

class SubmitterRunHost;

/// The run of one submitter mission, from Start to the report: tests that the pages exist, logs
/// in where an account is needed, and submits.
class SubmitterRun : public QObject {
    Q_OBJECT
public:
    explicit SubmitterRun(SubmitterRunHost &host, QObject *parent = nullptr);
    ~SubmitterRun() override;

    /// Does nothing while a run is under way; otherwise Finished follows, also after a refusal.
    void StartMission();
    /// The run ends soon after the call. Unattended, the rest of the list is given up too.
    void StopMission();
    void PauseMission();
    bool IsRunning() const { return m_running; }

    /// Its two lists are what the window shows of a run.
    Download &Download1() { return m_download; }

signals:
    /// The window is idle again and may close; the pages' dates are up to date.
    void Finished(bool success);

private:
    SubmitterRunHost &m_host;
    Download m_download;
    bool m_running = false;
};
