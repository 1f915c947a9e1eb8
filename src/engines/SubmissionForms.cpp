#include "engines/PageForms.h"

#include "core/GlobalModule.h"
#include "core/SiteDefinition.h"
#include "engines/CSubmitterLogInCfg.h"
#include "engines/EngineClass.h"
#include "engines/EngineMacros.h"
#include "engines/EngineText.h"
#include "engines/FormReader.h"
#include "engines/PagePatterns.h"
#include "engines/RuleLines.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using FormReader::Field;

namespace {

/// Shorter markers would fit anywhere.
QString UsableMarker(const QString &marker)
{
    return marker.size() < 3 ? QString() : marker;
}

/// A template that the definition writes out itself; null when it does not.
QString MacroTemplate(const QString &marker, const QString &page, const EngineClass &engine,
                      const QString &label)
{
    return GlobalModule::FillPatternMacros(marker,
                                           {.Page = page,
                                            .EnginePackName = engine.PackName(),
                                            .SearchType = GlobalModule::SubmissionSearchType,
                                            .Label = label,
                                            .Failures = &GlobalModule::EngineErrorQueue});
}

/// The form with the page's own values, and the map's where the page has none.
QString FilledTemplate(const FormReader::Form &form, const EngineClass &engine, const QString &map,
                       bool schemeIsValue)
{
    QStringList pairs;
    for (const Field &field : form.Fields) {
        const QString type = field.What == Field::Input ? field.Type() : QString();
        if (type == "IMAGE"_L1 || type == "RESET"_L1 || (type == "RADIO"_L1 && !field.Holds("CHECKED"_L1))
            || (type == "CHECKBOX"_L1 && !field.Holds("YES"_L1)))
            continue;
        const QString value = field.What == Field::Input ? field.Value() : QString();
        const bool isEmpty = value.isEmpty()
            || (!schemeIsValue && type != "SUBMIT"_L1
                && TextFunctions::SameText(TextFunctions::Trim(value), u"HTTP://"));
        if (isEmpty && type != "RADIO"_L1 && type != "CHECKBOX"_L1)
            pairs.append(MissionModule::MapSubmitterPattern(field.Name(), engine.EngineName(), map));
        else
            pairs.append(FormReader::Encode(field.Name(), engine.CodePage) + u'='
                         + FormReader::Encode(value, engine.CodePage));
    }
    return FormReader::Template(MissionModule::BuildRelativeURL(engine, form.Action()), pairs);
}

} // namespace

namespace MissionModule {

QString ParseSubmitterPattern(const QString &page, EngineClass &engine, const QString &marker)
{
    const QString includeAddress =
        FindNextIncludeUrl(engine.IncludeFiles, engine.IncludeFileIndex, engine.PackName(),
                           GlobalModule::SubmissionSearchType, page);
    engine.DownloadingIncludeFiles = !includeAddress.isEmpty();
    if (engine.DownloadingIncludeFiles)
        return includeAddress;

    const QString written = MacroTemplate(marker, page, engine, u"ParseSubmitterPattern()"_s);
    if (!written.isNull())
        return written;
    const auto form = FormReader::Find(page, UsableMarker(marker), Qt::CaseSensitive);
    const QString map = SiteDefinition().Text(u"SubmitterPatternMap");
    return form ? FilledTemplate(*form, engine, map, false) : QString();
}

QString ParseSubmitterLoginPattern(const QString &page, EngineClass &engine, const QString &marker,
                                   QString &method)
{
    const QString written = MacroTemplate(marker, page, engine, u"ParseSubmitterLoginPattern()"_s);
    if (!written.isNull())
        return written;

    // Scripts and comments may hide forms, or hold false ones.
    const QString rules = u"<SCRIPT {@}</SCRIPT>\r\n<SCRIPT>{@}</SCRIPT>\r\n<!--{@}-->"_s;
    const auto form =
        FormReader::Find(ApplyStripBlockRules(rules, page), UsableMarker(marker), Qt::CaseSensitive);
    if (!form)
        return {};
    method = ParseAttribute(form->Tag, u"METHOD"_s);
    return FilledTemplate(*form, engine,
                          engine.SubmitterLoginCfg ? engine.SubmitterLoginCfg->ParsePatternMap : QString(),
                          true);
}

QString MapSubmitterPattern(const QString &fieldName, const QString &engineName, const QString &map)
{
    for (const QString &row : RuleLines::UpToEmpty(map)) {
        const QStringList items = CommonProcs::Tokens(row, u","_s);
        for (const QString &item : items) {
            if (item.isEmpty())
                break;
            if (TextFunctions::SameText(item, fieldName))
                return fieldName + u'=' + items.first();
        }
    }
    GlobalModule::SendConfigError(CommonProcs::MakeSafeName(engineName), u"SF_NF"_s, "Field: "_L1 + fieldName,
                                  GlobalModule::ErrorKind::Submission);
    return fieldName + u'=';
}

} // namespace MissionModule
