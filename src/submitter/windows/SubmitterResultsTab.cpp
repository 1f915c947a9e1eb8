#include "submitter/windows/SubmitterResultsTab.h"

#include "controls/Layouts.h"
#include "download/windows/LastRunPanel.h"
#include "platform/CommonModule.h"
#include "platform/DateFormat.h"

#include <QVBoxLayout>
#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

SubmitterResultsTab::SubmitterResultsTab(Download &download)
    : RetryText(AddNumberBox(u"RetryText"_s, &SubmitterMission::Retry))
    , WaitText(AddNumberBox(u"WaitText"_s, &SubmitterMission::Wait))
    , cmdResults(Named(new QPushButton(u"&Results"_s), u"cmdResults"_s))
    , m_run(new LastRunPanel(download,
                             {
                                 .ResultsButton = cmdResults,
                                 .RetryCaption = u"If any submissions do not complete, retry"_s,
                                 .RetryText = RetryText,
                                 .WaitText = WaitText,
                                 .Running = {GetLocalizedText(11941, u"Submissions in progress:"_s),
                                             GetLocalizedText(11942, u"Failed submissions pending retry:"_s)},
                                 .Idle = {GetLocalizedText(11939, u"Last submission status:"_s),
                                          GetLocalizedText(11940, u"Last failed submissions:"_s)},
                             }))
{
    Named(this, u"picResultsTab"_s);
    PageLayout(this)->addWidget(m_run);
}

bool SubmitterResultsTab::UpdateCheck() const
{
    return m_run->WantsUpdateCheck();
}

void SubmitterResultsTab::SetRunning(bool running)
{
    m_run->SetRunning(running);
}

void SubmitterResultsTab::UpdateLastRunLabel(double lastRunDate)
{
    m_run->ShowLastRun(lastRunDate == 0 ? QString() : Dates::Format(lastRunDate, u"Long Date"_s));
}

void SubmitterResultsTab::Load(const SubmitterMission &mission)
{
    SubmitterTab::Load(mission);
    UpdateLastRunLabel(mission.LastRunDate);
    m_run->ShowLines(mission.ProgressList, mission.FailedList);
}

void SubmitterResultsTab::Save(SubmitterMission &mission) const
{
    SubmitterTab::Save(mission);
    mission.ProgressList = m_run->ProgressLines();
    mission.FailedList = m_run->FailedLines();
}
