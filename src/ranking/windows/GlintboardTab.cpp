#include "ranking/windows/GlintboardTab.h"

#include "controls/Layouts.h"
#include "core/CCompanyInfo.h"
#include "missions/MissionSlots.h"
#include "platform/ConnectHandler.h"

#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
QString InstallationHint()
{
    const QString hint =
        u"To see the data in Glintboards, you need to install them. Any SQL tool reads it without."_s;
    if (CCompanyInfo::WebSite().isEmpty() || CResellerInfo::IsConfigured())
        return hint; // the Help menu has no such entry then
    return hint
        + u" To check the system requirements for running Glintboards or to install the software, select "
          "Rankora Website > Glintboards Area from the Help menu."_s;
}
} // namespace

GlintboardTab::GlintboardTab()
    : chkExportToGlintboard(
        Named(new QGroupBox(u"Export to Glintboards when mission completes"_s), u"chkExportToGlintboard"_s))
    , txtGlintboardDataStoreLocation(
          AddTextBox(u"txtGlintboardDataStoreLocation"_s, &MissionDataType::txtGBDataStoreLocation, 255))
{
    auto *cmdGlintboardDataStoreLocation =
        Named(new QPushButton(u"Se&lect..."_s), u"cmdGlintboardDataStoreLocation"_s, 25184);

    auto *group = new QVBoxLayout(chkExportToGlintboard);
    group->addWidget(Named(LabelFor(txtGlintboardDataStoreLocation, u"Glintboards data location:"_s),
                           u"lblGlintboardDataStoreLocation"_s));
    group->addLayout(BoxRow(txtGlintboardDataStoreLocation, {cmdGlintboardDataStoreLocation}));
    chkExportToGlintboard->setCheckable(true);

    QVBoxLayout *page = PageLayout(this);
    page->addWidget(Named(Paragraph(u"You can export search engine rankings into Loglumen Glintboards.  They "
                                    "are loaded into a data store of SQLite databases."_s),
                          u"lblGlintboardMessage"_s));
    page->addWidget(chkExportToGlintboard);
    page->addWidget(Named(Hint(InstallationHint()), u"Label2"_s));
    page->addStretch();

    connect(chkExportToGlintboard, &QGroupBox::toggled, this, &MissionTab::Changed);
    ConnectHandler(cmdGlintboardDataStoreLocation, &QPushButton::clicked, this,
                   &GlintboardTab::cmdGlintboardDataStoreLocation_Click);
}

void GlintboardTab::Load(const MissionDataType &mission)
{
    MissionTab::Load(mission);
    chkExportToGlintboard->setChecked(mission.chkExportToGlintboard != 0);
}

void GlintboardTab::Save(MissionDataType &mission) const
{
    MissionTab::Save(mission);
    mission.chkExportToGlintboard = chkExportToGlintboard->isChecked();
}

void GlintboardTab::cmdGlintboardDataStoreLocation_Click()
{
    const QString start = txtGlintboardDataStoreLocation->text();
    BrowseInto(txtGlintboardDataStoreLocation,
               start.isEmpty() ? MissionModule::DefaultExportDataStoreFolder() : start,
               u"Select Glintboards data location:"_s);
}
