#pragma once

#include "core/CDataStore.h"

#include <QHash>
#include <QStringList>
#include <QString>

/// Counts the pages that engines with a page limit were asked for, across runs and for
/// each address under which this computer is seen.
class PageCounts {
public:
    /// Begins a run: reads what earlier runs of today left.
    void Open(const QString &clientAddress);
    void Clear();

    struct Earlier {
        double Date = 0; ///< 0: there is no record
        int Count = 0;
    };
    /// Takes the name into this run's counts; what is known of it comes back.
    Earlier Enter(const QString &name);
    void Forget(const QString &name); ///< the counting period of an earlier run is over

    int Count(const QString &name) const { return m_counts.value(name); }
    void SetCount(const QString &name, int count) { m_counts.insert(name, count); }
    void AddPage(const QString &name) { ++m_counts[name]; }
    void SavePageCounts();

    /// The limit that a weekly schedule sets for a local time; 0 is none.
    static int GetMaxPageCount(const QString &schedule, double date);

private:
    void CleanupPageCounts();
    QString RecordName(const QString &name) const { return name + m_clientAddress; }

    CDataStore m_store;
    QString m_clientAddress;
    QStringList m_names; ///< of this run
    QHash<QString, int> m_counts;
};
