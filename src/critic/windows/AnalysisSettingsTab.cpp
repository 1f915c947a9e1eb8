#include "critic/windows/AnalysisSettingsTab.h"

#include "controls/FocusWatch.h"
#include "controls/Layouts.h"
#include "critic/windows/frmEditNoiseWords.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
const QString LeastSize = u"2"_s;
}

AnalysisSettingsTab::AnalysisSettingsTab()
    : chkLinkPop(AddCheckBox(u"chkLinkPop"_s, {}, &CriticMission::CheckLinkPop))
    , lblCheckLinkPop(Named(Hint({}), u"lblCheckLinkPop"_s))
    , chkIgnoreNoiseWords(AddCheckBox(u"chkIgnoreNoiseWords"_s, {}, &CriticMission::IgnoreNoiseWords))
    , chkIgnoreSmallWords(
          AddCheckBox(u"chkIgnoreSmallWords"_s, u"Ignore all words of"_s, &CriticMission::IgnoreSmallWords))
    , txtNoiseWordSize(FitToDigits(AddTextBox(u"txtNoiseWordSize"_s, &CriticMission::NoiseWordSize, 2), 2))
{
    QCheckBox *chkSummarize =
        AddCheckBox(u"chkSummarize"_s, u"Summarize Analysis Data (Exclude extra detail lines)"_s, 23328,
                    &CriticMission::SummarizeAnalysis);
    auto *cmdEditNoiseWordList = Named(new QPushButton(u"Edit/View List"_s), u"cmdEditNoiseWordList"_s);
    QLabel *remark = Named(Hint(u"(This can improve Critic accuracy.)"_s), u"Label1"_s);
    remark->setWordWrap(false);
    lblCheckLinkPop->setIndent(TextIndent());
    setFocusProxy(chkSummarize);

    QVBoxLayout *page = PageLayout(this);
    QVBoxLayout *group = AddGroup(page, u"fraAnalysisSettings"_s, u"Analysis Settings:"_s);
    Named(group->parentWidget(), u"fraAnalysisSettings"_s, 23327);
    group->setSpacing(10);
    group->addWidget(chkSummarize);
    group->addWidget(chkLinkPop);
    group->addWidget(lblCheckLinkPop);
    group->addWidget(chkIgnoreNoiseWords);
    group->addLayout(SentenceRow({cmdEditNoiseWordList, remark}, TextIndent()));
    group->addLayout(SentenceRow(
        {chkIgnoreSmallWords, txtNoiseWordSize,
         Named(new QLabel(u"characters or less. (Use when noise words unknown.)"_s), u"lblIngoreWords"_s)}));
    page->addStretch();

    EnableWith(chkIgnoreNoiseWords, {cmdEditNoiseWordList});
    EnableWith(chkIgnoreSmallWords, {txtNoiseWordSize});
    ConnectHandler(chkIgnoreNoiseWords, &QCheckBox::clicked, this,
                   &AnalysisSettingsTab::chkIgnoreNoiseWords_Click);
    ConnectHandler(cmdEditNoiseWordList, &QPushButton::clicked, this,
                   &AnalysisSettingsTab::cmdEditNoiseWordList_Click);
    connect(chkIgnoreSmallWords, &QCheckBox::clicked, this, [this](bool checked) {
        if (checked && TextFunctions::Val(txtNoiseWordSize->text()) == 0)
            txtNoiseWordSize->setText(LeastSize);
    });
    ConnectHandler(new FocusWatch(txtNoiseWordSize), &FocusWatch::LostFocus, this,
                   &AnalysisSettingsTab::txtNoiseWordSize_LostFocus);
}

void AnalysisSettingsTab::Load(const CriticMission &mission)
{
    m_engine = CriticEngine(mission.SearchEngine);
    CriticTab::Load(mission);
    ShowEngine();
}

void AnalysisSettingsTab::EngineChosen(const CriticEngine &engine)
{
    m_engine = engine;
    if (txtNoiseWordSize->text() == LeastSize && !m_noiseWords.Own)
        chkIgnoreSmallWords->setChecked(false);
    chkIgnoreNoiseWords->setChecked(true);
    ShowEngine();
}

void AnalysisSettingsTab::StoreNoiseWords()
{
    if (!m_noiseWordsEdited || (!chkIgnoreNoiseWords->isChecked() && !NoiseWordList().isEmpty()))
        return;
    m_noiseWords.Store();
    m_noiseWordsEdited = false;
}

void AnalysisSettingsTab::ShowEngine()
{
    chkIgnoreNoiseWords->setText(u"Ignore known noise words that %1 also ignores."_s.arg(
        m_engine.Name().isEmpty() ? u"the selected search engine"_s : m_engine.Name()));
    if (NoiseWordList().isEmpty())
        chkIgnoreNoiseWords->setChecked(false);
    UpdateLinkPopOption();
}

void AnalysisSettingsTab::UpdateLinkPopOption()
{
    const std::initializer_list<std::pair<QString, QString>> engine{{u"%1"_s, m_engine.Name()}};
    const CriticEngine counter = m_engine.CountsLinks() ? m_engine : CriticEngine::ForLinkPop();
    const bool counted = !m_engine.Name().isEmpty() && counter.CountsLinks();
    const bool noFactor = !m_engine.CountsLinks() && m_engine.CheckForEngineCatalog();

    chkLinkPop->setText(counted ? GetLocalizedText(8820, u"Check the link popularity of my site on %1."_s,
                                                   {{u"%1"_s, counter.Name()}})
                                : GetLocalizedText(8785, u"Check the link popularity of my site."_s));
    chkLinkPop->setEnabled(counted && !noFactor);
    lblCheckLinkPop->setEnabled(chkLinkPop->isEnabled());
    if (!counted || noFactor)
        chkLinkPop->setChecked(false);
    lblCheckLinkPop->setText(
        noFactor ? GetLocalizedText(8822, u"Link popularity is not believed to be a factor on %1."_s, engine)
                 : GetLocalizedText(8784, u"(%1 does not support link checks)"_s, engine));
    lblCheckLinkPop->setVisible(!m_engine.Name().isEmpty() && !m_engine.CountsLinks());
}

void AnalysisSettingsTab::chkIgnoreNoiseWords_Click(bool checked)
{
    if (!checked || !NoiseWordList().isEmpty())
        return;
    const int answer = Questions::Ask(
        {.Text = u"No noise word list exists for this engine. To use this option, you must know what the "
                 "noise words are for this engine and enter them in the following screen."_s,
         .Title = u"Noise Words Unknown"_s,
         .Picture = Questions::Icon::Information,
         .Buttons = {u"OK"_s, u"Cancel"_s}});
    if (answer == 1)
        cmdEditNoiseWordList_Click();
    else
        chkIgnoreNoiseWords->setChecked(false);
}

void AnalysisSettingsTab::cmdEditNoiseWordList_Click()
{
    const NoiseWords before = m_noiseWords;
    m_noiseWords.Choose(frmEditNoiseWords::EditNoiseWordsList(NoiseWordList(), m_engine.NoiseWords(), this),
                        m_engine);
    chkIgnoreNoiseWords->setChecked(!NoiseWordList().isEmpty());
    if (m_noiseWords != before) {
        m_noiseWordsEdited = true;
        emit Changed();
    }
}

void AnalysisSettingsTab::txtNoiseWordSize_LostFocus()
{
    if (TextFunctions::Val(txtNoiseWordSize->text()) < LeastSize.toInt()
        && Questions::Confirm(u"The size of ignored small words is missing or is less than 2 characters.  "
                              "A minimum size of 2 characters is recommended.\r\nReset size to 2 "
                              "characters?"_s,
                              u"Warning!"_s, Questions::Icon::None))
        txtNoiseWordSize->setText(LeastSize);
}
