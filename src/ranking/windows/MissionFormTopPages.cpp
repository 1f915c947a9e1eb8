// The top pages of a mission's searches: fetched for the page critic, or analysed in a deep search.

#include "controls/TabControl.h"
#include "core/windows/GlobalModule.h"
#include "missions/MissionDeletion.h"
#include "missions/MissionNaming.h"
#include "missions/PickedEngines.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "ranking/DeepSearchPreparation.h"
#include "ranking/MissionRun.h"
#include "ranking/windows/GeneralOptionsTab.h"
#include "ranking/windows/MissionForm.h"
#include "results/TopPages.h"

#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
void MinimizeMainWindow(bool minimized)
{
    if (QWidget *window = GlobalModule::MainWindow())
        window->setWindowState(window->windowState().setFlag(Qt::WindowMinimized, minimized));
}
} // namespace

// For the page critic

MissionForm *MissionForm::NewTopPagesMission(const QString &domain, const QString &keyword,
                                             const QString &engine, int matches)
{
    MissionForm *form = NewMission();
    form->m_newMission = false; // nothing more is proposed
    MissionDataType &mission = form->Record();
    mission.CriticInvokedMission = true;
    mission.DomainName = domain;
    mission.CompetitorDomains.clear();
    mission.MissionName = MissionModule::ProposedTitle(domain);
    mission.SearchKeywords = keyword;
    mission.SearchKeywordsCheck = 1;
    mission.SearchMatches = matches;
    mission.OutputPath = MissionModule::CriticResultsFolder(domain);
    MissionModule::PickEngines(mission, {engine});
    form->Init();
    form->m_dataChanged = true;
    form->SetTemporaryFile(MissionModule::CriticMissionPath(domain));
    CommonProcs::CreateFolderPath(form->FileName(), true);
    CommonProcs::CreateFolderPath(mission.OutputPath);
    ConnectHandler(form->m_run.get(), &MissionRun::Finished, form, &MissionForm::RemoveTopPagesMission,
                   Qt::QueuedConnection);
    return form;
}

/// However its run has ended, even refused at its start, such a mission is not kept.
void MissionForm::RemoveTopPagesMission()
{
    if (IsUnloaded())
        return;
    const auto gone = qScopeGuard([this] { Discard(); });
    GlobalModule::MissionWindows[m_slot].FileName = FileName();
    CommonModule::RemoveFile(CommonProcs::RemoveExtension(FileName()) + u".BAK"_s, true);
    MissionModule::DELETEMISSIONDIRECTORY(m_slot, [] {});
}

// The deep search

void MissionForm::ConnectDeepSearch()
{
    CmdDeepSearchPause = Named(new QPushButton(u"Pause Dp Srch"_s, this), u"CmdDeepSearchPause"_s, 25101);
    CmdDeepSearchPause->hide();
    ConnectHandler(CmdDeepSearchPause, &QPushButton::clicked, this, [this] {
        SetDeepSearchPaused(true);
        m_run->UpdateStatus(GetLocalizedText(9666, u"Pausing"_s) + u"........"_s);
    });
    ConnectHandler(m_options->CmdAnalyzeNow, &QPushButton::clicked, this, &MissionForm::CmdAnalyzeNow_Click);
    ConnectHandler(m_options->txtTopPages, &QLineEdit::textChanged, this,
                   &MissionForm::UpdateAnalyzeNowControls);
}

void MissionForm::UpdateAnalyzeNowControls()
{
    const bool possible = m_slot != MissionModule::NoSlot
        && TextFunctions::Val(m_options->txtTopPages->text()) > 0 && Record().PickedEngines.size() > 1
        && DeepSearchPreparation::HasTopPages(Record());
    m_options->CmdAnalyzeNow->setVisible(possible);
    m_options->chkLinkPop->setVisible(possible);
}

void MissionForm::CmdAnalyzeNow_Click()
{
    if (IsOtherMissionRunning())
        return;
    RunOutcome outcome;
    bool analysed = false;
    {
        CHANGEBUTTONSTATE(false);
        const auto idleAgain = qScopeGuard([this] {
            Handlers::Guard([this] { CHANGEBUTTONSTATE(true); });
            EnableStart(true);
            TabControl::Reveal(m_options);
        });
        if (!PassesDeepSearchCheck())
            return;
        // With other keywords, also the same in quotes, there is nothing to analyse without a search.
        analysed = DeepSearchPreparation::HasTopPages(FORMTOMISSIONDATA()) && m_run->CREATEREPORTS2(outcome);
    }
    const auto tell = [&](int number, const QString &text, const QString &title, Questions::Icon icon) {
        Questions::Tell((GetLocalizedText(number, text) + u"\r\n\r\n"_s + outcome.Message()).trimmed(), title,
                        icon);
    };
    if (analysed && outcome.IsCompleted())
        tell(9873, u"Deep Search Analysis Complete!"_s, GetLocalizedText(9874, u"Deep Search"_s),
             Questions::Icon::Information);
    else
        tell(9871, u"Unable to Run Deep Search Analysis!\r\nSuggest you Re-run Entire Mission."_s,
             GetLocalizedText(9872, u"Analysis Error"_s), Questions::Icon::Warning);
}

bool MissionForm::AnalyzeTopPages(RunOutcome &outcome)
{
    const MissionDataType mission = FORMTOMISSIONDATA();
    QStringList failed;
    for (const SearchJob &job : m_run->FailedSearches())
        failed += ModAnalyzer::TopPagesFileName(job->EngineName(), job->Keyword());
    return modDeepSearch::ANALYZETOPPAGES(*this,
                                          {.Engines = mission.PickedEngines,
                                           .Keywords = mission.SearchKeywords,
                                           .TopPages = mission.NumTopPages,
                                           .LinkPopularity = m_options->chkLinkPop->isChecked(),
                                           .ListsOfFailedSearches = failed,
                                           .Settled = m_deepSearch.value_or(modDeepSearch::Choices())},
                                          outcome);
}

void MissionForm::ShowDeepSearch(bool running)
{
    CmdDeepSearchPause->setVisible(running);
    SetDeepSearchPaused(false);
}

void MissionForm::BeginDeepSearchPause()
{
    MinimizeMainWindow(true);
}

void MissionForm::EndDeepSearchPause()
{
    MinimizeMainWindow(false);
    SetDeepSearchPaused(false);
}

void MissionForm::SetDeepSearchPaused(bool paused)
{
    m_deepSearchPaused = paused;
    CmdDeepSearchPause->setEnabled(!paused);
    FollowRun();
}
