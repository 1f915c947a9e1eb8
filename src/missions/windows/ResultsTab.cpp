#include "missions/windows/ResultsTab.h"

#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "download/Download.h"
#include "download/windows/DownloadLists.h"
#include "platform/CommonModule.h"
#include "platform/DateFormat.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
void ShowLines(SearchLines &list, const QStringList &lines)
{
    list.Clear();
    for (const QString &line : lines) {
        if (!line.isEmpty())
            list.Add(line);
    }
}
} // namespace

ResultsTab::ResultsTab(Download &download)
    : chkSummary(AddCheckBox(u"chkSummary"_s, u"Summary"_s, 25258, &MissionDataType::chkSummary))
    , chkVisStats(
          AddCheckBox(u"chkVisStats"_s, u"&Visibility Statistics"_s, 25260, &MissionDataType::chkVisStats))
    , ResultsButton(Named(new QPushButton(u"&Results"_s), u"ResultsButton"_s, 25261))
    , m_download(download)
    , LastRunLabel(Named(new QLabel, u"LastRunLabel"_s))
    , Download1(Named(new DownloadLists(download), u"Download1"_s))
    , fraRetries(Named(new QWidget, u"fraRetries"_s))
    , Frame1(Named(new QGroupBox(u"Reports: "_s), u"Frame1"_s))
{
    LastRunLabel->setTextFormat(Qt::PlainText);
    BuildRetries();
    BuildReports();
    setFocusProxy(Download1);

    QHBoxLayout *lastRun = BoxRow(LastRunLabel, {ResultsButton});
    lastRun->insertWidget(0, Named(new QLabel(u"Last Run:"_s), u"LastRunLabelLabel"_s, 25272));
    QVBoxLayout *page = PageLayout(this);
    page->setSpacing(8);
    page->addLayout(lastRun);
    page->addWidget(Download1, 1);
    page->addWidget(fraRetries);
    page->addWidget(Frame1);
}

void ResultsTab::BuildRetries()
{
    QLineEdit *RetryText = AddNumberBox(u"RetryText"_s, &MissionDataType::RetryNumber, 2);
    QLineEdit *WaitText = AddNumberBox(u"WaitText"_s, &MissionDataType::RetryTime, 2);
    fraRetries->setLayout(SentenceRow({
        Named(LabelFor(RetryText, u"If any searches do not complete, retry "_s), u"WaitOneLabel"_s, 25273),
        RetryText,
        Named(LabelFor(WaitText, u"times waiting"_s), u"WaitTwoLabel"_s, 25274),
        WaitText,
        Named(new QLabel(u"seconds each time."_s), u"WaitThreeLabel"_s, 25275),
    }));
}

void ResultsTab::BuildReports()
{
    using Mission = MissionDataType;
    const QList<QCheckBox *> reports{
        AddCheckBox(u"chkConcise"_s, u"Engine Summary"_s, 25265, &Mission::chkConcise),
        chkSummary,
        chkVisStats,
        AddCheckBox(u"chkAlert"_s, u"&Alert!"_s, 25266, &Mission::chkAlert),
        AddCheckBox(u"chkKeywordSummary"_s, u"Keyword Summary"_s, 0, &Mission::chkKeywordSummary),
        AddCheckBox(u"chkPageKeyword"_s, u"Page/Keyword"_s, 25262, &Mission::chkPageKeyword),
        AddCheckBox(u"chkURLVer"_s, u"URL Verification"_s, 25256, &Mission::chkURLVer),
        AddCheckBox(u"chkLog"_s, u"Log"_s, 25257, &Mission::chkLog),
        AddCheckBox(u"chkDetail"_s, u"Detail"_s, 25259, &Mission::chkDetail),
        AddCheckBox(u"chkCompetitive"_s, u"Competitive"_s, 25263, &Mission::chkCompetitive),
        AddCheckBox(u"chkTrend"_s, u"&Trend"_s, 25267, &Mission::chkTrend),
    };
    constexpr int Columns = 4;
    auto *grid = new QGridLayout(Frame1);
    grid->setVerticalSpacing(4);
    for (int i = 0; i < reports.size(); ++i)
        grid->addWidget(reports[i], i / Columns, i % Columns);
}

void ResultsTab::Load(const MissionDataType &mission)
{
    MissionTab::Load(mission);
    ShowLastRun(mission.LastRunDate);
    ShowLines(m_download.ProgressList(), mission.EnginesCompleted);
    ShowLines(m_download.FailedList(), mission.EnginesFailed);
}

void ResultsTab::Save(MissionDataType &mission) const
{
    MissionTab::Save(mission);
    mission.EnginesCompleted = m_download.ProgressList().Texts();
    mission.EnginesFailed = m_download.FailedList().Texts();
}

void ResultsTab::ShowLastRun(double date)
{
    LastRunLabel->setText(date == 0 ? GlobalModule::MissionNotRunText
                                    : Dates::Format(date, u"Long Date"_s) + u"  "_s
                                  + Dates::Format(date, u"Medium Time"_s));
}

void ResultsTab::SetRunning(bool running)
{
    fraRetries->setEnabled(!running);
    Frame1->setEnabled(!running);
    Download1->SetProgressCaption(running ? GetLocalizedText(9638, u"Searches in Progress:"_s)
                                          : GetLocalizedText(3701, u"Last Search Status:"_s));
    Download1->SetFailedCaption(running ? GetLocalizedText(9639, u"Failed searches pending retry:"_s)
                                        : GetLocalizedText(3700, u"Last Failed Searches:"_s));
}
