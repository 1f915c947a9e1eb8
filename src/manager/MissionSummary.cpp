#include "manager/MissionSummary.h"

QString MissionSummary::CompareString(ListField field) const
{
    const MissionSummary &texts = *this;
    switch (field) {
    case ListField::LastModified:
        return ListDateKey(LastWrite);
    case ListField::LastRun:
        return ListDateKey(LastRun);
    case ListField::Type:
        return texts[field] + QChar(0) + texts[ListField::Domain];
    case ListField::Domain:
        return texts[field] + QChar(0) + texts[ListField::Type];
    default:
        return texts[field];
    }
}
