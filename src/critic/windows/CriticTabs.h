#pragma once

#include "critic/windows/CriticTab.h"

class EngineList;
class KeywordBasket;
class ReportSettings;

// The critic's tabs that hold one control each, which other tools have too.

class CriticKeywordsTab : public CriticTab {
public:
    CriticKeywordsTab();

    void Load(const CriticMission &mission) override;
    void Save(CriticMission &mission) const override;
    /// The chosen keyword and how it is matched; what is the same already counts as no edit.
    void ShowKeyword(const CriticMission &mission);
    void SetEngine(const QString &engine);

    KeywordBasket *const KeywordBasket1;
};

class CriticEngineTab : public CriticTab {
    Q_OBJECT
public:
    CriticEngineTab();

    /// A retired engine gives way to its successor; for an unknown one none is chosen.
    void Load(const CriticMission &mission) override;
    void Save(CriticMission &mission) const override;

    EngineList *const EngineList1;

signals:
    /// Another one, or none; not while a mission is loaded.
    void EngineChosen(const QString &engine);

private:
    void EngineList1_Click();

    QString m_engine;
};

class CriticCustomizeTab : public CriticTab {
public:
    CriticCustomizeTab();
};
