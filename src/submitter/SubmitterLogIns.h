#pragma once

#include "platform/CCollectionEx.h"

#include <functional>

/// The user's account with one engine.
struct CSubmitterLogInInfo {
    QString Engine{};
    QString UserName{};
    QString Password{};
};

/// The accounts of a mission.
class SubmitterLogIns {
public:
    /// Null without one.
    const CSubmitterLogInInfo *Find(const QString &engine) const;
    void Set(const CSubmitterLogInInfo &account);
    const QList<CSubmitterLogInInfo> &All() const { return m_accounts.Items(); }

    /// Lets the user edit the account's name and password. False when cancelled.
    using Dialog = std::function<bool(CSubmitterLogInInfo &account, const QString &signUpUrl)>;
    /// Asks until there is a user name. Unless `force`, the account last entered for the engine
    /// in any mission is offered. False when cancelled.
    bool PromptForEngineLogIn(const QString &engine, bool force, const Dialog &dialog);
    /// Asks only when the engine needs an account and there is none.
    bool EnsureEngineLogIn(const QString &engine, const Dialog &dialog);

private:
    CCollectionEx<CSubmitterLogInInfo> m_accounts; ///< by pack name
};
