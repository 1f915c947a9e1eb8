#include "engines/CEngineInfo.h"

#include "core/GlobalModule.h"
#include "core/SiteDefinition.h"
#include "engines/URLModule.h"
#include "platform/CommonProcs.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using TextFunctions::LeadingInt;
using TextFunctions::Val;

namespace {

const QString Unknown = u"<Unknown>"_s;

/// Reads a value at its first use.
template <class Value, class Reader> const Value &Once(std::optional<Value> &value, Reader read)
{
    if (!value)
        value = read();
    return *value;
}

} // namespace

void CEngineInfo::SetEngineName(const QString &name)
{
    m_name = name;
    m_packName = CommonProcs::MakeSafeName(name);
}

QString CEngineInfo::Item(const QString &name, const QString &defaultText) const
{
    return URLModule::GetEngineValue(m_packName, name, defaultText);
}

float CEngineInfo::ImportanceSortAdjuster()
{
    return Once(m_sortAdjuster, [&] { return float(Val(Item(u"ImportanceSortAdjuster"_s, u"0.0"_s))); });
}

int CEngineInfo::ImportanceTier()
{
    return Once(m_tier, [&]() -> int {
        const QString own = Item(u"ImportanceTier"_s, Unknown);
        if (own != Unknown)
            return TextFunctions::ToInt16(Val(own));
        int best = 999;
        for (const QString &value : FedEngineValues(u"ImportanceTier"_s))
            best = std::min(best, LeadingInt(value));
        return best == 999 ? 2 : best;
    });
}

int CEngineInfo::EngineType()
{
    return Once(m_type, [&] { return int(TextFunctions::ToInt32(Val(Item(u"Type"_s, u"1"_s)))); });
}

QString CEngineInfo::Region()
{
    return Once(m_region, [&] { return Item(u"Region"_s, u"Global"_s); });
}

QString CEngineInfo::SubmitLimit()
{
    return Once(m_submitLimit, [&] { return GlobalModule::GetEngineMaxPages(m_packName); });
}

QString CEngineInfo::Popularity()
{
    return Once(m_popularity, [&] {
        const QString own = Item(u"LinkPopularity"_s, Unknown);
        if (own != Unknown)
            return own;
        qint64 sum = 0;
        for (const QString &value : FedEngineValues(u"LinkPopularity"_s))
            sum += LeadingInt(value);
        return sum > 0 ? QString::number(sum) : Unknown;
    });
}

QString CEngineInfo::Comments()
{
    return Once(m_comments, [&] { return Item(u"Comments"_s, {}); });
}

QString CEngineInfo::AlexaRating()
{
    return Once(m_alexaRating, [&] {
        const QString own = Item(u"AlexaRating"_s, Unknown);
        if (own != Unknown)
            return own;
        int best = 0;
        for (const QString &value : FedEngineValues(u"AlexaRating"_s)) {
            const int rating = LeadingInt(value);
            if (rating > 0 && (best == 0 || rating < best))
                best = rating;
        }
        return best > 0 ? QString::number(best) : Unknown;
    });
}

QString CEngineInfo::SubmissionEngineListString()
{
    return Once(m_fedEngineText, [&] { return GlobalModule::GetSubmissionEngineListString(m_name); });
}

int CEngineInfo::SubmissionEngineListCount()
{
    return int(FedEngines().size()) - 1;
}

QString CEngineInfo::SubmissionEngineList(int position)
{
    const QStringList &engines = FedEngines();
    if (position < 0 || position >= engines.size())
        throw RunTimeError(ErrorNumber::OutOfRange, u"CEngineInfo"_s, u"There is no such fed engine."_s);
    return engines.at(position);
}

bool CEngineInfo::CountThisSubmitterEngine()
{
    return Once(m_counted, [&] { return SiteDefinition(m_packName).Number(u"DontCountEngine") == 0; });
}

const QStringList &CEngineInfo::FedEngines()
{
    return Once(m_fedEngines, [&] { return GlobalModule::Split(SubmissionEngineListString(), u","_s); });
}

/// The item of each fed engine that has it.
QStringList CEngineInfo::FedEngineValues(const QString &item)
{
    QStringList values;
    for (const QString &engine : FedEngines().mid(1)) {
        const QString key = CommonProcs::MakeSafeName(engine) + item;
        if (GlobalModule::EngineDefinitionStore.HasValue(key))
            values.append(GlobalModule::EngineDefinitionStore.GetText(key));
    }
    return values;
}
