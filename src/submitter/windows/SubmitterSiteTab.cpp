#include "submitter/windows/SubmitterSiteTab.h"

#include "controls/Layouts.h"
#include "controls/LinkLabel.h"
#include "core/GlobalModule.h"
#include "core/windows/MainFormHost.h"
#include "engines/URLModule.h"
#include "missions/SiteAddresses.h"
#include "missions/windows/DomainBox.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/HelpTopics.h"
#include "submitter/modSubmitter.h"

#include <QGridLayout>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
LinkLabel *HelpLink(const QString &name, const QString &text, int topic)
{
    auto *link = Named(new LinkLabel, name);
    link->SetText(text, true);
    link->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    ConnectHandler(link, &LinkLabel::Click, link, [topic] { HelpTopics::Show(topic); });
    return link;
}

void AddIntroduction(QVBoxLayout *layout)
{
    layout->addWidget(Named(
        Paragraph(u"Rankora can easily submit your pages to the major search engines so they are aware of "
                  "your new Web site or new Web pages. Click below for what makes Rankora's Submitter "
                  "better, or tips on when and how to submit."_s),
        u"NewMissionLabel"_s, 12063));
    layout->addLayout(SentenceRow(
        {new QLabel(u"Common questions:"_s), HelpLink(u"cmdWhyUse"_s, u"Why use this Submitter?"_s, 310),
         new QLabel(u"-"_s), HelpLink(u"cmdWhenSubmit"_s, u"When do I submit?"_s, 317)}));
}
} // namespace

SubmitterSiteTab::SubmitterSiteTab()
    : cboDomain(Named(new DomainBox, u"cboDomain"_s))
    , txtName(AddTrimmedBox(u"txtName"_s, &SubmitterMission::Name))
{
    Named(this, u"picWebsiteTab"_s);
    QVBoxLayout *layout = PageLayout(this);
    AddDomain(layout);
    AddPrimaryInformation(layout);
    if (modSubmitter::Engines().isEmpty())
        AddNoSitesNotice(layout);
    else
        AddIntroduction(layout);
    layout->addStretch();
}

void SubmitterSiteTab::AddDomain(QVBoxLayout *layout)
{
    auto *cmdManageDomains = Named(new QPushButton(u"Manage &Domains..."_s), u"cmdManageDomains"_s);
    auto *cmdUploadManager = Named(new QPushButton(u"&Upload Manager..."_s), u"cmdUploadManager"_s);
    QVBoxLayout *group = AddGroup(layout, u"fraDomain"_s);
    group->addWidget(LabelFor(
        cboDomain, u"Enter the Web Site where the pages you wish to submit reside: (www.example.com)"_s));
    group->addLayout(BoxRow(cboDomain, {cmdManageDomains, cmdUploadManager}));
    group->addWidget(Hint(u"If your site uses https://, begin with it: https://www.example.com"_s));
    group->addWidget(Paragraph(u"<b>Important:</b> Make sure you have uploaded the pages to the above domain "
                               "BEFORE submitting them."_s));

    connect(cboDomain, &ComboBox::Change, this, &SubmitterTab::Changed);
    // The user's list holds domains without their scheme.
    ConnectHandler(cboDomain, &ComboBox::Click, this, [this] {
        cboDomain->SetText(MissionModule::WithKnownScheme(cboDomain->Text()));
        emit Changed();
    });
    ConnectHandler(cmdManageDomains, &QPushButton::clicked, this, [this] {
        cboDomain->MANAGEDOMAINS();
        cboDomain->SetText(MissionModule::WithKnownScheme(cboDomain->Text()));
    });
    ConnectHandler(cmdUploadManager, &QPushButton::clicked, this,
                   [] { MainFormHost::Current().NewMission(MissionType::UploadManager); });
}

void SubmitterSiteTab::AddPrimaryInformation(QVBoxLayout *layout)
{
    QVBoxLayout *group = AddGroup(layout, u"Frame3"_s, u"Primary Submission Information Required:"_s);
    group->addLayout(FieldGrid(
        {{u"Contact Name:"_s, txtName},
         {u"*E-mail:"_s, AddTrimmedBox(u"txtEmail"_s, &SubmitterMission::Email)},
         {u"Country:"_s, AddChoice(u"cboCountry"_s, u"CountryList", &SubmitterMission::Country)},
         {u"Language:"_s, AddChoice(u"cboLanguage"_s, u"LanguageList", &SubmitterMission::Language)}}));
    group->addWidget(Named(Hint(SiteDefinition().Text(u"EmailNotesLabel")), u"lblEmailNote"_s));
}

/// The pages are submitted below it, so the name of one does not belong there.
QString SubmitterSiteTab::Domain() const
{
    const QString text = cboDomain->Text().trimmed();
    if (MissionModule::NamesSeveralSites(text))
        return text;
    const QString domain = MissionModule::FirstDomain(text);
    return URLModule::HasPageExtension(MissionModule::BareAddresses(domain))
        ? domain.first(domain.lastIndexOf(u'/'))
        : domain;
}

void SubmitterSiteTab::Load(const SubmitterMission &mission)
{
    SubmitterTab::Load(mission);
    cboDomain->SetText(mission.Domain);
}

void SubmitterSiteTab::Save(SubmitterMission &mission) const
{
    SubmitterTab::Save(mission);
    mission.Domain = Domain();
}

std::optional<SubmitterProblem> SubmitterSiteTab::Check(const SubmitterPages &)
{
    txtName->setText(txtName->text().trimmed());
    if (!txtName->text().isEmpty())
        return std::nullopt;
    return SubmitterProblem{
        GetLocalizedText(11903, u"You must enter a contact name because some engines require it."_s),
        txtName};
}
