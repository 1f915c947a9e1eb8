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
    /// Dial-up networking is there, but no entry of its phone book.
    virtual bool HasNothingToDial() const { return false; }
    virtual void GetUpdates(bool /*ask*/, bool /*showResult*/, bool /*quick*/) { }
    /// In twips, as the settings keep it.
    virtual void PlaceWindow(int /*left*/, int /*top*/, int /*width*/, int /*height*/, bool /*maximized*/) { }
    virtual void SavePlacement() { }
    /// A line for the log of product updates.
    virtual void LogUpdateEvent(const QString & /*text*/) { }
    virtual void CloseAllWindows(bool /*withoutAsking*/) { }
    virtual void HangUp() { }

    static MainWindowHost &Current();
    /// Null brings the base back.
    static void SetCurrent(MainWindowHost *host);
};
