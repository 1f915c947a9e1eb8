/*
 * Turns an address or a path into a URL and shows it in a browser. OpenReport first turns away
 * local files that are not .htm or .html, then leaves the rest to OpenURL; both tell the user
 * before they return false.
 */
#include "shell/windows/NetscapeDDEModule.h"

#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "settings/ApplicationSettings.h"

#include <QDesktopServices>
#include <QProcess>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {
/// Always with a scheme, so that no browser takes it for an option.
QUrl UrlOf(const QString &address)
{
    if (CommonProcs::IsAbsolutePath(address))
        return QUrl::fromLocalFile(CommonProcs::NormalizePath(address));
    return QUrl::fromUserInput(address);
}

/// Paths come from missions, and missions from strangers: the desktop would start a program that
/// one of them names.
bool StartsNothing(const QUrl &url)
{
    const QString name = url.fileName();
    return !url.isLocalFile() || name.endsWith(".htm"_L1, Qt::CaseInsensitive)
        || name.endsWith(".html"_L1, Qt::CaseInsensitive);
}
} // namespace

bool NetscapeDDEModule::OpenURL(const QString &address)
{
    const QUrl url = UrlOf(address);
    const QString browser = ApplicationSettings::Load().BrowserPath;
    // The order counts: an invalid URL starts nothing, the browser of the settings comes first,
    // and the desktop is asked only when none is set or it did not start. Even then a local file
    // such as "C:\tool.exe" is held back from the desktop.
    const bool shown = url.isValid()
        && ((!browser.isEmpty() && QProcess::startDetached(browser, {url.toString(QUrl::FullyEncoded)}))
            || (StartsNothing(url) && QDesktopServices::openUrl(url)));
    if (!shown)
        Questions::Tell(u"No browser could be started for\r\n%1\r\n\r\nYou can name one in the Application "
                        "Settings."_s.arg(address),
                        AppInfo::ProductName(), Questions::Icon::Warning);
    return shown;
}

bool NetscapeDDEModule::OpenReport(const QString &path)
{
    if (StartsNothing(UrlOf(path)))
        return OpenURL(path);
    Questions::Tell(u"%1\r\n\r\nThis is no web page (.htm, .html), so it was not opened."_s.arg(path),
                    AppInfo::ProductName(), Questions::Icon::Warning);
    return false;
}
