#pragma once

#include "core/Switches.h"

#include <QString>

/// The user's settings for the whole program, as the settings file keeps them.
struct ApplicationSettings {
    // Folders and programs
    QString ReporterPath;
    QString SubmitterPath;
    QString BrowserPath; ///< empty: the system's own
    bool UseLastFolder = false; ///< mission files open in the last folder, not in DefaultMissionPath
    QString DefaultMissionPath;

    // The main window and the start
    bool Toolbar = false;
    bool UseSmallToolbar = false;
    bool OutlookBar = false;
    bool ShowAbout = false;
    bool ShowStartPage = false;
    QString StartPage; ///< a file or address; empty: the guide that ships

    // Updates
    bool AutoConnectInternet = false;
    bool UpdateCheck = false;
    bool Bulletins = false;
    bool DownloadBetas = false;

    // Web pages
    QString SupportedFileExtensions;
    bool UseExternalBrowser = false;

    // Missions
    bool WizardSelection = true;
    bool ViewResults = false;
    bool OpenMissionForm = false;
    bool GoogleAPIPrompt = false;
    bool SlowSearch = false;
    QString MinSearchDelay; ///< seconds, as typed
    QString MaxSearchDelay;
    static inline const QString ShortestDelay = QString::number(SearchDelays::UsualMin);
    static inline const QString LongestDelay = QString::number(SearchDelays::UsualMax);

    static ApplicationSettings Load();
    /// Writes all of them, and sets the program's folders and lists that follow from them.
    void Store() const;
};

/// The list to store for what was typed: every item a file pattern, separated by ";".
QString ValidExtensions(const QString &newExtensions);
/// Whether the path names a program that can be started.
bool IsProgramFile(const QString &path);

/// Whether some tool saves changed missions without asking.
bool SavePromptingDisabled();
void RestoreSavePrompting();
