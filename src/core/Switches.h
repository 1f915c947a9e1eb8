#pragma once

#include <QStringView>

/// A setting that says yes or no. What the file may hold, and what that means, stands here alone.
class Switch {
public:
    bool IsOn() const;
    void Set(bool on) const;

    QStringView Section;
    QStringView Key;
    QStringView Yes;
    QStringView No;
    bool Default; ///< until somebody decides
    bool (*Means)(const QString &stored, const Switch &item);
};

namespace Switches {
extern const Switch Toolbar;
extern const Switch UseSmallToolbar;
extern const Switch OutlookBar;
extern const Switch ShowAbout;
extern const Switch ShowStartPage;
extern const Switch AutoConnectInternet;
extern const Switch UpdateCheck;
extern const Switch Bulletins;
extern const Switch DownloadBetas;
extern const Switch UseExternalBrowser;
extern const Switch ViewResults;
extern const Switch OpenMissionForm;
extern const Switch GoogleAPIPrompt;
extern const Switch AlwaysUseGoogleAPI;
extern const Switch SlowSearch;
extern const Switch UseLastFolder;
} // namespace Switches

/// Seconds between two requests to one engine, for new missions.
namespace SearchDelays {
inline constexpr int UsualMin = 2;
inline constexpr int UsualMax = 6;
int Min();
int Max();
} // namespace SearchDelays
