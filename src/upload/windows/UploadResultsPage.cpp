#include "upload/windows/UploadResultsPage.h"

#include "controls/Layouts.h"
#include "controls/TextBox.h"
#include "ftp/windows/ResultsTextbox.h"
#include "platform/CommonModule.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
QString CaptionBeforeResults()
{
    return GetLocalizedText(25570, u"The Upload Manager status and results will be displayed below:"_s);
}
} // namespace

UploadResultsPage::UploadResultsPage()
    : cmdAddSubmitter(Named(new QPushButton(u"Add Pages to Submitter..."_s), u"cmdAddSubmitter"_s, 25568))
    , lblFTPResults(Named(Paragraph(CaptionBeforeResults()), u"lblFTPResults"_s))
    , txtFTPResults(Named(new TextBox, u"txtFTPResults"_s))
    , m_log(new ResultsTextbox(txtFTPResults))
{
    lblFTPResults->setTextFormat(Qt::PlainText);
    txtFTPResults->setAccessibleName(u"Results"_s);
    txtFTPResults->setReadOnly(true);
    txtFTPResults->setLineWrapMode(QPlainTextEdit::NoWrap);
    setFocusProxy(txtFTPResults);

    auto *advice = Named(new QLabel(u"Once you've uploaded your files, you may want to submit them."_s),
                         u"lblSubmitAdvice"_s, 25571);
    advice->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    QVBoxLayout *layout = PageLayout(this);
    layout->setSpacing(6);
    layout->addWidget(lblFTPResults);
    layout->addWidget(txtFTPResults, 1);
    layout->addLayout(BoxRow(advice, {cmdAddSubmitter}));
}

void UploadResultsPage::Load(const UploadMission &mission)
{
    txtFTPResults->SetText(mission.FTPLog);
    if (!mission.FTPLogDesc.isEmpty())
        lblFTPResults->setText(mission.FTPLogDesc);
}

void UploadResultsPage::Save(UploadMission &mission) const
{
    mission.FTPLog = txtFTPResults->Text();
    mission.FTPLogDesc = lblFTPResults->text();
}

FtpLog &UploadResultsPage::BeginLog()
{
    txtFTPResults->clear();
    lblFTPResults->setText(CaptionBeforeResults());
    return *m_log;
}

void UploadResultsPage::EndLog()
{
    lblFTPResults->setText(GetLocalizedText(9249, u"The results of the last mission on %1"_s,
                                            {{u"%1"_s, Dates::Format(Dates::Now(), u"General Date"_s)}}));
}
