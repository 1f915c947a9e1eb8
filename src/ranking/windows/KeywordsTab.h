#pragma once

#include "ranking/windows/MissionTab.h"

class KeywordBasket;

class KeywordsTab : public MissionTab {
    Q_OBJECT
public:
    KeywordsTab();

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

    /// Keywords are imported from the first of them.
    void SetDomains(const QString &domains);

private:
    KeywordBasket *KeywordBasket1;
};
