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

/// The bulletin that lies there; empty without one.
QString BulletinIn(const QString &folder);
/// Puts the bulletin that is due into the folder, unless the user wants none. The answer is its
/// key for MarkBulletinSeen, empty without one.
QString PrepareBulletins(const QString &folder, const QString &menuPage = {});
/// A bulletin is shown once, with the results.
void MarkBulletinSeen(const QString &key);
} // namespace MissionModule
