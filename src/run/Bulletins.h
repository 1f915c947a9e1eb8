#pragma once

#include <QString>

namespace MissionModule {
struct BulletinPage {
    QString Source; ///< as the update check left it
    QString Target;
    QString MenuPage; ///< to which its menu links lead; empty keeps them
    bool IsKnowledgeBase = false;
};
/// Puts the maker's bulletin beside the reports, at most once a waiting period. False when
/// none is due.
bool PrepareBulletinPage(const BulletinPage &page);
} // namespace MissionModule
