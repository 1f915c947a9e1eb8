#include "submitter/RecommendedPages.h"

#include "core/GlobalModule.h"
#include "core/PageKey.h"
#include "core/SiteDefinition.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "submitter/modSubmitter.h"

using namespace Qt::StringLiterals;

namespace {

QString SiteThatFeeds(const QString &engine)
{
    const QString packName = CommonProcs::MakeSafeName(engine);
    QString site = GlobalModule::GetEngineSubmitterName(packName);
    if (site == packName)
        site = engine;
    const QString renamed = SiteDefinition(site).Text(u"NewEngineName");
    return renamed.isEmpty() ? site : renamed;
}

std::optional<QString> RecommendedPath(const QString &field, const QString &domain)
{
    constexpr QStringView Mark = u"\\SubmitURL";
    if (!field.endsWith(Mark, Qt::CaseInsensitive))
        return std::nullopt;
    return PageKey::PathBelow(domain, field.chopped(Mark.size()));
}
} // namespace

SubmitterPages RecommendedPages(const QString &domain)
{
    const QStringList sites = modSubmitter::Engines();
    CDataStore found;
    found.SetFileName(AppInfo::InProgramFolder(u"URLFound.dat"_s));
    // Without the sites' definitions all advice would look out of date.
    if (sites.isEmpty() || !CommonProcs::FileExists(found.FileName()) || !found.Load(true))
        return {};

    SubmitterPages pages;
    bool dropped = false;
    for (found.FirstRecord(); !found.BadRecord(); found.NextRecord()) {
        const QString site = SiteThatFeeds(found.RecordName());
        const bool offered = sites.contains(site, Qt::CaseInsensitive);
        QStringList outdated;
        for (found.FirstField(); !found.BadField(); found.NextField()) {
            const auto path = RecommendedPath(found.FieldName(), domain);
            if (path && offered)
                pages += {.Page = *path, .Engine = site, .Selected = true};
            else if (path)
                outdated += found.FieldName();
        }
        for (const QString &field : outdated)
            dropped |= found.DeleteField(field);
    }
    if (dropped)
        found.Save();
    return pages;
}
