#include "critic/windows/ComparisonsTab.h"

#include "analysis/ModAnalyzer.h"
#include "controls/Layouts.h"
#include "critic/windows/frmSelComparisonPage.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"

#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr int UsualTopPages = 5;
}

ComparisonsTab::ComparisonsTab()
    : txtTopXXCount(AddNumberBox(u"txtTopXXCount"_s, &CriticMission::TopXXCount))
    , chkCompareToEngineStats(
          AddCheckBox(u"chkCompareToEngineStats"_s, {}, &CriticMission::CompareToEngineStats))
    , chkCompareToTopXX(AddCheckBox(u"chkCompareToTopXX"_s, u"Compare your page to the Top"_s,
                                    &CriticMission::CompareToTopXX))
    , lblTopXXCount(Named(new QLabel(u"ranking pages for this keyword search"_s), u"lblTopXXCount"_s))
    , chkExcludeChanged(
          AddCheckBox(u"chkExcludeChanged"_s,
                      u"Exclude pages from Top Page Analysis that have changed since they were indexed."_s,
                      23333, &CriticMission::ExcludeChanged))
    , chkScanTopXX(AddCheckBox(u"chkScanTopXX"_s,
                               u"Scan pages for change indicators and prompt me to confirm the list"_s,
                               &CriticMission::ScanTopXX))
    , chkHideTopXXStatistics(
          AddCheckBox(u"chkHideTopXXStatistics"_s, {}, &CriticMission::HideTopXXStatistics))
    , chkCompareToList(AddCheckBox(u"chkCompareToList"_s,
                                   u"Compare your page to the following list of page(s):"_s,
                                   &CriticMission::CompareToList))
    , lstComparisonPages(Named(new QListWidget, u"lstComparisonPages"_s))
    , cmdAddComparisonPage(Named(new QPushButton(u"Add..."_s), u"cmdAddComparisonPage"_s))
    , cmdDeleteComparisonPage(Named(new QPushButton(u"Delete"_s), u"cmdDeleteComparisonPage"_s))
    , chkHideComparisonStatistics(
          AddCheckBox(u"chkHideComparisonStatistics"_s,
                      u"Hide statistics for each page listed above and show averages only."_s,
                      &CriticMission::HideComparisonStatistics))
{
    QVBoxLayout *page = PageLayout(this);
    page->addWidget(
        Named(Paragraph(u"The most effective way to learn how to rank higher than another page is "
                        "to analyze a page that already ranks high, and to compare it to your "
                        "page:"_s),
              u"Label3"_s));
    BuildEngineGroup(AddGroup(page, u"fraComparisonSettings"_s, u"Comparison Settings"_s));
    BuildListGroup(AddGroup(page, u"fraComparisonList"_s));
    connect(this, &EditedPage::Changed, this, &ComparisonsTab::UpdateControls);
}

void ComparisonsTab::BuildEngineGroup(QVBoxLayout *group)
{
    txtTopXXCount->setMaxLength(3);
    group->addWidget(chkCompareToEngineStats);
    if (!ModAnalyzer::HasEngineAverages()) {
        m_noAverages = Hint(u"(No such averages are known, so the report leaves them out.)"_s);
        m_noAverages->setIndent(TextIndent());
        group->addWidget(m_noAverages);
    }
    group->addLayout(SentenceRow({chkCompareToTopXX, txtTopXXCount, lblTopXXCount}));
    for (QWidget *option : {chkExcludeChanged, chkScanTopXX, chkHideTopXXStatistics})
        group->addLayout(SentenceRow({option}, TextIndent()));

    // One of the two comparisons always stays.
    connect(chkCompareToEngineStats, &QCheckBox::clicked, this, [this](bool checked) {
        if (!checked && !chkCompareToTopXX->isChecked())
            chkCompareToTopXX->click();
    });
    connect(chkCompareToTopXX, &QCheckBox::clicked, this, [this](bool checked) {
        if (checked && TextFunctions::Val(txtTopXXCount->text()) <= 0)
            txtTopXXCount->setText(QString::number(UsualTopPages));
        SetOptionState(checked);
    });
    connect(txtTopXXCount, &QLineEdit::textEdited, this,
            [this](const QString &text) { SetOptionState(TextFunctions::Val(text) > 0); });
}

void ComparisonsTab::BuildListGroup(QVBoxLayout *group)
{
    auto *buttons = new QVBoxLayout;
    buttons->addWidget(cmdAddComparisonPage);
    buttons->addWidget(cmdDeleteComparisonPage);
    buttons->addStretch();
    auto *row = new QHBoxLayout;
    row->setContentsMargins(TextIndent(), 0, 0, 0);
    row->addWidget(lstComparisonPages, 1);
    row->addLayout(buttons);
    group->addWidget(chkCompareToList);
    group->addLayout(row, 1);
    group->addLayout(SentenceRow({chkHideComparisonStatistics}, TextIndent()));
    NameFor(lstComparisonPages, u"Pages to compare with"_s);
    lstComparisonPages->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);

    connect(lstComparisonPages, &QListWidget::itemSelectionChanged, this, &ComparisonsTab::UpdateControls);
    ConnectHandler(cmdAddComparisonPage, &QPushButton::clicked, this,
                   &ComparisonsTab::cmdAddComparisonPage_Click);
    ConnectHandler(cmdDeleteComparisonPage, &QPushButton::clicked, this,
                   &ComparisonsTab::cmdDeleteComparisonPage_Click);
}

void ComparisonsTab::Load(const CriticMission &mission)
{
    m_engine = CriticEngine(mission.SearchEngine);
    lstComparisonPages->clear();
    lstComparisonPages->addItems(mission.ComparisonPages);
    CriticTab::Load(mission);
    UpdateControls();
}

void ComparisonsTab::Save(CriticMission &mission) const
{
    CriticTab::Save(mission);
    mission.ComparisonPages.clear();
    for (int row = 0; row < lstComparisonPages->count(); ++row)
        mission.ComparisonPages += lstComparisonPages->item(row)->text();
}

void ComparisonsTab::EngineChosen(const CriticEngine &engine)
{
    m_engine = engine;
    chkCompareToEngineStats->setChecked(true);
    UpdateControls();
}

void ComparisonsTab::SetTopXXCount(int count)
{
    SetWholeText(txtTopXXCount, QString::number(count));
    if (count == 0)
        SetOptionState(false);
}

QString ComparisonsTab::SelectedPage() const
{
    const QListWidgetItem *item = lstComparisonPages->selectedItems().value(0);
    return item ? item->text() : QString();
}

void ComparisonsTab::UpdateControls()
{
    const auto offer = [](QCheckBox *box, bool possible) {
        box->setEnabled(possible);
        if (!possible)
            box->setChecked(false);
    };
    const bool hasTopPages = m_engine.HasTopPages();
    for (QWidget *control :
         std::initializer_list<QWidget *>{chkCompareToEngineStats, txtTopXXCount, lblTopXXCount})
        control->setEnabled(hasTopPages);
    if (m_noAverages)
        m_noAverages->setEnabled(hasTopPages);
    offer(chkCompareToTopXX, hasTopPages);
    for (QWidget *option : {chkExcludeChanged, chkScanTopXX, chkHideTopXXStatistics})
        option->setEnabled(chkCompareToTopXX->isChecked());

    offer(chkCompareToList, !m_engine.CheckForEngineCatalog());
    const bool toList = chkCompareToList->isChecked();
    lstComparisonPages->setEnabled(toList);
    cmdAddComparisonPage->setEnabled(toList);
    cmdDeleteComparisonPage->setEnabled(toList && !SelectedPage().isEmpty());
    offer(chkHideComparisonStatistics, lstComparisonPages->count() >= 2);
    if (!toList)
        chkHideComparisonStatistics->setEnabled(false);

    const QString averages =
        u"Compare your page to the Top 5 page averages based on a variety of keyword searches for %1."_s;
    chkCompareToEngineStats->setText(m_engine.Name().isEmpty()
                                         ? GetLocalizedText(23330, averages.arg("this engine"_L1))
                                         : GetLocalizedText(8766, averages, {{u"%1"_s, m_engine.Name()}}));
    const int count = TextFunctions::LeadingInt(txtTopXXCount->text());
    chkHideTopXXStatistics->setText(u"Hide statistics for each page in top %1 and show averages only."_s.arg(
        count > 0 ? count : UsualTopPages));
}

void ComparisonsTab::SetOptionState(bool compareToTop)
{
    for (QCheckBox *box : {chkCompareToTopXX, chkExcludeChanged, chkScanTopXX})
        box->setChecked(compareToTop);
    if (!compareToTop) {
        chkHideTopXXStatistics->setChecked(false);
        chkCompareToEngineStats->setChecked(true);
    }
}

void ComparisonsTab::cmdAddComparisonPage_Click()
{
    const QString page = frmSelComparisonPage::GetComparisonPage(this);
    if (page.isEmpty())
        return;
    lstComparisonPages->addItem(page);
    emit Changed();
}

void ComparisonsTab::cmdDeleteComparisonPage_Click()
{
    qDeleteAll(lstComparisonPages->selectedItems());
    chkCompareToList->setChecked(lstComparisonPages->count() > 0);
    emit Changed();
}
