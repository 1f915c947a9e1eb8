#include "submitter/windows/SubmitterCategoriesTab.h"

#include "controls/Layouts.h"
#include "core/windows/modRankora.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "submitter/SiteCategories.h"
#include "submitter/SubmitterTexts.h"
#include "submitter/modSubmitter.h"

#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr int GeneralRow = 0;

QString ShownText(const QString &entry)
{
    return modSubmitter::SplitAtAliasMarker(entry, true);
}

void RefuseAutoSelect(int textNumber, const QString &text)
{
    Questions::Tell(textNumber, text, 12001, u"Auto Select"_s, Questions::Icon::Warning);
}
} // namespace

SubmitterCategoriesTab::SubmitterCategoriesTab()
    : lstEngines(Named(new QListWidget, u"lstEngines"_s))
    , lstCategories(Named(new QListWidget, u"lstCategories"_s))
    , cmdCategorySelect(
          Named(new QPushButton(u"&Auto Select Remaining Categories"_s), u"cmdCategorySelect"_s))
{
    Named(this, u"picCategoriesTab"_s);
    auto *grid = new QGridLayout;
    PageLayout(this)->addLayout(grid);
    grid->addWidget(Paragraph(u"STEP 1: Select the best category for your Web site."_s), 0, 0, 1, 2);
    grid->addWidget(Paragraph(u"STEP 2: Click the Auto Select Remaining Categories button."_s), 1, 0, 1, 2);
    grid->addWidget(Named(Paragraph(u"STEP 3: Review the categories that Rankora auto-selected for you for "
                                    "each site to ensure it is the most appropriate for your site."_s),
                          u"lblStep3"_s, 12064),
                    2, 0, 1, 2);
    grid->addWidget(LabelAbove(lstEngines, u"Engines requiring categories:"_s), 3, 0);
    grid->addWidget(LabelAbove(lstCategories, u"Categories:"_s), 3, 1);
    grid->addWidget(lstEngines, 4, 0);
    grid->addWidget(lstCategories, 4, 1);
    grid->addWidget(cmdCategorySelect, 5, 0, Qt::AlignTop);
    grid->addWidget(Named(Hint(u"Rankora will auto-select the closest matching categories for each "
                               "submission site but will still allow you to override each of those "
                               "selections."_s),
                          u"lblCategoryAutoSelectInfo"_s, 12065),
                    5, 1);
    grid->setVerticalSpacing(6);
    grid->setColumnStretch(0, 2);
    grid->setColumnStretch(1, 3);

    ConnectHandler(lstEngines, &QListWidget::currentRowChanged, this,
                   &SubmitterCategoriesTab::lstEngines_Click);
    ConnectHandler(lstCategories, &QListWidget::itemSelectionChanged, this,
                   &SubmitterCategoriesTab::lstCategories_Click);
    ConnectHandler(cmdCategorySelect, &QPushButton::clicked, this,
                   &SubmitterCategoriesTab::cmdCategorySelect_Click);
}

void SubmitterCategoriesTab::Load(const SubmitterMission &mission)
{
    m_CategoryChoices = mission.Categories;
}

void SubmitterCategoriesTab::Save(SubmitterMission &mission) const
{
    mission.Categories = m_CategoryChoices;
}

void SubmitterCategoriesTab::Enter(const SubmitterPages &rows)
{
    m_engines = SiteCategories::EnginesNeedingCategories(rows);
    const bool needed = !m_engines.isEmpty();
    lstEngines->clear();
    lstEngines->addItem(needed ? SubmitterTexts::BestCategory() : GetLocalizedText(11998, u"<None>"_s));
    lstEngines->addItems(m_engines);
    lstEngines->setEnabled(needed);
    if (needed)
        lstEngines->setCurrentRow(GeneralRow);
    else
        lstEngines_Click();
}

std::optional<SubmitterProblem> SubmitterCategoriesTab::Check(const SubmitterPages &rows)
{
    if (!modSubmitter::SelectedEnginesNeedExtendedData(rows))
        return std::nullopt;
    const QString missing = SiteCategories::MissingChoices(rows, m_CategoryChoices);
    return missing.isEmpty() ? std::nullopt : std::optional(SubmitterProblem{missing, lstEngines});
}

void SubmitterCategoriesTab::lstEngines_Click()
{
    const int row = lstEngines->currentRow();
    m_entries = row < 0 ? QStringList() : SiteCategories::Entries(m_engines.value(row - 1));
    if (row == GeneralRow && !m_entries.isEmpty())
        m_entries.prepend(GetLocalizedText(11999, u"<Select best category below>"_s));
    cmdCategorySelect->setEnabled(row >= 0);

    const QSignalBlocker notChosen(lstCategories);
    lstCategories->clear();
    lstCategories->setEnabled(!m_entries.isEmpty());
    if (m_entries.isEmpty())
        return;
    for (const QString &entry : std::as_const(m_entries))
        lstCategories->addItem(ShownText(entry));
    const QString chosen = m_CategoryChoices.LookupString(lstEngines->currentItem()->text());
    if (modRankora::SetListIndexByName(lstCategories, ShownText(chosen)) < 0 && row == GeneralRow)
        lstCategories->setCurrentRow(0);
}

void SubmitterCategoriesTab::lstCategories_Click()
{
    const QListWidgetItem *chosen = lstCategories->selectedItems().value(0);
    if (!chosen)
        return;
    m_CategoryChoices.SetMapTo(lstEngines->currentItem()->text(), m_entries.at(lstCategories->row(chosen)));
    emit Changed();
}

void SubmitterCategoriesTab::cmdCategorySelect_Click()
{
    if (lstEngines->currentRow() != GeneralRow) {
        RefuseAutoSelect(12000,
                         u"You must first highlight the <Select best category> option on the left.  You "
                         "should then select the most appropriate category from the list on the right before "
                         "clicking this button."_s);
    } else if (lstCategories->currentRow() < 1) {
        RefuseAutoSelect(12002,
                         u"You must select the most appropriate category from the list on the right before "
                         "clicking this button."_s);
    } else if (SiteCategories::AutoSelect(lstCategories->currentItem()->text(), m_engines,
                                          m_CategoryChoices)) {
        emit Changed();
    }
}
