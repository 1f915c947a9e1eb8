#include "download/windows/LastRunPanel.h"

#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "core/UpdateSite.h"
#include "download/Download.h"
#include "download/windows/DownloadLists.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {
void Fill(SearchLines &list, const QStringList &lines)
{
    list.Clear();
    for (const QString &line : lines) {
        if (!line.isEmpty())
            list.Add(line);
    }
}
} // namespace

LastRunPanel::LastRunPanel(Download &download, const Setup &setup)
    : m_download(download)
    , m_running(setup.Running)
    , m_idle(setup.Idle)
    , LastRunLabel(Named(new QLabel, u"LastRunLabel"_s))
    , UpdateCheck(Named(new QCheckBox(u"Check for latest Rankora &update."_s), u"UpdateCheck"_s, 25270))
    , Download1(Named(new DownloadLists(download), u"Download1"_s))
    , fraRetries(Named(new QWidget, u"fraRetries"_s))
{
    LastRunLabel->setTextFormat(Qt::PlainText);
    QHBoxLayout *lastRun = BoxRow(LastRunLabel, {UpdateCheck, setup.ResultsButton});
    lastRun->insertWidget(0, Named(new QLabel(u"Last Run:"_s), u"LastRunLabelLabel"_s, 25272));
    fraRetries->setLayout(SentenceRow({
        Named(LabelFor(setup.RetryText, setup.RetryCaption), u"WaitOneLabel"_s),
        setup.RetryText,
        Named(LabelFor(setup.WaitText, u"times waiting"_s), u"WaitTwoLabel"_s, 25274),
        setup.WaitText,
        Named(new QLabel(u"seconds each time."_s), u"WaitThreeLabel"_s, 25275),
    }));

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addLayout(lastRun);
    layout->addWidget(Download1, 1);
    layout->addWidget(fraRetries);
    setFocusProxy(Download1);
    UpdateCheck->setVisible(UpdateSite::ChecksAreOn());
    UpdateCheck->setChecked(UpdateSite::HasIntervalPassed());
}

void LastRunPanel::ShowLastRun(const QString &when)
{
    LastRunLabel->setText(when.isEmpty() ? GlobalModule::MissionNotRunText : when);
}

void LastRunPanel::ShowLines(const QStringList &progress, const QStringList &failed)
{
    Fill(m_download.ProgressList(), progress);
    Fill(m_download.FailedList(), failed);
}

QStringList LastRunPanel::ProgressLines() const
{
    return m_download.ProgressList().Texts();
}

QStringList LastRunPanel::FailedLines() const
{
    return m_download.FailedList().Texts();
}

void LastRunPanel::SetRunning(bool running)
{
    const Captions &captions = running ? m_running : m_idle;
    Download1->SetProgressCaption(captions.Progress);
    Download1->SetFailedCaption(captions.Failed);
    fraRetries->setEnabled(!running);
    UpdateCheck->setEnabled(!running);
}

bool LastRunPanel::WantsUpdateCheck() const
{
    return UpdateCheck->isChecked();
}
