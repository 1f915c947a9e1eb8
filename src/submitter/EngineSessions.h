#pragma once

#include "engines/EngineClass.h"

#include <QHash>

struct SubmitterMission;

/// How the log-in to one engine went.
struct CSubmitterLoginResult {
    bool Succeeded = false;
    QString ErrorString{}; ///< HTML
    QString CookieString{};
    QString UserAgent{};
};

/// A run's log-ins to the engines that need an account.
class EngineSessions {
public:
    /// Begins anew: a job for each of the engines that needs an account, if the mission has one.
    SearchJobs MakeLogInJobs(const QStringList &engines, const SubmitterMission &mission);
    /// Puts the account into the log-in form's request.
    static void PrepareRequest(EngineClass &job, const SubmitterMission &mission);
    void Judge(const EngineClass &job, bool downloaded);

    /// Lets a submission go out as the user who logged in. False when that log-in failed.
    bool ApplyLogInResults(EngineClass &submission) const;
    QString ErrorString(const QString &engine) const { return m_LoginResults.value(engine).ErrorString; }

private:
    QHash<QString, CSubmitterLoginResult> m_LoginResults; ///< by engine
};
