#include "submitter/SiteCategories.h"

#include "core/Containers.h"
#include "core/SiteDefinition.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Questions.h"
#include "submitter/SubmitterTexts.h"
#include "submitter/modSubmitter.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {

/// Empty when the engine has nothing like it.
QString ClosestEntry(const QString &engine, const QString &general)
{
    CMapString map;
    map.SetMapString(SiteDefinition(engine).Text(u"CategoryMap"));
    const QString value = map.LookupString(general, true);
    for (const QString &entry : SiteCategories::Entries(engine)) {
        if (modSubmitter::SplitAtAliasMarker(entry, false) == value)
            return entry;
    }
    return map.LookupString(general);
}

void TellMapping(const QString &general, qsizetype mapped, const QStringList &failed)
{
    const std::initializer_list<CommonProcs::Replacement> values = {
        {u"%1"_s, AppInfo::ProductName()},
        {u"%2"_s, general},
        {u"%3"_s, QString::number(mapped)},
        {u"%4"_s, QString::number(failed.size())},
        {u"%5"_s, SubmitterTexts::Listed(failed)}};
    if (failed.isEmpty()) {
        Questions::Tell(GetLocalizedText(12003,
                                         u"%1 successfully mapped the category '%2' to each site. You may "
                                         "still highlight each site to review or change the category "
                                         "selected."_s,
                                         values),
                        GetLocalizedText(12004, u"Category Successfully Mapped"_s));
    } else {
        Questions::Tell(
            GetLocalizedText(12005,
                             u"%1 successfully mapped the category '%2' to %3 site(s). The categories "
                             "from %4 site(s) could not be selected automatically.\r\n\r\nPlease select "
                             "the appropriate category for: %5."_s,
                             values),
            GetLocalizedText(12006, u"Mapping Errors"_s));
    }
}
} // namespace

namespace SiteCategories {

QStringList Entries(const QString &engine)
{
    QStringList entries = CommonProcs::Tokens(SiteDefinition(engine).Text(u"CategoryList"), u","_s);
    entries.removeAll(QString());
    return entries;
}

QStringList EnginesNeedingCategories(const SubmitterPages &rows)
{
    QStringList engines = SelectedEngines(rows);
    engines.removeIf([](const QString &engine) { return Entries(engine).isEmpty(); });
    return engines;
}

bool AutoSelect(const QString &general, const QStringList &engines, CMapString &choices)
{
    QStringList failed;
    for (const QString &engine : engines) {
        if (const QString entry = ClosestEntry(engine, general); entry.isEmpty())
            failed += engine;
        else
            choices.SetMapTo(engine, entry);
    }
    TellMapping(general, engines.size() - failed.size(), failed);
    return failed.size() < engines.size();
}

QString MissingChoices(const SubmitterPages &rows, const CMapString &choices)
{
    QStringList engines = EnginesNeedingCategories(rows);
    engines.removeIf([&](const QString &engine) { return choices.LookupIndex(engine) != -1; });
    if (engines.isEmpty())
        return {};
    return GetLocalizedText(
        11912,
        u"You have not selected categories for the following engines: %1\r\n\r\nTo have %2 choose the "
        "categories for you, select <Select best category> in the Engines requiring categories list, and "
        "then click the Auto Select Remaining Categories button. After that, you can select other sites "
        "to review and/or change the categories selected by %2."_s,
        {{u"%1"_s, SubmitterTexts::Listed(engines)}, {u"%2"_s, AppInfo::ProductName()}});
}
} // namespace SiteCategories
