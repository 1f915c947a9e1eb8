#include "engines/EngineCatalogue.h"

#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
/// What a site counts when the engines that it feeds do.
int FedCount(CEngineInfo &engine)
{
    return engine.SubmissionEngineListCount() + (engine.CountThisSubmitterEngine() ? 1 : 0);
}

/// A figure that is no number is none.
int Figure(const QString &text)
{
    return TextFunctions::IsNumeric(text) ? TextFunctions::LeadingInt(text) : 0;
}

/// Where each figure stands between the lowest (0) and the highest (100).
QList<float> Places(const QList<int> &figures)
{
    const auto [lowest, highest] = std::minmax_element(figures.begin(), figures.end());
    QList<float> places;
    for (const int figure : figures)
        places.append(*highest == *lowest
                          ? 100
                          : float((double(figure) - *lowest) / (double(*highest) - *lowest) * 100));
    return places;
}

QString GlobalRegion()
{
    return CommonModule::GetLocalizedText(443, u"Global"_s);
}

QString AllRegions()
{
    return CommonModule::GetLocalizedText(439, u"All"_s);
}
} // namespace

void EngineCatalogue::Load(const QStringList &names, const QString &preferredEngines,
                           const std::function<bool(const QString &)> &accepts)
{
    m_engines.clear();
    m_ids.clear();
    m_totalItemCount = 0;
    m_sortsBuilt = false;
    const QStringList preferred = CommonProcs::Tokens(preferredEngines, u","_s);
    for (const QString &piece : names) {
        const QString name = TextFunctions::Trim(piece);
        if (name.isEmpty() || m_engines.contains(name.toLower()) || !accepts(name))
            continue;
        const auto engine = std::make_shared<CEngineInfo>();
        engine->SetEngineName(name);
        if (preferred.contains(name))
            engine->flags |= CEngineInfo::Preferred;
        m_totalItemCount += CountFedEngines ? FedCount(*engine) : 1;
        m_engines.insert(name.toLower(), engine);
    }
    for (auto engine = m_engines.keyBegin(); engine != m_engines.keyEnd(); ++engine)
        m_ids.insert(*engine, int(m_ids.size()) + 1);
    m_isLoaded = true;
}

/// The other engines keep their ids: search jobs hold them.
void EngineCatalogue::Remove(const QString &name)
{
    m_engines.remove(name.toLower());
}

int EngineCatalogue::SelectedCount() const
{
    int count = 0;
    for (const Engine &engine : m_engines)
        if (engine->flags & CEngineInfo::Checked)
            count += CountFedEngines && engine->SubmissionEngineListCount() > 0 ? FedCount(*engine) : 1;
    return count;
}

QStringList EngineCatalogue::NamesWith(CEngineInfo::Flag flag) const
{
    QStringList names;
    for (const Engine &engine : m_engines)
        if (engine->flags & flag)
            names.append(engine->EngineName());
    return names;
}

void EngineCatalogue::Select(const QString &names, const QString &delimiter)
{
    const bool all = TextFunctions::Trim(names).isEmpty();
    for (const Engine &engine : std::as_const(m_engines))
        engine->SetFlag(CEngineInfo::Checked, all);
    CommonProcs::ItemState state;
    for (QString name = CommonProcs::FirstItem(names, delimiter, state); !name.isEmpty();
         name = CommonProcs::NextItem(state))
        if (const Engine engine = Find(name))
            engine->flags |= CEngineInfo::Checked;
}

bool EngineCatalogue::CanSortBy(Order order) const
{
    if (order == Order::Alphabetical || order == Order::Importance)
        return true;
    return std::ranges::any_of(m_engines, [order](const Engine &engine) {
        return Figure(order == Order::Alexa ? engine->AlexaRating() : engine->Popularity()) > 0;
    });
}

bool EngineCatalogue::HasRegionalEngines() const
{
    return std::ranges::any_of(m_engines, [this](const Engine &engine) { return !IsGlobal(*engine); });
}

bool EngineCatalogue::IsEngineFiltered(CEngineInfo &engine) const
{
    if (Importance == PreferredEngines ? !(engine.flags & CEngineInfo::Preferred)
                                       : Importance > 0 && engine.ImportanceTier() != Importance)
        return true;
    if (Type == NeedsCreatedPages)
        return !EngineNeedsCreatedPages(engine.EngineName());
    return Type != AllTypes && engine.EngineType() != Type;
}

QList<EngineCatalogue::Engine> EngineCatalogue::HiddenSelection() const
{
    QList<Engine> hidden;
    for (const Engine &engine : m_engines)
        if ((engine->flags & CEngineInfo::Checked)
            && (IsEngineFiltered(*engine) || !(IsGlobal(*engine) || IsOfRegion(*engine))))
            hidden.append(engine);
    return hidden;
}

bool EngineCatalogue::IsGlobal(CEngineInfo &engine) const
{
    return engine.Region() == GlobalRegion();
}

bool EngineCatalogue::IsOfRegion(CEngineInfo &engine) const
{
    return engine.Region() == Region || (Region == AllRegions() && !IsGlobal(engine));
}

QList<EngineCatalogue::Engine> EngineCatalogue::Shown(bool (EngineCatalogue::*belongs)(CEngineInfo &) const)
{
    QList<Engine> engines = InOrder();
    engines.removeIf(
        [&](const Engine &engine) { return !(this->*belongs)(*engine) || IsEngineFiltered(*engine); });
    return engines;
}

QList<EngineCatalogue::Engine> EngineCatalogue::InOrder()
{
    if (SortedBy == Order::Alphabetical)
        return m_engines.values();
    if (!m_sortsBuilt)
        BuildEngineSorts();
    // The best first: that is the lowest figure only for Alexa.
    Sorted order = SortedBy == Order::Importance ? m_importanceOrder
        : SortedBy == Order::Alexa               ? m_alexaOrder
                                                 : m_linkPopularityOrder;
    if (SortedBy != Order::Alexa)
        std::reverse(order.begin(), order.end());
    QList<Engine> engines;
    for (const EngineSortEntry &entry : std::as_const(order))
        if (const Engine engine = Find(entry.Name);
            engine && (SortedBy == Order::Importance || entry.Value > 0))
            engines.append(engine);
    return engines;
}

void EngineCatalogue::BuildEngineSorts()
{
    m_importanceOrder.clear();
    m_alexaOrder.clear();
    m_linkPopularityOrder.clear();
    QList<int> alexa;
    QList<int> popularity;
    for (const Engine &engine : std::as_const(m_engines)) {
        alexa.append(Figure(engine->AlexaRating()));
        popularity.append(Figure(engine->Popularity()));
        m_alexaOrder.append({engine->EngineName(), float(alexa.last())});
        m_linkPopularityOrder.append({engine->EngineName(), float(popularity.last())});
    }

    const QList<float> alexaPlaces = Places(alexa);
    const QList<float> popularityPlaces = Places(popularity);
    for (const Engine &engine : std::as_const(m_engines)) {
        const qsizetype k = m_importanceOrder.size();
        const float score = (100 - alexaPlaces.at(k) + popularityPlaces.at(k)) / 2;
        m_importanceOrder.append({engine->EngineName(), engine->ImportanceSortAdjuster() + score});
    }
    for (Sorted *order : {&m_importanceOrder, &m_alexaOrder, &m_linkPopularityOrder})
        QuickSortArrays(*order, 0, order->size() - 1);
    m_sortsBuilt = true;
}

/// Engines with equal values have always come out in this algorithm's order.
void EngineCatalogue::QuickSortArrays(Sorted &entries, qsizetype low, qsizetype high)
{
    if (low >= high)
        return;
    qsizetype i = low;
    qsizetype j = high;
    const float pivot = entries.at((low + high) / 2).Value;
    while (i <= j) {
        while (i < high && entries.at(i).Value < pivot)
            ++i;
        while (j > low && pivot < entries.at(j).Value)
            --j;
        if (i <= j)
            entries.swapItemsAt(i++, j--);
    }
    QuickSortArrays(entries, low, j);
    QuickSortArrays(entries, i, high);
}

QString GenericEngineName()
{
    return CommonModule::GetLocalizedText(4922, u"Generic Search Engine"_s);
}

EngineTypes::EngineTypes(const QString &types)
{
    for (const QString &type : GlobalModule::Split(types, u","_s)) {
        const QStringList fields = CommonProcs::Tokens(type, u"|"_s);
        Names.append(fields.value(0));
        Labels.append(fields.value(1, fields.value(0)));
    }
}

bool EngineNeedsCreatedPages(const QString &engine)
{
    const EngineDefinition definition(CommonProcs::MakeSafeName(engine));
    const QString choice = definition.Text(u"RunGenerator");
    if (!choice.isEmpty())
        return choice != "0"_L1;
    const QString type = definition.Text(u"Type");
    return type != "2"_L1 && type != "3"_L1;
}

bool EngineSkipsDeepSearch(const QString &engine)
{
    return !engine.isEmpty()
        && EngineDefinition(CommonProcs::MakeSafeName(engine)).Number(u"DontDoDeepSearch") != 0;
}
