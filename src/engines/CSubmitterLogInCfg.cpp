#include "engines/CSubmitterLogInCfg.h"

#include "core/GlobalModule.h"

using namespace Qt::StringLiterals;

void CSubmitterLogInCfg::Initialize(const QString &packName)
{
    const auto item = [&](const QString &name) {
        return GlobalModule::SubmitterEngineStore.GetText(packName + "LogIn"_L1 + name);
    };
    LogInPage = item(u"Page"_s);
    ParsePattern = item(u"ParsePattern"_s);
    ParsePatternMap = item(u"ParsePatternMap"_s);
    Pattern = item(u"Pattern"_s);
    PatternReplace = item(u"PatternReplace"_s);
    Success = item(u"Success"_s);
    NonSuccess = item(u"NonSuccess"_s);
    RequestMethod = item(u"RequestMethod"_s);
    AccountSignUpURL = item(u"AccountSignUpURL"_s);
}
