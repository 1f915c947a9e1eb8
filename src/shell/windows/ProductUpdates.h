#pragma once

#include "updates/UpdateHost.h"

#include <QPointer>
#include <QTimer>

class QMainWindow;
class Toolbar;

/// The main window's side of update checks: one at a time, and none under the feet of a run.
class ProductUpdates : public QObject, public UpdateHost {
public:
    ProductUpdates(QMainWindow &frame, Toolbar &toolbar);

    void GetUpdates(bool bConnect, bool bVerbose, bool bGetBulletin);

private:
    void DisableAllFunctions(bool disabled) override;
    void UpdateToolbarFromMenus() override;
    bool OpenURL(const QString &address) override;
    bool SaveAllOpenForms() override;
    void TERMINATEPROGRAM(bool forceSave) override;
    std::optional<VersionNumber> ToolVersion(Tool tool) const override;

    void Postpone(bool bConnect, bool bVerbose, bool bGetBulletin);

    QMainWindow &m_frame;
    Toolbar &m_toolbar;
    QPointer<QWidget> m_focus;
    QTimer m_waiting;
    bool m_running = false;
};
