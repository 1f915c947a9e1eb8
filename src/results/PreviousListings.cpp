#include "results/PreviousListings.h"

#include "missions/MissionDataType.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using TextFunctions::Trim;

QString PlainAddress(const QString &url)
{
    QString address = Trim(url);
    // Also behind an engine's own redirection
    for (const auto scheme : {"http://"_L1, "https://"_L1}) {
        if (const qsizetype at = address.indexOf(scheme, 0, Qt::CaseInsensitive); at >= 0)
            address.remove(0, at + scheme.size());
    }
    if (address.endsWith(u'/'))
        address.chop(1);
    return address;
}

PreviousListings::PreviousListings(const CReportsResults &previousResults, const MissionDataType &mission)
{
    QMultiHash<QString, QString> newNames;
    const int count = int(qMin(mission.OldEngineName.size(), mission.PickedEngines.size()));
    for (int i = 0; i < count; ++i) {
        const QString oldName = Trim(mission.OldEngineName.at(i));
        const QString newName = Trim(mission.PickedEngines.at(i));
        if (!oldName.isEmpty() && oldName != newName)
            newNames.insert(oldName, newName);
    }
    for (const RankingResult &result : previousResults) {
        const QString engine = Trim(result->Engine);
        for (const QString &name : newNames.values(engine) + QStringList{engine}) {
            const std::pair search(name, Trim(result->Keyword));
            if (result->HasFailed())
                m_failed.insert(search);
            else
                m_listings[search].append(result);
        }
    }
}

QList<RankingResult> PreviousListings::Of(const QString &engine, const QString &keyword) const
{
    return m_listings.value({Trim(engine), Trim(keyword)});
}

bool PreviousListings::HasFailed(const QString &engine, const QString &keyword) const
{
    return m_failed.contains({Trim(engine), Trim(keyword)});
}
