#include "ranking/windows/GeneralOptionsTab.h"

#include "analysis/modDeepSearch.h"
#include "controls/FocusWatch.h"
#include "controls/Layouts.h"
#include "controls/TabControl.h"
#include "core/Switches.h"
#include "core/modRankora.h"
#include "missions/MissionSlots.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {
constexpr int UsualDownloads = 8;
constexpr int ManyMatches = 500;

std::pair<QString, QString> DefaultDelayTexts()
{
    return {QString::number(SearchDelays::Min()), QString::number(SearchDelays::Max())};
}

/// Numbered from 0 in their order.
void AddOptions(QButtonGroup *options, QBoxLayout *layout, const QString &name, const QStringList &captions)
{
    for (int i = 0; i < captions.size(); ++i) {
        auto *option = Named(new QRadioButton(captions[i]), u"%1(%2)"_s.arg(name).arg(i));
        option->setChecked(i == 0);
        options->addButton(option, i);
        layout->addWidget(option);
    }
}
} // namespace

GeneralOptionsTab::GeneralOptionsTab()
    : SimulText(AddDigitsBox(u"SimulText"_s, &MissionDataType::ParallelSearches, 3))
    , txtMinSearchDelay(AddDigitsBox(u"txtMinSearchDelay"_s, &MissionDataType::MinSearchDelay, 2))
    , txtMaxSearchDelay(AddDigitsBox(u"txtMaxSearchDelay"_s, &MissionDataType::MaxSearchDelay, 2))
    , txtTopPages(AddDigitsBox(u"txtTopPages"_s, &MissionDataType::NumTopPages, 3))
    , CmdAnalyzeNow(Named(new QPushButton(u"Run Analysis NOW (Skip Search)"_s), u"CmdAnalyzeNow"_s, 25171))
    , chkLinkPop(Named(new QCheckBox(u"Run Link Popularity"_s), u"chkLinkPop"_s, 25163))
    , MatchesText(AddDigitsBox(u"MatchesText"_s, &MissionDataType::SearchMatches, 3))
    , chkSlowSearch(AddCheckBox(u"chkSlowSearch"_s,
                                u"Utilize responsible best practices for all my search queries"_s, 25150,
                                &MissionDataType::SlowSearch))
    , fraDelays(Named(new QWidget, u"fraDelays"_s))
    , optUseDefaultorCustomSlowSearch(new QButtonGroup(this))
    , optSponsoredOptions(new QButtonGroup(this))
{
    QVBoxLayout *page = PageLayout(this);
    QVBoxLayout *performance = AddGroup(page, u"fraPerformanceOptions"_s, u"Performance Options:"_s);
    Named(performance->parentWidget(), u"fraPerformanceOptions"_s, 25147);
    BuildLimits(performance);
    BuildSlowSearch(performance);
    BuildDeepSearch(performance);
    QVBoxLayout *display = AddGroup(page, u"fraDisplayOptions"_s, u"Display Options:"_s);
    Named(display->parentWidget(), u"fraDisplayOptions"_s, 25172);
    BuildDisplayOptions(display);
    page->addStretch();

    connect(chkSlowSearch, &QCheckBox::clicked, this, [this] { m_bUserSetSlowSearch = true; });
    connect(chkSlowSearch, &QCheckBox::toggled, this, &GeneralOptionsTab::UpdateDelayControls);
    ConnectHandler(optUseDefaultorCustomSlowSearch, &QButtonGroup::idClicked, this,
                   &GeneralOptionsTab::optUseDefaultorCustomSlowSearch_Click);
    connect(optSponsoredOptions, &QButtonGroup::idToggled, this, &MissionTab::Changed);
    connect(SimulText, &QLineEdit::textChanged, this, [this] { m_bReenterSimultaneous = false; });
    ConnectHandler(new FocusWatch(SimulText), &FocusWatch::LostFocus, this,
                   &GeneralOptionsTab::SimulText_LostFocus);
    ConnectHandler(new FocusWatch(MatchesText), &FocusWatch::LostFocus, this,
                   &GeneralOptionsTab::MatchesText_LostFocus);
}

void GeneralOptionsTab::BuildLimits(QVBoxLayout *group)
{
    auto *limits = new QFormLayout;
    group->addLayout(limits);
    const auto add = [limits](QLineEdit *box, const QString &caption, const QString &name, int textNumber) {
        limits->addRow(Named(LabelFor(box, caption), name, textNumber), box);
    };
    add(MatchesText, u"Number of search matches to s&can:"_s, u"MatchesLabel"_s, 25161);
    add(AddDigitsBox(u"TimeoutText"_s, &MissionDataType::TimeOut, 2),
        u"Search engine time-&out in seconds:"_s, u"TimeoutLabel"_s, 25160);
    add(SimulText, u"Maximum simultaneous downloads:"_s, u"SimulLabel"_s, 25159);
}

void GeneralOptionsTab::BuildSlowSearch(QVBoxLayout *group)
{
    group->addWidget(chkSlowSearch);
    group->addWidget(fraDelays);
    auto *delays = new QVBoxLayout(fraDelays);
    delays->setContentsMargins(TextIndent(), 0, 0, 0);

    auto *options = new QHBoxLayout;
    delays->addLayout(options);
    options->setSpacing(24);
    AddOptions(optUseDefaultorCustomSlowSearch, options, u"optUseDefaultorCustomSlowSearch"_s,
               {u"Use default setting"_s, u"Use custom setting"_s});
    options->addStretch();

    delays->addLayout(SentenceRow({
        Named(LabelFor(txtMinSearchDelay, u"Wait at least"_s), u"lblSlowSearchLabel3"_s),
        txtMinSearchDelay,
        Named(LabelFor(txtMaxSearchDelay, u"to"_s), u"lblSlowSearchLabel1"_s, 25156),
        txtMaxSearchDelay,
        Named(new QLabel(u"seconds between queries."_s), u"lblSlowSearchLabel2"_s, 25155),
    }));
}

/// Only for those whose settings name an export for it.
void GeneralOptionsTab::BuildDeepSearch(QVBoxLayout *group)
{
    QLabel *before = Named(LabelFor(txtTopPages, u"Analyze the top"_s), u"Label13"_s);
    QLabel *after = Named(new QLabel(u"pages found"_s), u"Label14"_s);
    group->addLayout(SentenceRow({before, txtTopPages, after, CmdAnalyzeNow, chkLinkPop}));
    for (QWidget *control : std::initializer_list<QWidget *>{before, txtTopPages, after})
        control->setVisible(!modDeepSearch::ExportFileName().isEmpty());
}

void GeneralOptionsTab::BuildDisplayOptions(QVBoxLayout *group)
{
    group->addWidget(AddCheckBox(u"chkConciseTopPageOnly"_s,
                                 u"Display only my TOP &ranking page on the Engine Summary report"_s, 25173,
                                 &MissionDataType::ConciseTopPageOnly));
    AddOptions(optSponsoredOptions, group, u"optSponsoredOptions"_s,
               {u"Display extra column that includes Sponsored or PPC rankings."_s,
                u"Display all rankings with Sponsored or PPC listings included."_s,
                u"Do not display Sponsored or PPC rankings."_s});
}

void GeneralOptionsTab::Load(const MissionDataType &mission)
{
    MissionTab::Load(mission);
    if (QAbstractButton *option = optSponsoredOptions->button(mission.IncludeSponsoredOption))
        option->setChecked(true);
    m_customDelays = {txtMinSearchDelay->text(), txtMaxSearchDelay->text()};
    m_SlowSearchOption = m_customDelays == DefaultDelayTexts() ? DefaultDelays : CustomDelays;
    optUseDefaultorCustomSlowSearch->button(m_SlowSearchOption)->setChecked(true);
    UpdateDelayControls();
}

void GeneralOptionsTab::Save(MissionDataType &mission) const
{
    MissionTab::Save(mission);
    mission.IncludeSponsoredOption = optSponsoredOptions->checkedId();
}

void GeneralOptionsTab::ProposeSlowSearch(int engineCount)
{
    const int threshold = MissionModule::MinSlowSearch();
    if (threshold >= 0 && !m_bUserSetSlowSearch)
        chkSlowSearch->setChecked(engineCount > threshold);
}

void GeneralOptionsTab::UpdateDelayControls()
{
    fraDelays->setEnabled(chkSlowSearch->isChecked());
    txtMinSearchDelay->setEnabled(m_SlowSearchOption == CustomDelays);
    txtMaxSearchDelay->setEnabled(m_SlowSearchOption == CustomDelays);
}

void GeneralOptionsTab::optUseDefaultorCustomSlowSearch_Click(int option)
{
    if (m_SlowSearchOption == CustomDelays)
        m_customDelays = {txtMinSearchDelay->text(), txtMaxSearchDelay->text()};
    m_SlowSearchOption = option;
    const auto [minimum, maximum] = option == CustomDelays ? m_customDelays : DefaultDelayTexts();
    SetWholeText(txtMinSearchDelay, minimum);
    SetWholeText(txtMaxSearchDelay, maximum);
    UpdateDelayControls();
}

void GeneralOptionsTab::SimulText_LostFocus()
{
    if (GlobalModule::UnattendedRun || SimulText->text().toInt() <= UsualDownloads)
        return;
    m_bReenterSimultaneous = modRankora::ConfirmSimultaneousValue(modRankora::Simultaneous::Searches);
    if (m_bReenterSimultaneous)
        TabControl::Reveal(SimulText);
}

void GeneralOptionsTab::MatchesText_LostFocus()
{
    if (MatchesText->text().toInt() > ManyMatches)
        Questions::Tell(
            9865,
            u"WARNING: Scanning for a large number of matches will increase search times and disk "
            "space requirements significantly. Normally, if you are not in the first 100 matches, "
            "it doesn't really matter where you rank since few people will sift through that many "
            "pages to find you."_s,
            3228, u"Warning"_s, Questions::Icon::Warning);
}
