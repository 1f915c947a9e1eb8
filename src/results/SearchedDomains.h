#pragma once

#include "results/MissionDomains.h"

#include <vector>

/// For which domains a mission's runs have looked, and since when. The mission remembers each
/// change, so that a domain that nobody looked for never passes for one that was not found.
class SearchedDomains {
public:
    explicit SearchedDomains(const MissionDataType &mission);

    /// Those of the run that began then.
    const MissionDomains &Of(double runDate) const;

    /// Enters the domains of the run that begins at the mission's LastRunDate.
    static void Note(MissionDataType &mission);

private:
    struct Entry {
        double Since = 0;
        MissionDomains Domains;
    };
    std::vector<Entry> m_entries; ///< in their order; never empty
};
