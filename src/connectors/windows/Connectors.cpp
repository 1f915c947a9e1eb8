#include "connectors/windows/Connectors.h"

#include "connectors/windows/CWordTrackerMgr.h"
#include "connectors/windows/frmLRCImport.h"
#include "core/CCompanyInfo.h"
#include "core/windows/MainFormHost.h"
#include "platform/AppInfo.h"
#include "platform/Questions.h"

using namespace Qt::StringLiterals;

namespace {
/// Empty when nobody has said where it is.
QString LoglumenPage()
{
    const LoglumenLogon logon = LoglumenLogon::Load();
    if (logon.OptLglmService == LoglumenLogon::None)
        return CCompanyInfo::Page(u"/loglumen/"_s);
    if (logon.OptLglmService == LoglumenLogon::Local)
        return logon.IsComplete() ? u"http://%1:%2"_s.arg(logon.ServerName, logon.Port) : QString();
    const QString logInPage = CCompanyInfo::Page(u"/loglumen/login/"_s);
    const QString host = LoglumenAccess::Load().OnDemandHost;
    return logInPage.isEmpty() && !host.isEmpty() ? u"http://%1/"_s.arg(host) : logInPage;
}
} // namespace

void Connectors::SignUp()
{
    using namespace KeywordServices;
    SetConnector(Service::Research, [](QWidget *window) { return CWordTrackerMgr(window).LookupKeywords(); });
    SetConnector(Service::LogAnalysis,
                 [](QWidget *window) { return Reply{.Keywords = frmLRCImport::GetKeywords(window)}; });
}

void Connectors::LaunchLoglumen()
{
    if (const QString page = LoglumenPage(); !page.isEmpty())
        MainFormHost::Current().OpenURL(page, true);
    else
        Questions::Tell(
            u"First choose your Loglumen account and its server in the Application Settings, tab 6."_s,
            AppInfo::ProductName());
}
