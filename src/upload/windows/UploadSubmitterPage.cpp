#include "upload/windows/UploadSubmitterPage.h"

#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;

UploadSubmitterPage::UploadSubmitterPage()
    : chkPrepareSubmitFiles(AddCheckBox(u"chkPrepareSubmitFiles"_s,
                                        u"Prepare Submitter Reports for uploading."_s, 0,
                                        &UploadMission::PrepareSubmitFiles))
    , txtSubmitDirectory(AddTextBox(u"txtSubmitDirectory"_s, &UploadMission::SubmitDirectory))
    , chkRemoveSubmitArchives(AddCheckBox(u"chkRemoveSubmitArchives"_s,
                                          u"Remove archived reports and links"_s, 0,
                                          &UploadMission::RemoveSubmitArchives))
    , chkRemoveActualSubmitResults(AddCheckBox(u"chkRemoveActualSubmitResults"_s,
                                               u"Remove actual submission result links and files"_s, 0,
                                               &UploadMission::RemoveActualSubmitResults))
{
    QLabel *label = LabelAbove(txtSubmitDirectory,
                               u"Select the Submitter report results directory to prepare and upload:"_s);
    auto *cmdSelectSubmitDir = Named(new QPushButton(u"Select..."_s), u"cmdSelectSubmitDir"_s);

    QVBoxLayout *layout = PageLayout(this);
    layout->setSpacing(6);
    layout->addWidget(
        Named(Paragraph(u"If you're providing Search Engine Positioning services, you may wish to "
                        "upload the Submission reports to your Web site so they can view your work. "
                        "The options below will remove certain links which do not apply to the "
                        "client so the pages are suitable for viewing on the Web."_s),
              u"lblUploadSubmitInfo"_s, 9265));
    layout->addSpacing(6);
    layout->addWidget(chkPrepareSubmitFiles);
    layout->addWidget(label);
    layout->addLayout(BoxRow(txtSubmitDirectory, {cmdSelectSubmitDir}));
    layout->addWidget(chkRemoveSubmitArchives);
    layout->addWidget(chkRemoveActualSubmitResults);
    layout->addStretch();

    EnableWith(chkPrepareSubmitFiles,
               {label, txtSubmitDirectory, cmdSelectSubmitDir, chkRemoveSubmitArchives,
                chkRemoveActualSubmitResults});
    ConnectHandler(chkPrepareSubmitFiles, &QCheckBox::clicked, this,
                   &UploadSubmitterPage::chkPrepareSubmitFiles_Click);
    ConnectHandler(cmdSelectSubmitDir, &QPushButton::clicked, this, [this] {
        BrowseInto(txtSubmitDirectory, GlobalModule::SubmitterResultsDir,
                   CommonModule::GetLocalizedText(9175, u"Select Location of Report Files."_s));
    });
}

QWidget *UploadSubmitterPage::ControlFor(UploadField field) const
{
    return field == UploadField::SubmitDirectory ? txtSubmitDirectory : nullptr;
}

void UploadSubmitterPage::Preset(const QString &folder)
{
    txtSubmitDirectory->setText(folder);
    chkPrepareSubmitFiles->setChecked(true);
    chkPrepareSubmitFiles_Click();
}

void UploadSubmitterPage::chkPrepareSubmitFiles_Click()
{
    chkRemoveSubmitArchives->setChecked(true);
    chkRemoveActualSubmitResults->setChecked(true);
}
