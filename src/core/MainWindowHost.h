#pragma once

#include <QString>

/// What the rooms without windows ask of the main window. A program without one uses
/// this base, which has a connection and shows nothing.
class MainWindowHost {
public:
    virtual ~MainWindowHost() = default;

    virtual void ShowStatus(const QString & /*text*/) { }
    virtual void ShowGauge(double /*value*/, double /*maximum*/) { }
    virtual void ClearStatus() { }
    virtual bool IsMinimized() const { return false; }
    virtual void SetCaption(const QString & /*text*/) { }
    /// Dials or finds the connection to the Internet.
    virtual bool InsureConnection(bool /*quiet*/) { return true; }
    virtual void GetUpdates(bool /*ask*/, bool /*showResult*/, bool /*quick*/) { }
    virtual void PlaceWindow(int /*left*/, int /*top*/, int /*width*/, int /*height*/, bool /*maximized*/) { }
    virtual void SavePlacement() { }
    virtual void CloseAllWindows(bool /*withoutAsking*/) { }
    virtual void HangUp() { }

    static MainWindowHost &Current();
    /// Null brings the base back.
    static void SetCurrent(MainWindowHost *host);
};
