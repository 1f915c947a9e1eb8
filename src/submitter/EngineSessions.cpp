#include "submitter/EngineSessions.h"

#include "core/SiteDefinition.h"
#include "download/CCookies.h"
#include "engines/CSubmitterLogInCfg.h"
#include "engines/EngineText.h"
#include "platform/CommonProcs.h"
#include "platform/TextCipher.h"
#include "reports/ReportContext.h"
#include "submitter/SubmissionReply.h"
#include "submitter/SubmissionRequests.h"
#include "submitter/SubmitResultFiles.h"
#include "submitter/SubmitterMission.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {

const QString HowToMend =
    u"Right click on one of the URLs for %1 on Tab 2 and enter the correct user/password. If you don't "
    "already have an account with %1, you will need to <A HREF='%2'>create one</A>. You'll then need to "
    "verify your new account via the confirmation e-mail sent to you after sign-up."_s;

CSubmitterLoginResult Failure(const QString &message, const QString &engine)
{
    const QString signUp = SiteDefinition(engine).Text(u"LogInAccountSignUpURL");
    return {.ErrorString = CommonProcs::FormatMessage(
                message, {{u"%1"_s, ReportHtml::Text(engine)}, {u"%2"_s, ReportHtml::Address(signUp)}})};
}

SearchJob MakeLogInJob(const QString &engine, const QString &folder)
{
    const auto job = std::make_shared<EngineClass>();
    job->SetEngineName(engine);
    job->SetKeyword(u"Log-in"_s);
    job->LocalFileName = CommonProcs::PathJoin(folder, job->PackName() + "_LogIn.htm"_L1);
    job->HonorCookie = job->ParseForCookie = true;
    job->SubmitterLoginCfg = std::make_shared<CSubmitterLogInCfg>();
    job->SubmitterLoginCfg->Initialize(job->PackName());
    job->SearchURL = job->SubmitterLoginCfg->LogInPage;
    return job;
}
} // namespace

SearchJobs EngineSessions::MakeLogInJobs(const QStringList &engines, const SubmitterMission &mission)
{
    m_LoginResults.clear();
    SearchJobs jobs;
    for (const QString &engine : engines) {
        if (!SiteDefinition(engine).Boolean(u"RequiresLogin"))
            continue;
        if (!mission.LogIns.Find(engine)) {
            m_LoginResults[engine] =
                Failure(u"You have not entered a user name and password for %1. "_s + HowToMend, engine);
            continue;
        }
        if (TextCipher::IsEnciphered(mission.LogIns.Find(engine)->Password)) {
            m_LoginResults[engine] = Failure(u"%1: "_s + TextCipher::UnreadablePasswordText(), engine);
            continue;
        }
        m_LoginResults[engine] = {};
        const SearchJob job = MakeLogInJob(engine, SubmitResultFiles(mission).Folder());
        jobs.Add(job, job->IDString());
    }
    return jobs;
}

void EngineSessions::PrepareRequest(EngineClass &job, const SubmitterMission &mission)
{
    CSubmitterLogInCfg &logIn = *job.SubmitterLoginCfg;
    if (logIn.Phase != 1)
        return;
    const CSubmitterLogInInfo &account = *mission.LogIns.Find(job.EngineName());
    const QString request =
        CommonProcs::FormatMessage(job.SearchURL,
                                   {{u"{@UserName}"_s, SubmissionRequests::Encoded(account.UserName, job)},
                                    {u"{@Password}"_s, SubmissionRequests::Encoded(account.Password, job)}});
    // The rules apply once: a retry finds the request finished.
    job.SearchURL = MissionModule::ApplyStripStringRules(std::exchange(logIn.PatternReplace, {}), request);
}

void EngineSessions::Judge(const EngineClass &job, bool downloaded)
{
    const CSubmitterLogInCfg &logIn = *job.SubmitterLoginCfg;
    const QString engine = job.EngineName();
    const SubmissionReply reply(job);
    CSubmitterLoginResult &result = m_LoginResults[engine];
    if (logIn.Phase == 0)
        result = Failure(u"Unable to access %1's log-in page. Please try again."_s, engine);
    else if (!downloaded)
        result = Failure(u"Unable to submit %1's log-in form. Please try again."_s, engine);
    else if (!reply.ShowsSuccess(logIn.Success, logIn.NonSuccess))
        result = Failure(
            u"The attempt to log-in to %1 with your user name and password failed.  "_s + HowToMend, engine);
    else
        result = {.Succeeded = true,
                  .CookieString = job.Cookies->GetTotalCookieList(),
                  .UserAgent = job.sUserAgentID};
    if (!result.Succeeded && !reply.Refusal().isEmpty())
        result.ErrorString.prepend(reply.Refusal() + u". "_s);
    if (result.Succeeded) // a page of the user's account does not belong among results that may be uploaded
        QFile::remove(job.LocalFileName);
}

bool EngineSessions::ApplyLogInResults(EngineClass &submission) const
{
    const auto result = m_LoginResults.constFind(submission.EngineName());
    if (result == m_LoginResults.cend())
        return true;
    if (!result->Succeeded)
        return false;
    submission.HonorCookie = true;
    submission.Cookies = std::make_shared<CCookies>();
    submission.Cookies->LoadCookieList(result->CookieString);
    submission.Cookies->BackupCurrentCookies(); // a retry is logged in, too
    submission.sUserAgentID = result->UserAgent;
    return true;
}
