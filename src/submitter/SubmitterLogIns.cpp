#include "submitter/SubmitterLogIns.h"

#include "core/GlobalModule.h"
#include "core/SiteDefinition.h"
#include "platform/CommonProcs.h"
#include "platform/TextCipher.h"

using namespace Qt::StringLiterals;
using CommonProcs::MakeSafeName;

const CSubmitterLogInInfo *SubmitterLogIns::Find(const QString &engine) const
{
    const QString key = MakeSafeName(engine);
    return m_accounts.Exists(key) ? &m_accounts.Item(key) : nullptr;
}

void SubmitterLogIns::Set(const CSubmitterLogInInfo &account)
{
    m_accounts.SetItem(MakeSafeName(account.Engine), account);
}

bool SubmitterLogIns::PromptForEngineLogIn(const QString &engine, bool force, const Dialog &dialog)
{
    KeyedDataFile &user = GlobalModule::UserStore;
    const QString nameKey = MakeSafeName(engine) + "LogInUserName"_L1;
    const QString passwordKey = MakeSafeName(engine) + "LogInPassword"_L1;

    CSubmitterLogInInfo account = m_accounts.ItemOrDefault(MakeSafeName(engine), {.Engine = engine});
    if (account.UserName.isEmpty() && !force) {
        account.UserName = user.GetText(nameKey);
        account.Password = TextCipher::DecryptPassword(user.GetText(passwordKey));
    }
    while (dialog(account, SiteDefinition(engine).Text(u"LogInAccountSignUpURL"))) {
        if (account.UserName.trimmed().isEmpty()) {
            Questions::Tell(u"You must enter a user name."_s, u"Missing User Name"_s,
                            Questions::Icon::Warning);
            continue;
        }
        Set(account);
        user.SetValue(nameKey, account.UserName);
        user.SetValue(passwordKey, TextCipher::EncryptPassword(account.Password));
        return true;
    }
    return false;
}

bool SubmitterLogIns::EnsureEngineLogIn(const QString &engine, const Dialog &dialog)
{
    return !SiteDefinition(engine).Boolean(u"RequiresLogin") || Find(engine)
        || PromptForEngineLogIn(engine, false, dialog);
}
