#pragma once

#include <QString>

class EngineList;
class QHBoxLayout;

/// What the dialogs that list submission sites have in common.
namespace SiteLists {
/// With the sites, separated by commas, and the user's marks of the preferred ones.
void Fill(EngineList *list, const QString &sites);
/// Sites that the list does not offer keep their marks.
void StorePreferred(const EngineList *list);
/// The row that leads to the meaning of the star beside the engines that a site feeds.
QHBoxLayout *StarNote(int questionTextNumber, int linkTextNumber, int helpTopic);
} // namespace SiteLists
