#include "ranking/windows/UrlsTab.h"

#include "controls/Layouts.h"
#include "missions/SiteAddresses.h"
#include "missions/VerifiedUrls.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "ranking/windows/UrlSources.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr int LongestUniqueText = 60;
constexpr int ShownUrlWidth = 300;
} // namespace

UrlsTab::UrlsTab(std::function<QString()> domains, std::function<QString()> resultsFolder)
    : m_domains(std::move(domains))
    , m_resultsFolder(std::move(resultsFolder))
    , txtURL(Named(new QLineEdit, u"txtURL"_s))
    , cmdAdd(Named(new QPushButton(u"&Add"_s), u"cmdAdd"_s, 25233))
    , lstURLs(Named(new QListWidget, u"lstURLs"_s))
    , cmdRemove(Named(new QPushButton(u"&Remove"_s), u"cmdRemove"_s, 25234))
    , cmdRemoveAll(Named(new QPushButton(u"Rem&ove All"_s), u"cmdRemoveAll"_s, 25229))
    , cmdLoadURLsFromSubmitter(
          Named(new QPushButton(u"&Load URLs from Submitter..."_s), u"cmdLoadURLsFromSubmitter"_s, 25230))
    , lblURL2(Named(Paragraph({}), u"lblURL2"_s))
    , txtUniqueText(Named(new QLineEdit, u"txtUniqueText"_s))
    , cmdSelectText(Named(new QPushButton(u"Select Te&xt"_s), u"cmdSelectText"_s, 25232))
    , SearchURLCheck(AddCheckBox(u"SearchURLCheck"_s, u"Search for these &URLs"_s, 25238,
                                 &MissionDataType::SearchURLsCheck))
{
    txtUniqueText->setMaxLength(LongestUniqueText);
    lblURL2->setTextFormat(Qt::PlainText);
    BuildPage();
    txtURL_Change();

    ConnectHandler(txtURL, &QLineEdit::textChanged, this, &UrlsTab::txtURL_Change);
    ConnectHandler(txtURL, &QLineEdit::returnPressed, this, &UrlsTab::cmdAdd_Click);
    ConnectHandler(txtUniqueText, &QLineEdit::textChanged, this, &UrlsTab::txtUniqueText_Change);
    ConnectHandler(lstURLs, &QListWidget::currentRowChanged, this, &UrlsTab::DisplayUniqueText);
    ConnectHandler(cmdAdd, &QPushButton::clicked, this, &UrlsTab::cmdAdd_Click);
    ConnectHandler(cmdRemove, &QPushButton::clicked, this, &UrlsTab::cmdRemove_Click);
    ConnectHandler(cmdRemoveAll, &QPushButton::clicked, this, &UrlsTab::cmdRemoveAll_Click);
    ConnectHandler(cmdSelectText, &QPushButton::clicked, this, &UrlsTab::cmdSelectText_Click);
    ConnectHandler(cmdLoadURLsFromSubmitter, &QPushButton::clicked, this,
                   &UrlsTab::cmdLoadURLsFromSubmitter_Click);
}

void UrlsTab::BuildPage()
{
    QVBoxLayout *page = PageLayout(this);
    page->setSpacing(6);
    QLabel *lblURL =
        Named(Paragraph(u"Enter any page names that reside at the domain you selected on tab 1 that "
                        "you want to verify currently appears in the search engine index."_s),
              u"lblURL"_s, 9927);
    lblURL->setBuddy(txtURL);
    NameFor(lstURLs, u"Pages to verify"_s);
    page->addWidget(lblURL);

    auto *list = new QGridLayout;
    page->addLayout(list, 1);
    lstURLs->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
    list->addWidget(txtURL, 0, 0);
    list->addWidget(cmdAdd, 0, 1);
    list->addWidget(lstURLs, 1, 0, 3, 1);
    list->addWidget(cmdRemove, 1, 1);
    list->addWidget(cmdRemoveAll, 2, 1);
    list->setRowStretch(3, 1);

    auto *submitted = new QHBoxLayout;
    page->addLayout(submitted);
    submitted->addWidget(cmdLoadURLsFromSubmitter);
    submitted->addWidget(
        Named(Hint(u"<-- Auto-verify all submitted pages."_s), u"lblLoadUrlsFromSubmitterLabel"_s, 25239), 1);

    page->addSpacing(4);
    page->addWidget(lblURL2);
    QHBoxLayout *uniqueText = BoxRow(txtUniqueText, {cmdSelectText});
    uniqueText->insertWidget(0, Named(LabelFor(txtUniqueText, u"Unique Text:*"_s), u"Label17"_s, 25240));
    page->addLayout(uniqueText);
    page->addWidget(Named(Hint(u"* Tip:  Choose a short sentence/phrase of text on your page which does NOT "
                               "include any HTML tags. Make sure individual words are complete and not "
                               "truncated."_s),
                          u"lblTipUniqueText"_s, 25241));

    auto *searches = new QHBoxLayout;
    page->addLayout(searches);
    searches->setSpacing(24);
    searches->addWidget(SearchURLCheck);
    searches->addWidget(AddCheckBox(u"SearchURLCheck2"_s, u"Report whether ANY page on my site is indexed."_s,
                                    25236, &MissionDataType::SearchURLsCheck2));
    searches->addStretch();
}

void UrlsTab::Load(const MissionDataType &mission)
{
    lstURLs->clear();
    for (const auto &[url, text] : MissionModule::VerifiedUrls(mission)) {
        lstURLs->addItem(url);
        m_URLUniqueTexts.insert(url, text);
    }
    MissionTab::Load(mission);
    SelectUrl(0);
}

void UrlsTab::Save(MissionDataType &mission) const
{
    MissionTab::Save(mission);
    QList<URLUniqueText> urls;
    for (int row = 0; row < lstURLs->count(); ++row) {
        const QString url = lstURLs->item(row)->text();
        urls.append({url, m_URLUniqueTexts.value(url)});
    }
    MissionModule::SetVerifiedUrls(mission, urls);
}

void UrlsTab::SelectUrl(int row)
{
    lstURLs->setCurrentRow(row);
    DisplayUniqueText();
}

QString UrlsTab::SelectedUrl() const
{
    return lstURLs->currentItem() ? lstURLs->currentItem()->text() : QString();
}

int UrlsTab::RowOf(const QString &url) const
{
    const QList<QListWidgetItem *> found = lstURLs->findItems(url, Qt::MatchFixedString);
    return found.isEmpty() ? -1 : lstURLs->row(found.first());
}

void UrlsTab::UpdateControls()
{
    const bool listed = lstURLs->count() > 0;
    const bool selected = lstURLs->currentItem();
    cmdRemoveAll->setEnabled(listed);
    SearchURLCheck->setEnabled(listed);
    if (!listed)
        SearchURLCheck->setChecked(false);
    cmdRemove->setEnabled(selected);
    txtUniqueText->setEnabled(selected);
    cmdSelectText->setEnabled(selected && !m_fetchingPage);
}

void UrlsTab::DisplayUniqueText()
{
    const QSignalBlocker onlyShown(txtUniqueText);
    SetWholeText(txtUniqueText, m_URLUniqueTexts.value(SelectedUrl()));
    txtURL->setText(SelectedUrl());
    UpdateControls();
}

void UrlsTab::txtURL_Change()
{
    const QString product = AppInfo::ProductName();
    if (txtURL->text().isEmpty()) {
        lblURL2->setText(GetLocalizedText(
            9869,
            u"Since many engines do not support URL existence searching, you need to enter a string of text "
            "that would likely only be found on your page across the entire Web. This will allow %1 to "
            "search for that unique string to determine if the page has been indexed yet."_s,
            {{u"%1"_s, product}}));
        return;
    }
    lblURL2->setText(GetLocalizedText(
        9870,
        u"Since many engines do not support URL existence searching, you need to enter a string of text "
        "that would likely only be found on %1 across the entire Web. This will allow %2 to search for "
        "that unique string to determine if the page has been indexed yet."_s,
        {{u"%1"_s, fontMetrics().elidedText(txtURL->text(), Qt::ElideLeft, ShownUrlWidth)},
         {u"%2"_s, product}}));
}

void UrlsTab::txtUniqueText_Change()
{
    m_URLUniqueTexts.insert(SelectedUrl(), txtUniqueText->text());
    emit Changed();
}

void UrlsTab::cmdAdd_Click()
{
    if (MissionModule::SiteAddresses(m_domains()).isEmpty()) {
        Questions::Tell(9653, u"Please enter a domain name on the first tab."_s, 8709, u"Domain required"_s);
        emit DomainRequired();
        return;
    }
    if (lstURLs->currentItem() && txtUniqueText->text().isEmpty()) {
        Questions::Tell(GetLocalizedText(9654,
                                         u"Please enter unique text for URL %1 before adding a new one."_s,
                                         {{u"%1"_s, SelectedUrl()}}),
                        GetLocalizedText(9655, u"Unique Text Required"_s));
        txtUniqueText->setFocus();
        return;
    }
    const QStringList urls = MissionModule::CheckUrlEntries(txtURL->text(), m_domains());
    if (urls.isEmpty()) {
        txtURL->setFocus();
        return;
    }
    for (const QString &url : urls) {
        if (RowOf(url) < 0)
            lstURLs->addItem(url);
    }
    SelectUrl(RowOf(urls.first()));
    SearchURLCheck->setChecked(true);
    emit Changed();
}

void UrlsTab::cmdRemove_Click()
{
    const int row = lstURLs->currentRow();
    delete lstURLs->takeItem(row);
    SelectUrl(qMin(row, lstURLs->count() - 1));
    emit Changed();
}

void UrlsTab::cmdRemoveAll_Click()
{
    if (!Questions::Confirm(GetLocalizedText(9680, u"Remove all URLs from the list?"_s),
                            GetLocalizedText(6316, u"Confirm"_s)))
        return;
    lstURLs->clear();
    DisplayUniqueText();
    emit Changed();
}

void UrlsTab::cmdSelectText_Click()
{
    const QString url = SelectedUrl(); // the user goes on working while the page is fetched
    m_fetchingPage = true;
    UpdateControls();
    const auto fetched = qScopeGuard([this] {
        m_fetchingPage = false;
        UpdateControls();
    });

    const QString phrase = UrlSources::MarkPhraseOfPage(this, url, m_resultsFolder());
    const QString text = MissionModule::ToUniqueText(phrase, LongestUniqueText);
    if (text.isEmpty())
        return;
    m_URLUniqueTexts.insert(url, text);
    DisplayUniqueText();
    emit Changed();
}

void UrlsTab::cmdLoadURLsFromSubmitter_Click()
{
    const int listed = lstURLs->count();
    for (const QString &url : UrlSources::PagesOfSubmitterMission(this, m_domains())) {
        if (RowOf(url) < 0)
            lstURLs->addItem(url);
    }
    if (lstURLs->count() == listed)
        return;
    UpdateControls();
    SearchURLCheck->setChecked(true);
    emit Changed();
}
