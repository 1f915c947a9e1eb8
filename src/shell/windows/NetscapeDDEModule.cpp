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
} // namespace

bool NetscapeDDEModule::OpenURL(const QString &address)
{
    const QUrl url = UrlOf(address);
    const QString browser = ApplicationSettings::Load().BrowserPath;
    const bool shown = url.isValid()
        && ((!browser.isEmpty() && QProcess::startDetached(browser, {url.toString(QUrl::FullyEncoded)}))
            || QDesktopServices::openUrl(url));
    if (!shown)
        Questions::Tell(u"No browser could be started for\r\n%1\r\n\r\nYou can name one in the Application "
                        "Settings."_s.arg(address),
                        AppInfo::ProductName(), Questions::Icon::Warning);
    return shown;
}
