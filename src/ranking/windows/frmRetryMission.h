#pragma once

#include <QDialog>

class QLabel;
class QPushButton;
class QTimer;

/// Asks whether a mission that lost its connection shall run again; without an answer it does.
class frmRetryMission : public QDialog {
    Q_OBJECT
public:
    explicit frmRetryMission(QWidget *owner = nullptr);

    /// True for Yes, also when nobody answered in time.
    bool PromptRetry();

private:
    void tmrTimeout_Timer();

    QLabel *lblTimeRemaining;
    QPushButton *cmdYes;
    QPushButton *cmdNo;
    QTimer *tmrTimeout;
    int m_secondsLeft = 20;
};
