#pragma once

#include <QString>

/// What the rooms without windows ask of the main window.
class MainWindowHost {
public:
    virtual ~MainWindowHost() = default;

    virtual void ShowStatus(const QString &text) = 0;
    virtual void ShowGauge(double value, double maximum) = 0;
    virtual void ClearStatus() = 0;
    virtual bool IsMinimized() const = 0;
    virtual void SetCaption(const QString &text) = 0;
    /// Finds the connection to the Internet.
    virtual bool InsureConnection(bool quiet) = 0;
    virtual void GetUpdates(bool ask, bool showResult, bool quick) = 0;
    /// In twips, as the settings keep it.
    virtual void PlaceWindow(int left, int top, int width, int height, bool maximized) = 0;
    virtual void SavePlacement() = 0;
    /// A line for the log of product updates.
    virtual void LogUpdateEvent(const QString &text) = 0;
    virtual void CloseAllWindows(bool withoutAsking) = 0;

    /// Set by a mission that is about to start: the notice of new knowledge offers to cancel it.
    bool m_bCriticUpdateAllowCancel = false;
    bool m_bCriticUpdateCancel = false; ///< the user did

    /// Null in a program without a main window.
    static MainWindowHost *Current();
    /// For work that cannot go on without one. Throws RunTimeError when there is none.
    static MainWindowHost &Required();
    static void SetCurrent(MainWindowHost *host);
};
