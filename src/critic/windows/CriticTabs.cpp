#include "critic/windows/CriticTabs.h"

#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "core/KeywordPhrases.h"
#include "critic/CriticChecks.h"
#include "critic/windows/PageFiles.h"
#include "engines/windows/EngineList.h"
#include "keywords/windows/KeywordBasket.h"
#include "missions/PickedEngines.h"
#include "platform/ConnectHandler.h"
#include "reports/windows/ReportSettings.h"

#include <QVBoxLayout>

using namespace Qt::StringLiterals;

// Keywords

CriticKeywordsTab::CriticKeywordsTab()
    : KeywordBasket1(Named(new KeywordBasket(KeywordBasket::Critic), u"KeywordBasket1"_s))
{
    PageLayout(this)->addWidget(KeywordBasket1);
    setFocusProxy(KeywordBasket1);
    connect(KeywordBasket1, &KeywordBasket::StatusChange, this, &EditedPage::Changed);
}

void CriticKeywordsTab::Load(const CriticMission &mission)
{
    SetEngine(mission.SearchEngine);
    KeywordBasket1->Clear();
    KeywordBasket1->SetKeywords(mission.Keywords);
    KeywordBasket1->SetKeywordIndex(mission.KeywordIndex);
    KeywordBasket1->SetPartialMatch(mission.PartialMatches && KeywordBasket1->PartialMatchEnabled());
    KeywordBasket1->SetCaseSensitive(mission.CaseSensitive);
    if (mission.SelectedKeyword.isEmpty())
        return;
    if (mission.SelectedKeyword != KeywordBasket1->SelectedKeyword())
        KeywordBasket1->SetKeywordIndex(-1);
    KeywordBasket1->SetSelectedKeyword(mission.SelectedKeyword);
}

void CriticKeywordsTab::Save(CriticMission &mission) const
{
    mission.Keywords = KeywordBasket1->Keywords();
    mission.KeywordIndex = KeywordBasket1->KeywordIndex();
    mission.SelectedKeyword = KeywordBasket1->SelectedKeyword();
    mission.PartialMatches =
        KeywordBasket1->PartialMatch() && !ModAnalyzer::IsQuotedPhrase(mission.SelectedKeyword);
    mission.CaseSensitive = KeywordBasket1->CaseSensitive();
}

void CriticKeywordsTab::ShowKeyword(const CriticMission &mission)
{
    KeywordBasket1->SetCaseSensitive(mission.CaseSensitive);
    const bool quoted = ModAnalyzer::IsQuotedPhrase(mission.SelectedKeyword);
    if (mission.SelectedKeyword == KeywordBasket1->SelectedKeyword() && quoted == KeywordBasket1->ExactMatch()
        && mission.PartialMatches == KeywordBasket1->PartialMatch())
        return;
    KeywordBasket1->SetSelectedKeyword(mission.SelectedKeyword);
    KeywordBasket1->SetPartialMatch(mission.PartialMatches);
}

void CriticKeywordsTab::SetEngine(const QString &engine)
{
    KeywordBasket1->SetEngine(engine);
    KeywordBasket1->SetPartialMatchEnabled(true);
}

// Engine

CriticEngineTab::CriticEngineTab()
    : EngineList1(Named(new EngineList, u"EngineList1"_s))
{
    PageLayout(this)->addWidget(EngineList1);
    setFocusProxy(EngineList1);
    EngineList1->SetCaption(u"Choose which engine you wish to optimize this page for:"_s);
    EngineList1->SetShowGenericEngine(true);
    EngineList1->SetSubmitOneVisible(false);
    EngineList1->SetAutoSelectFirstItem(false);
    EngineList1->SetMultiSelect(false);
    EngineList1->InitRankingEngines(GlobalModule::GetCriticEngineList());
    ConnectHandler(EngineList1, &EngineList::Click, this, &CriticEngineTab::EngineList1_Click);
    ConnectHandler(EngineList1, &EngineList::StateChanged, this, &CriticEngineTab::EngineList1_Click);
}

void CriticEngineTab::Load(const CriticMission &mission)
{
    const QSignalBlocker quiet(EngineList1);
    EngineList1->SetEngineType(mission.EngineType);
    EngineList1->SetEngineImportance(mission.EngineImportance);
    EngineList1->SetEngineGeo(mission.EngineGeo);
    EngineList1->SetEngineRegion(mission.EngineRegion);
    QStringList successors = MissionModule::SuccessorsOf(mission.SearchEngine);
    successors.removeIf([this](const QString &engine) { return !EngineList1->IsInList(engine); });
    EngineList1->UnselectAll();
    EngineList1->SetSelectedItem(successors.value(0, mission.SearchEngine));
    m_engine = EngineList1->SelectedItem();
}

void CriticEngineTab::Save(CriticMission &mission) const
{
    mission.SearchEngine = m_engine;
    mission.EngineType = EngineList1->EngineType();
    mission.EngineImportance = EngineList1->EngineImportance();
    mission.EngineGeo = EngineList1->EngineGeo();
    mission.EngineRegion = EngineList1->EngineRegion();
}

void CriticEngineTab::EngineList1_Click()
{
    if (const auto refusal = CriticChecks::CheckEngineEnabled(EngineList1->SelectedItem())) {
        const QSignalBlocker quiet(EngineList1);
        EngineList1->UnselectAll();
        if (!GlobalModule::CheckCriticSwitch)
            Tell(*refusal);
    }
    if (m_engine == EngineList1->SelectedItem())
        return;
    m_engine = EngineList1->SelectedItem();
    emit Changed();
    emit EngineChosen(m_engine);
}

// Customize

CriticCustomizeTab::CriticCustomizeTab()
{
    auto *settings = Named(new ReportSettings(ReportThemes::Critic, true), u"ReportSettings"_s);
    PageLayout(this)->addWidget(settings, 0, Qt::AlignTop);
    connect(settings, &ReportSettings::SettingsChanged, this, &EditedPage::Changed);
    Bind({[=](const CriticMission &mission) { settings->SetTemplateTheme(mission.TemplateTheme); },
          [=](CriticMission &mission) { mission.TemplateTheme = settings->TemplateTheme(); }});
}
