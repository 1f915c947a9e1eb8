#include "critic/windows/PageSetupTab.h"

#include "controls/FocusWatch.h"
#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "critic/PageRules.h"
#include "critic/windows/PageFiles.h"
#include "engines/URLModule.h"
#include "missions/SiteAddresses.h"
#include "missions/windows/DomainBox.h"
#include "platform/ConnectHandler.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

PageSetupTab::PageSetupTab()
    : ComboDomainName(Named(new DomainBox(true), u"ComboDomainName"_s))
    , TextPage(AddTrimmedBox(u"TextPage"_s, &CriticMission::PageName))
    , ChkAddtoUploadMgr(AddCheckBox(u"ChkAddtoUploadMgr"_s,
                                    u"Add page to Upload Manager's changed file list."_s, 23317,
                                    &CriticMission::AddtoUploadMgr))
{
    auto *cmdManageDomains = Named(new QPushButton(u"Manage Domains..."_s), u"cmdManageDomains"_s, 23318);
    auto *CmdSelectfile = Named(new QPushButton(u"Select..."_s), u"CmdSelectfile"_s, 23320);
    TextPage->setPlaceholderText(u"index.htm, a whole address, or a file on this computer"_s);
    setFocusProxy(ComboDomainName);

    QVBoxLayout *page = PageLayout(this);
    page->addWidget(Named(
        Paragraph(
            u"The Zara Veveda will analyze any Web page, provide a wealth of statistics, and then offer "
            "valuable advice on how to modify your page to improve your search positions.  Following "
            "this advice can often bring thousands of new visitors to your site!"_s),
        u"Label5"_s, 23325));
    QVBoxLayout *site = AddGroup(page, u"fraDomain"_s);
    site->addWidget(
        Named(LabelFor(ComboDomainName, u"Domain Name for the page to be analyzed:"_s), u"Label9"_s, 23321));
    site->addLayout(BoxRow(ComboDomainName, {cmdManageDomains}));
    site->addWidget(Hint(u"If your site uses https://, begin with it: https://www.example.com"_s));
    QVBoxLayout *file = AddGroup(page, u"fraPage"_s);
    file->addWidget(
        Named(LabelFor(TextPage,
                       u"Enter a page name found at the above domain OR select a local file to analyze:"_s),
              u"Label4"_s, 23324));
    file->addLayout(BoxRow(TextPage, {CmdSelectfile}));
    file->addWidget(ChkAddtoUploadMgr);
    page->addStretch();

    connect(ComboDomainName, &QComboBox::currentTextChanged, this, &EditedPage::Changed);
    connect(this, &EditedPage::Changed, this, &PageSetupTab::UpdateUploadBox);
    ConnectHandler(ComboDomainName, &ComboBox::LostFocus, this, &PageSetupTab::ProposePage);
    ConnectHandler(new FocusWatch(TextPage), &FocusWatch::LostFocus, this, [this] {
        ProposePage();
        FormatPagename();
    });
    ConnectHandler(cmdManageDomains, &QPushButton::clicked, ComboDomainName, &DomainBox::MANAGEDOMAINS);
    ConnectHandler(CmdSelectfile, &QPushButton::clicked, this, &PageSetupTab::CmdSelectfile_Click);
}

void PageSetupTab::Load(const CriticMission &mission)
{
    ComboDomainName->SetText(mission.DomainName);
    CriticTab::Load(mission);
    UpdateUploadBox();
}

void PageSetupTab::Save(CriticMission &mission) const
{
    mission.DomainName = ComboDomainName->Text().trimmed();
    CriticTab::Save(mission);
}

void PageSetupTab::FormatPagename()
{
    TidyDomain();
    if (!ComboDomainName->Text().isEmpty())
        SetWholeText(TextPage, PageRules::FormatPagename(TextPage->text(), Site()));
}

QString PageSetupTab::Site() const
{
    return GlobalModule::EnsureHttpPrefix(
        MissionModule::WithKnownScheme(MissionModule::FirstDomain(ComboDomainName->Text())));
}

void PageSetupTab::TidyDomain()
{
    const QString typed = ComboDomainName->Text().trimmed();
    MissionModule::RememberSchemes(typed);
    ComboDomainName->SetText(MissionModule::SiteAddresses(typed));
}

/// Passing through the boxes is no edit.
void PageSetupTab::ProposePage()
{
    TidyDomain();
    const QSignalBlocker noEdit(this);
    if (TextPage->text().isEmpty() && !ComboDomainName->Text().isEmpty())
        TextPage->setText(URLModule::HasPageExtension(Site())
                              ? Site()
                              : Site() + u'/'); // after a click into the box, a name is typed behind it
}

void PageSetupTab::UpdateUploadBox()
{
    const bool queues =
        PageRules::IsLocal(TextPage->text().trimmed()) && !ComboDomainName->Text().trimmed().isEmpty();
    ChkAddtoUploadMgr->setEnabled(queues);
    if (!queues)
        ChkAddtoUploadMgr->setChecked(false);
}

void PageSetupTab::CmdSelectfile_Click()
{
    const QString path = DOCHOOSE(this, u"LastPagePath", TextPage->text().trimmed());
    if (!path.isEmpty())
        emit FileChosen(path);
    if (!path.isEmpty() && ChkAddtoUploadMgr->isEnabled())
        ChkAddtoUploadMgr->setFocus();
    else
        TextPage->setFocus();
}
