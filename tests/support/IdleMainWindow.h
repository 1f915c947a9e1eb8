#pragma once

#include "core/MainWindowHost.h"

/// Stands in for the main window: it has a connection and shows nothing.
class IdleMainWindow : public MainWindowHost {
public:
    IdleMainWindow() { SetCurrent(this); }
    ~IdleMainWindow() override { SetCurrent(m_earlier); }
    Q_DISABLE_COPY_MOVE(IdleMainWindow)

    void ShowStatus(const QString &) override { }
    void ShowGauge(double, double) override { }
    void ClearStatus() override { }
    bool IsMinimized() const override { return false; }
    void SetCaption(const QString &) override { }
    bool InsureConnection(bool) override { return true; }
    void GetUpdates(bool, bool, bool) override { }
    void PlaceWindow(int, int, int, int, bool) override { }
    void SavePlacement() override { }
    void LogUpdateEvent(const QString &) override { }
    void CloseAllWindows(bool) override { }

private:
    MainWindowHost *const m_earlier = Current();
};
