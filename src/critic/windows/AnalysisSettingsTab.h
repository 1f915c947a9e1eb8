#pragma once

#include "critic/CriticEngine.h"
#include "critic/NoiseWords.h"
#include "critic/windows/CriticTab.h"

class QLabel;

/// How much the report tells, and which words the analysis passes over.
class AnalysisSettingsTab : public CriticTab {
public:
    AnalysisSettingsTab();

    void Load(const CriticMission &mission) override;
    void EngineChosen(const CriticEngine &engine);
    /// Those in force for the engine, whether they are ignored or not.
    QStringList NoiseWordList() const { return m_noiseWords.For(m_engine); }
    /// Another window may have stored a list meanwhile: only one edited here replaces it.
    void StoreNoiseWords();

private:
    void ShowEngine();
    void UpdateLinkPopOption();
    void chkIgnoreNoiseWords_Click(bool checked);
    void cmdEditNoiseWordList_Click();
    void txtNoiseWordSize_LostFocus();

    CriticEngine m_engine;
    NoiseWords m_noiseWords = NoiseWords::Stored();
    bool m_noiseWordsEdited = false;

    QCheckBox *chkLinkPop;
    QLabel *lblCheckLinkPop;
    QCheckBox *chkIgnoreNoiseWords;
    QCheckBox *chkIgnoreSmallWords;
    QLineEdit *txtNoiseWordSize;
};
