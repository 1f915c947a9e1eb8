#include "submitter/windows/SubmitterResultsTab.h"

#include "controls/Layouts.h"
#include "download/Download.h"
#include "download/windows/DownloadLists.h"
#include "platform/CommonModule.h"
#include "platform/DateFormat.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
void Fill(SearchLines &list, const QStringList &lines)
{
    list.Clear();
    for (const QString &line : lines)
        list.Add(line);
}
} // namespace

SubmitterResultsTab::SubmitterResultsTab(Download &download)
    : RetryText(NumberLine(u"RetryText"_s, &SubmitterMission::Retry))
    , WaitText(NumberLine(u"WaitText"_s, &SubmitterMission::Wait))
    , cmdResults(Named(new QPushButton(u"&Results"_s), u"cmdResults"_s))
    , m_download(download)
    , LastRunLabel(Named(new QLabel, u"LastRunLabel"_s))
    , Download1(Named(new DownloadLists(download), u"Download1"_s))
{
    Named(this, u"picResultsTab"_s);
    LastRunLabel->setTextFormat(Qt::PlainText);
    QHBoxLayout *footer =
        SentenceRow({LabelFor(RetryText, u"If any submissions do not complete, retry"_s), RetryText,
                     LabelFor(WaitText, u"times waiting"_s), WaitText, new QLabel(u"seconds each time."_s)});
    footer->addWidget(cmdResults);
    QVBoxLayout *layout = PageLayout(this);
    layout->addLayout(SentenceRow({new QLabel(u"Last Run:"_s), LastRunLabel}));
    layout->addWidget(Download1, 1);
    layout->addLayout(footer);
}

void SubmitterResultsTab::SetRunning(bool running)
{
    Download1->SetProgressCaption(running ? GetLocalizedText(11941, u"Submissions in progress:"_s)
                                          : GetLocalizedText(11939, u"Last submission status:"_s));
    Download1->SetFailedCaption(running ? GetLocalizedText(11942, u"Failed submissions pending retry:"_s)
                                        : GetLocalizedText(11940, u"Last failed submissions:"_s));
    RetryText->setEnabled(!running);
    WaitText->setEnabled(!running);
}

void SubmitterResultsTab::UpdateLastRunLabel(double lastRunDate)
{
    LastRunLabel->setText(lastRunDate == 0 ? GetLocalizedText(12052, u"<Mission has not yet run>"_s)
                                           : Dates::Format(lastRunDate, u"Long Date"_s));
}

void SubmitterResultsTab::Load(const SubmitterMission &mission)
{
    SubmitterTab::Load(mission);
    UpdateLastRunLabel(mission.LastRunDate);
    Fill(m_download.ProgressList(), mission.ProgressList);
    Fill(m_download.FailedList(), mission.FailedList);
}

void SubmitterResultsTab::Save(SubmitterMission &mission) const
{
    SubmitterTab::Save(mission);
    mission.ProgressList = m_download.ProgressList().Texts();
    mission.FailedList = m_download.FailedList().Texts();
}
