#pragma once

#include "engines/CEngineInfo.h"

#include <QHash>
#include <QList>
#include <QMap>

#include <functional>
#include <memory>

/// The engines that an engine list offers: which are chosen or preferred, which the filters
/// show, and in which order. Names are found without regard to case.
class EngineCatalogue {
public:
    using Engine = std::shared_ptr<CEngineInfo>;

    /// Values of the importance filter; others are tiers.
    enum ImportanceFilter { AllImportances = 0, PreferredEngines = -1 };
    /// Values of the type filter; others are types, which count from 1.
    enum TypeFilter { AllTypes = 0, NeedsCreatedPages = 99 };
    enum class Order { Alphabetical, Importance, Alexa, LinkPopularity };

    int Importance = AllImportances;
    int Type = AllTypes;
    QString Region; ///< shown among the regional engines
    Order SortedBy = Order::Alphabetical;
    /// A submission site counts as the engines that it feeds.
    bool CountFedEngines = false;

    /// Replaces the engines. `accepts` may keep a new name out.
    void Load(const QStringList &names, const QString &preferredEngines,
              const std::function<bool(const QString &)> &accepts);
    bool IsLoaded() const { return m_isLoaded; }
    void Remove(const QString &name);

    const QMap<QString, Engine> &Engines() const { return m_engines; }
    int Count() const { return int(m_engines.size()); }
    /// Null without such an engine.
    Engine Find(const QString &name) const { return m_engines.value(name.toLower()); }
    /// The position in the list as loaded, from 1; 0 for an unknown name.
    int EngineId(const QString &name) const { return m_ids.value(name.toLower()); }
    /// What Load counted.
    int TotalItemCount() const { return m_totalItemCount; }

    int SelectedCount() const;
    QStringList NamesWith(CEngineInfo::Flag flag) const;
    /// An empty list selects every engine.
    void Select(const QString &names, const QString &delimiter);

    /// The engines that the filters show, in the chosen order.
    QList<Engine> GlobalEngines() { return Shown(&EngineCatalogue::IsGlobal); }
    QList<Engine> RegionalEngines() { return Shown(&EngineCatalogue::IsOfRegion); }
    /// False for an order by a figure that no engine has: it would show none.
    bool CanSortBy(Order order) const;
    bool HasRegionalEngines() const;
    /// Whether the importance or type filter hides the engine.
    bool IsEngineFiltered(CEngineInfo &engine) const;
    /// Chosen engines that no tree shows any more.
    QList<Engine> HiddenSelection() const;

private:
    struct EngineSortEntry {
        QString Name;
        float Value;
    };
    using Sorted = QList<EngineSortEntry>;

    bool IsGlobal(CEngineInfo &engine) const;
    bool IsOfRegion(CEngineInfo &engine) const;
    QList<Engine> Shown(bool (EngineCatalogue::*belongs)(CEngineInfo &) const);
    QList<Engine> InOrder();
    void BuildEngineSorts();
    static void QuickSortArrays(Sorted &entries, qsizetype low, qsizetype high);

    QMap<QString, Engine> m_engines; ///< by the name in lower case
    QHash<QString, int> m_ids;
    int m_totalItemCount = 0;
    bool m_isLoaded = false;
    bool m_sortsBuilt = false;
    Sorted m_importanceOrder; ///< each ascending
    Sorted m_alexaOrder;
    Sorted m_linkPopularityOrder;
};

/// The engine types of a definition store, numbered from 1.
struct EngineTypes {
    QStringList Names; ///< index 0, and that of a nameless type, is empty
    QStringList Labels;

    explicit EngineTypes(const QString &types = {});
};

/// Stands in the lists of hosts that also advise without a certain engine.
QString GenericEngineName();
/// Whether the page builder has anything to do for the engine: directories and paid
/// listings take no pages.
bool EngineNeedsCreatedPages(const QString &engine);
/// Whether its results say nothing of the pages' content, so that there are no top pages to analyse.
bool EngineSkipsDeepSearch(const QString &engine);
