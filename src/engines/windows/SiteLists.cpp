#include "engines/windows/SiteLists.h"

#include "controls/Layouts.h"
#include "controls/LinkLabel.h"
#include "core/GlobalModule.h"
#include "core/SiteDefinition.h"
#include "engines/windows/EngineList.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/HelpTopics.h"

#include <QHBoxLayout>

using namespace Qt::StringLiterals;

namespace {
const QString PreferredKey = u"SubmitterPreferredEngines"_s;
}

void SiteLists::Fill(EngineList *list, const QString &sites)
{
    list->InitEngines(sites, GlobalModule::UserStore.GetText(PreferredKey),
                      SiteDefinition().Text(u"EngineTypes"));
}

void SiteLists::StorePreferred(const EngineList *list)
{
    QStringList preferred = GlobalModule::UserStore.GetText(PreferredKey).split(u',', Qt::SkipEmptyParts);
    preferred.removeIf([list](const QString &site) { return list->IsInList(site); });
    preferred += list->PreferredEngines().split(u',', Qt::SkipEmptyParts);
    GlobalModule::UserStore.SetValue(PreferredKey, preferred.join(u','));
}

QHBoxLayout *SiteLists::StarNote(int questionTextNumber, int linkTextNumber, int helpTopic)
{
    auto *star = Named(new QLabel, u"Image1"_s);
    star->setPixmap(EngineList::SubItemStar().pixmap(QSize(16, 16), star->devicePixelRatio()));
    auto *link = Named(new LinkLabel, u"lblStarMeaning"_s);
    link->SetText(CommonModule::GetLocalizedText(linkTextNumber, u"Click here..."_s), true);
    link->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    ConnectHandler(link, &LinkLabel::Click, link, [helpTopic] { HelpTopics::Show(helpTopic); });

    auto *row = new QHBoxLayout;
    row->addWidget(star);
    row->addWidget(Named(new QLabel(u"-- What does this mean?"_s), u"Label4"_s, questionTextNumber));
    row->addWidget(link);
    row->addStretch(1);
    return row;
}
