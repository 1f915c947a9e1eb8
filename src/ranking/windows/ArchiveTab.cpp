#include "ranking/windows/ArchiveTab.h"

#include "controls/Layouts.h"
#include "missions/MissionNaming.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

ArchiveTab::ArchiveTab(std::function<QString()> title)
    : ArchiveCheck(AddCheckBox(
        u"ArchiveCheck"_s,
        u"&Archive prior day's Summary, Detail, Engine Summary, and Log Reports for later reference."_s,
        25168, &MissionDataType::StoreData))
    , ResultsDirText(AddTextBox(u"ResultsDirText"_s, &MissionDataType::OutputPath))
    , m_title(std::move(title))
{
    auto *ResultsDirButton = Named(new QPushButton(u"Se&lect..."_s), u"ResultsDirButton"_s, 25165);

    QVBoxLayout *page = PageLayout(this);
    QVBoxLayout *group = AddGroup(page, u"fraArchiveOptions"_s, u"Archive Options:"_s);
    Named(group->parentWidget(), u"fraArchiveOptions"_s, 25162);
    group->addWidget(ArchiveCheck);
    group->addWidget(
        AddCheckBox(u"ArchiveCheck2"_s,
                    u"Archive prior day's actual, &unformatted search results (Normally not necessary)."_s,
                    25167, &MissionDataType::StoreData2));
    group->addWidget(
        Named(LabelAbove(ResultsDirText, u"Output results to &directory: "_s), u"ResultsDirLabel"_s, 25169));
    group->addLayout(BoxRow(ResultsDirText, {ResultsDirButton}));
    group->addWidget(AddCheckBox(
        u"chkCleanUp"_s, u"Delete actual results files after reports are generated to save disk space."_s,
        25164, &MissionDataType::chkCleanUp));
    page->addStretch();

    ConnectHandler(ResultsDirButton, &QPushButton::clicked, this, &ArchiveTab::ResultsDirButton_Click);
}

QString ArchiveTab::ResultsFolder() const
{
    return MissionModule::CleanResultsFolder(ResultsDirText->text());
}

void ArchiveTab::ShowResultsFolder(const QString &folder)
{
    const QSignalBlocker noEdit(this);
    SetWholeText(ResultsDirText, folder);
}

void ArchiveTab::ResultsDirButton_Click()
{
    const QString start = ResultsFolder();
    BrowseInto(
        ResultsDirText, start.isEmpty() ? AppInfo::ProgramFolder() : start,
        CommonModule::GetLocalizedText(9868, u"Select results directory for %1:"_s, {{u"%1"_s, m_title()}}));
}
