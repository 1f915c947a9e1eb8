#include "ranking/windows/KeywordsTab.h"

#include "controls/Layouts.h"
#include "controls/TextBox.h"
#include "keywords/windows/KeywordBasket.h"
#include "missions/SiteAddresses.h"
#include "missions/UserDomains.h"

#include <QVBoxLayout>

using namespace Qt::StringLiterals;

KeywordsTab::KeywordsTab()
    : KeywordBasket1(Named(new KeywordBasket, u"KeywordBasket1"_s))
{
    PageLayout(this)->addWidget(KeywordBasket1);
    setFocusProxy(KeywordBasket1->KeywordsControl());
    connect(KeywordBasket1, &KeywordBasket::StatusChange, this, &MissionTab::Changed);
}

void KeywordsTab::Load(const MissionDataType &mission)
{
    SetDomains(mission.DomainName);
    // SetKeywords would part a single keyword at its comma.
    qobject_cast<TextBox *>(KeywordBasket1->KeywordsControl())->SetText(mission.SearchKeywords);
    KeywordBasket1->SetReporterKeywordsChecked(mission.SearchKeywordsCheck != 0);
}

void KeywordsTab::Save(MissionDataType &mission) const
{
    mission.SearchKeywords = KeywordBasket1->KeywordLines();
    mission.SearchKeywordsCheck = KeywordBasket1->ReporterKeywordsChecked();
}

void KeywordsTab::SetDomains(const QString &domains)
{
    KeywordBasket1->SetMetaTagImportURL(MissionModule::WithKnownScheme(MissionModule::FirstDomain(domains)));
}
