#pragma once

#include "manager/FolderListing.h"
#include "manager/MissionSummary.h"

#include <QHash>
#include <QTimer>

#include <optional>

struct ListKind;

/// The summaries of one folder's missions. A mission is read only when it has changed since its
/// summary was made, in this run of the program or, thanks to a cache in the folder, in an earlier one.
class MissionSummaries : public QObject {
    Q_OBJECT
public:
    MissionSummaries();

    /// Brings the summaries in line with the listing, in steps of which the first is taken at once.
    /// A call in between keeps what has been read.
    void PopulateMissionList(const FolderListing &listing);
    /// Asks for the scheduler's events, as every population does. True when they have changed.
    bool RefreshSchedules();
    bool IsScheduled(const QString &name) const;

    /// The rows of the kind, after Populated.
    QList<const MissionSummary *> Rows(const ListKind &kind, ListOrder order) const;
    int Found() const { return int(m_listing.Files.size()); }
    /// How many files of this folder had to be read.
    int Loaded() const { return m_loaded; }

    /// When something was read since. A folder that cannot be written does without a cache.
    void SaveMissionCache();

signals:
    /// A step is done, and more follow.
    void Progress();
    void Populated();

private:
    void ReadMissionCache();
    void Step();
    void Summarize(const FolderListing::File &file);
    void ShowSchedule(MissionSummary &summary) const;

    FolderListing m_listing;
    QHash<QString, MissionSummary> m_known; ///< by file name: from the cache, or read since
    QList<MissionSummary> m_coming; ///< for the first files of the listing
    QList<MissionSummary> m_oMissionSummaries;
    std::optional<QHash<QString, QString>> m_oMissionSchedules; ///< by upper-case path; none when unknown
    bool m_bMissionCacheDirty = false;
    int m_loaded = 0;
    QTimer m_nextStep;
};
