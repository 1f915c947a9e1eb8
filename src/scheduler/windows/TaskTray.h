#pragma once

#include <QMenu>
#include <QSystemTrayIcon>

/// The scheduler's icon in the system tray, with its menu. Many desktops have no tray.
class TaskTray : public QSystemTrayIcon {
public:
    explicit TaskTray(QWidget *window);

    /// A clock; grey, and with a sign of pause, while the scheduler is suspended.
    static QIcon Picture(bool active);
    void ShowActive(bool active);

    QAction *mnuStart;
    QAction *mnuSuspend;
    QAction *mnuExit;
    QAction *mnuProp;
    QAction *mnuViewLog;
};
