#include "engines/PagePatterns.h"

#include "core/GlobalModule.h"
#include "core/MissionTexts.h"
#include "engines/EngineMacros.h"
#include "engines/RuleLines.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;

namespace MissionModule {

bool MatchesAnyPattern(const QString &packName, const QString &patterns, const QString &page,
                       bool evaluateMacros)
{
    return !patterns.isEmpty()
        && MatchesAnyPatternInUpperCase(packName, patterns, UpperCaseText(page), evaluateMacros);
}

bool MatchesAnyPatternInUpperCase(const QString &packName, const QString &patterns, QStringView upperPage,
                                  bool evaluateMacros)
{
    for (QString line : RuleLines::All(UpperCaseText(patterns))) {
        line = ExpandCharCodes(line);
        if (evaluateMacros) {
            line = GlobalModule::ExpandEngineMacros(line, {.Page = upperPage, .EnginePackName = packName});
            if (UpperCaseText(TextFunctions::Trim(line)) == "<TRUE>"_L1)
                return true;
        }
        const bool wanted = !RuleLines::TakeAbsenceMarker(line);
        if ((!upperPage.isEmpty() && upperPage.contains(line)) == wanted)
            return true;
    }
    return false;
}

QString FindNextIncludeUrl(const QString &includeFiles, int &index, const QString &engineName, int searchType,
                           const QString &page)
{
    const GlobalModule::MacroContext context{.Page = page,
                                             .EnginePackName = CommonProcs::MakeSafeName(engineName),
                                             .SearchType = searchType,
                                             .Label = u"FindIncludeURL()"_s,
                                             .Failures = &GlobalModule::EngineErrorQueue};
    for (const QString &line : RuleLines::UpToEmpty(includeFiles).mid(index)) {
        bool allFound = false;
        const QString address = GlobalModule::ExpandEngineMacros(line, context, &allFound);
        if (allFound && !address.isEmpty()) {
            ++index;
            return address;
        }
    }
    index = 0;
    return {};
}

} // namespace MissionModule
