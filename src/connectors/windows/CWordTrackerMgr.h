#pragma once

#include "connectors/WordTrackerService.h"
#include "controls/frmAbort.h"
#include "keywords/KeywordServices.h"
#include "platform/windows/ClosedWindow.h"

#include <QPointer>
#include <QWidget>

/// Leads the user to the keyword research service, through log-in and choice of a project.
/// One object serves one command.
class CWordTrackerMgr {
public:
    explicit CWordTrackerMgr(QWidget *owner)
        : m_cancelled([this, closed = ClosedWindow(owner)] { return m_wait.Cancelled() || closed(); })
        , m_owner(owner)
    {
    }

    /// Opens the service in the browser.
    void LaunchWordTracker();
    KeywordServices::Reply LookupKeywords();
    /// Asks for the account until the service accepts it, or needs none.
    void EditAccount();
    /// Tells when the service refuses the stored account.
    void CheckAccount();

private:
    /// False when the service is not set or the user gives up.
    bool LogIn();
    bool IsRefused();
    /// What the request brings. Meanwhile the user can cancel it.
    template <class Request> auto Waiting(Request request);
    KeywordServices::Reply Found(const QStringList &keywords, const QString &noKeywordsMsg) const;

    frmAbort m_wait;
    std::function<bool()> m_cancelled; ///< the user has cancelled the wait, or the owner was closed
    QPointer<QWidget> m_owner; ///< may close while the service is asked
    WordTrackerAccount m_account = WordTrackerAccount::Load();
    WordTrackerService m_service{m_cancelled};
};
