#pragma once

#include <QWidget>

class Download;
class DownloadLists;
class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;

/// The Results tab of a mission that runs through a Download: when it ran, how its requests
/// stand or stood at the end, and how failed ones are tried again.
class LastRunPanel : public QWidget {
public:
    struct Captions {
        QString Progress;
        QString Failed;
    };
    struct Setup {
        QPushButton *ResultsButton;
        QString RetryCaption; ///< the words before the first of the two boxes
        QLineEdit *RetryText;
        QLineEdit *WaitText;
        Captions Running;
        Captions Idle;
    };
    LastRunPanel(Download &download, const Setup &setup);

    /// Empty for a mission that never ran.
    void ShowLastRun(const QString &when);
    void ShowLines(const QStringList &progress, const QStringList &failed);
    QStringList ProgressLines() const;
    QStringList FailedLines() const;
    void SetRunning(bool running);
    /// The next run is to look for updates first.
    bool WantsUpdateCheck() const;

private:
    Download &m_download;
    Captions m_running;
    Captions m_idle;
    QLabel *LastRunLabel;
    QCheckBox *UpdateCheck;
    DownloadLists *Download1;
    QWidget *fraRetries;
};
