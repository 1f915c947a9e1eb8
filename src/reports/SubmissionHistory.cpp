#include "reports/SubmissionHistory.h"

#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "core/PageKey.h"
#include "core/SiteDefinition.h"
#include "engines/DomainTexts.h"
#include "engines/RuleLines.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

double StoredDate(const QString &record, const QString &field)
{
    return CommonProcs::TextToDate(GlobalModule::SharedDataStore.GetValue(record, field, u"0"_s));
}

/// The latest under any of the page's addresses; `suffix` follows them in the fields' names.
double RecordedDate(const QString &record, const QString &url, const QString &suffix = {})
{
    double latest = 0;
    if (!record.isEmpty()) {
        for (const QString &address : PageKey::Spellings(url))
            latest = std::max(latest, StoredDate(record, address + suffix));
    }
    return latest;
}

double FirstRecordedDate(const QStringList &records, const QString &url)
{
    for (const QString &record : records) {
        if (const double date = RecordedDate(record, url); date != 0)
            return date;
    }
    return 0;
}

/// The name by which the user submits to the engine in person; empty when it is no such engine.
QString GuidedName(const QString &packName)
{
    const QString list = SiteDefinition().Text(u"GuidedSubmissionList");
    for (const QString &item : list.split(u',', Qt::SkipEmptyParts)) {
        const QString name = item.section(u'=', 0, 0).trimmed();
        if (CommonProcs::MakeSafeName(name) == packName)
            return name;
    }
    return {};
}

double GuidedDate(const QString &engine, const QString &packName, const QString &url)
{
    const QString guided = GuidedName(packName);
    const QString lastDate = u"LastSubmitDate"_s;
    if (const double date = RecordedDate(guided.isEmpty() ? engine : guided, url, u'\\' + lastDate);
        date != 0)
        return date;
    const QString site = u"GuidedSubmissions"_s + MissionModule::GETROOTDOMAIN(url);
    const double date = guided.isEmpty() ? 0 : StoredDate(site, guided + lastDate);
    return date != 0 ? date : StoredDate(site, engine + lastDate);
}

bool IsKnown(const QStringList &names)
{
    const QString engines = GlobalModule::SubmitterEngineStore.GetText(GlobalModule::EngineListKey);
    return std::any_of(names.begin(), names.end(), [&](const QString &name) {
        return !name.isEmpty() && engines.contains(name, Qt::CaseInsensitive);
    });
}
} // namespace

QString SubmissionHistory::Submission::Text() const
{
    if (Date != 0)
        return Dates::Format(Date, u"Short Date"_s);
    return IsEngineKnown ? CommonModule::GetLocalizedText(9455, u"Not Submitted"_s)
                         : CommonModule::GetLocalizedText(9456, u"Unknown"_s);
}

SubmissionHistory::Submission SubmissionHistory::Last(const QString &engine, const QString &formerEngine,
                                                      const QString &url)
{
    const QString packName = CommonProcs::MakeSafeName(engine);
    const QString page = QString(url).remove(u'"').trimmed();
    const QStringList newNames = RuleLines::All(SiteDefinition(packName).Text(u"NewEngineName"));
    const QStringList sites = RuleLines::All(EngineDefinition(packName).Text(u"SubmitterName"));

    Submission last;
    last.Date = FirstRecordedDate(QStringList{engine, formerEngine} + newNames, page);
    const double siteDate = FirstRecordedDate(sites, page);
    if (std::floor(siteDate) > std::floor(last.Date))
        last.Date = siteDate;
    if (last.Date == 0)
        last.Date = GuidedDate(engine, packName, page);
    last.IsEngineKnown = IsKnown(QStringList{engine, formerEngine} + newNames + sites);
    return last;
}
