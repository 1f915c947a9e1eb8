#include "critic/windows/AreasTab.h"

#include "analysis/CriticArea.h"
#include "controls/Layouts.h"
#include "critic/CriticRun.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr int BoxesInColumn = 5;
const std::pair<int, QString> Areas[] = {
    {CriticArea::Title, u"Title"_s},
    {CriticArea::MetaKeywords, u"Meta Keyword"_s},
    {CriticArea::MetaDescription, u"Meta Description"_s},
    {CriticArea::Heading, u"Heading"_s},
    {CriticArea::LinkText, u"Link Text"_s},
    {CriticArea::Url, u"Hyperlink Url"_s},
    {CriticArea::Alt, u"Alt"_s},
    {CriticArea::Comment, u"Comment"_s},
    {CriticArea::BodyText, u"Body Text"_s},
};
} // namespace

AreasTab::AreasTab()
    : lblAnalysisAreasInfo(Named(Paragraph({}), u"lblAnalysisAreasInfo"_s))
    , optUseDefaultAreas(
          Named(new QRadioButton(u"Use recommended default settings"_s), u"optUseDefaultAreas"_s))
    , optUseCustomAreas(Named(new QRadioButton(u"Use custom settings"_s), u"optUseCustomAreas"_s))
{
    QVBoxLayout *page = PageLayout(this);
    page->addWidget(lblAnalysisAreasInfo);
    QVBoxLayout *group = AddGroup(page, u"fraAnalysisAreas"_s);
    fraAnalysisAreas = qobject_cast<QGroupBox *>(group->parentWidget());
    group->addWidget(optUseDefaultAreas);
    group->addWidget(optUseCustomAreas);
    group->addLayout(BuildAreaBoxes());
    page->addWidget(Named(Hint(u"Note: Items above that are not checked will NOT be displayed on the Zara "
                               "Veveda report and will be excluded from the page averages and the "
                               "recommendations to improve Zara Veveda accuracy."_s),
                          u"lblPageAreasNote"_s));
    page->addStretch();

    connect(optUseCustomAreas, &QRadioButton::toggled, this, &EditedPage::Changed);
    ConnectHandler(optUseDefaultAreas, &QRadioButton::clicked, this, &AreasTab::optUseDefaultAreas_Click);
}

QLayout *AreasTab::BuildAreaBoxes()
{
    auto *grid = new QGridLayout;
    grid->setContentsMargins(TextIndent(), 0, 0, 0);
    for (const auto &[bit, caption] : Areas) {
        auto *box = Named(new QCheckBox(caption), u"chk%1Area"_s.arg(QString(caption).remove(u' ')));
        grid->addWidget(box, int(m_boxes.size() % BoxesInColumn), int(m_boxes.size() / BoxesInColumn));
        m_boxes[bit] = box;
        connect(box, &QCheckBox::clicked, this, [this] {
            optUseCustomAreas->setChecked(true);
            emit Changed();
        });
    }
    return grid;
}

void AreasTab::Load(const CriticMission &mission)
{
    (mission.DontAnalyzeAreas == 0 ? optUseDefaultAreas : optUseCustomAreas)->setChecked(true);
    ApplyAreaSettings(mission.DontAnalyzeAreas);
    EngineChosen(CriticEngine(mission.SearchEngine));
}

void AreasTab::Save(CriticMission &mission) const
{
    mission.DontAnalyzeAreas = optUseCustomAreas->isChecked() ? GetAreasExcludedMask() : 0;
}

void AreasTab::EngineChosen(const CriticEngine &engine)
{
    m_engine = engine;
    const bool chosen = !engine.Name().isEmpty();
    const QString frame = u"Analyze the following areas of page for %1:"_s;
    const QString info = u"The following are areas of the page that are likely to be indexed for %1.  As a "
                         "result, these are the areas on which you should focus your page design in order to "
                         "optimize your visibility. You may use our recommended default values or customize "
                         "your own settings."_s;
    const auto forEngine = [&](int textNumber, const QString &text) {
        const QString mark = u"{EngineName}"_s;
        return GetLocalizedText(textNumber, text.arg(mark), {{mark, engine.Name()}});
    };
    fraAnalysisAreas->setTitle(chosen ? forEngine(8833, frame) : frame.arg("the selected engine"_L1));
    lblAnalysisAreasInfo->setText(chosen ? forEngine(8834, info)
                                         : GetLocalizedText(8835, info.arg("the selected search engine"_L1)));
    if (optUseDefaultAreas->isChecked())
        ApplyAreaSettings(engine.IgnoredAreas());
}

int AreasTab::GetAreasExcludedMask() const
{
    int mask = CriticRun::AreasChosen;
    for (const auto &[bit, box] : m_boxes.asKeyValueRange())
        mask |= box->isChecked() ? 0 : bit;
    return mask;
}

void AreasTab::ApplyAreaSettings(int mask)
{
    for (const auto &[bit, box] : m_boxes.asKeyValueRange())
        box->setChecked(!(mask & bit));
}

void AreasTab::optUseDefaultAreas_Click()
{
    const int recommended = m_engine.IgnoredAreas() | CriticRun::AreasChosen;
    if (GetAreasExcludedMask() == recommended
        || Questions::Confirm(u"Are you sure you wish to restore the recommended area settings?"_s,
                              u"Confirm"_s, Questions::Icon::Question, false))
        ApplyAreaSettings(recommended);
    else
        optUseCustomAreas->setChecked(true);
}
