#include "connectors/windows/CWordTrackerMgr.h"

#include "connectors/ServiceReply.h"
#include "connectors/windows/frmWordTrackerSettings.h"
#include "core/windows/MainFormHost.h"
#include "platform/AppInfo.h"
#include "platform/Questions.h"

using namespace Qt::StringLiterals;

namespace {
const auto LogInFailed = u"Log in failed. Please check your user name and password."_s;
}

template <class Request> auto CWordTrackerMgr::Waiting(Request request)
{
    decltype(request()) answer{};
    m_wait.RunForm(u"Waiting for Wordtracker."_s, AppInfo::ProductName(), [&] {
        answer = request();
        return true;
    });
    return answer;
}

void CWordTrackerMgr::LaunchWordTracker()
{
    if (LogIn())
        MainFormHost::Current().OpenURL(m_service.StartPage(m_account), false);
}

KeywordServices::Reply CWordTrackerMgr::LookupKeywords()
{
    if (!LogIn())
        return {.Cancelled = true};
    if (!m_account.UseFullVersion)
        return Found(Waiting([&] { return m_service.LookupBasketKeywords(); }),
                     u"No keywords were found in Wordtracker."_s);

    const QStringList projects = Waiting([&] { return m_service.LookupKeywordProjects(m_account); });
    if (m_cancelled())
        return {.Cancelled = true};
    if (!m_service.Failure().isEmpty())
        return {.NoKeywordsMsg = m_service.Failure()};
    if (!m_owner || !frmWordTrackerSettings::ShowProjectSelection(m_owner, m_account, projects))
        return {.Cancelled = true};
    return Found(Waiting([&] { return m_service.LookupProjectKeywords(m_account); }),
                 u"No keywords were found in project '%1' in the %2 database."_s.arg(
                     m_account.Project, m_account.DatabaseFormatName()));
}

void CWordTrackerMgr::EditAccount()
{
    while (m_owner && frmWordTrackerSettings::ShowCredentialSettings(m_owner, m_account) && IsRefused()
           && !m_cancelled())
        Questions::Tell(WithCause(LogInFailed, m_service.Failure()), AppInfo::ProductName(),
                        Questions::Icon::None);
}

void CWordTrackerMgr::CheckAccount()
{
    if (IsRefused() && !m_cancelled())
        Questions::Tell(WithCause(u"Wordtracker "_s + LogInFailed, m_service.Failure()),
                        AppInfo::ProductName(), Questions::Icon::None);
}

bool CWordTrackerMgr::LogIn()
{
    if (!m_service.IsSet()) {
        Questions::Tell(
            u"First enter the address of the keyword service in the Application Settings, tab 5."_s,
            AppInfo::ProductName());
        return false;
    }
    while (IsRefused()) {
        if (m_cancelled())
            return false;
        const bool again = m_owner
            && Questions::Ask({.Text = WithCause(LogInFailed, m_service.Failure()),
                               .Title = AppInfo::ProductName(),
                               .Buttons = {u"OK"_s, u"Cancel"_s}})
                == 1;
        if (!again || !m_owner || !frmWordTrackerSettings::ShowCredentialSettings(m_owner, m_account))
            return false;
    }
    return true;
}

bool CWordTrackerMgr::IsRefused()
{
    return m_service.IsSet() && m_account.UseFullVersion
        && !Waiting([&] { return m_service.ValidateCredentials(m_account); });
}

KeywordServices::Reply CWordTrackerMgr::Found(const QStringList &keywords, const QString &noKeywordsMsg) const
{
    if (m_cancelled())
        return {.Cancelled = true};
    if (keywords.isEmpty())
        return {.NoKeywordsMsg = WithCause(noKeywordsMsg, m_service.Failure())};
    return {.Keywords = keywords.join(u"\r\n"_s)};
}
