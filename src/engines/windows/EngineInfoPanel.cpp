#include "engines/windows/EngineInfoPanel.h"

#include "controls/LinkLabel.h"
#include "controls/TextBox.h"
#include "controls/frmFileDisplay.h"
#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "core/windows/GlobalModule.h"
#include "core/windows/MainFormHost.h"
#include "engines/EngineFigures.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"
#include "platform/windows/Localisation.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QMdiSubWindow>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
QString UnknownText()
{
    return GetLocalizedText(446, u"<Unknown>"_s);
}

EngineDefinition DefinitionOf(const QString &engine)
{
    return EngineDefinition(CommonProcs::MakeSafeName(engine));
}

void SetQuietly(QCheckBox *box, bool checked)
{
    const QSignalBlocker quiet(box);
    box->setChecked(checked);
}
} // namespace

EngineInfoPanel::EngineInfoPanel(EngineCatalogue &catalogue, QWidget *parent)
    : QGroupBox(parent)
    , m_catalogue(catalogue)
    , m_rows(new QGridLayout)
    , lblInfoType(Named(new LinkLabel, u"lblInfoType"_s))
    , lblInfoDomain(Named(new LinkLabel, u"lblInfoDomain"_s))
    , lblInfoSubmitLimit(Named(new LinkLabel, u"lblInfoSubmitLimit"_s))
    , cboSubmissionLimit(Named(new QComboBox, u"cboSubmissionLimit"_s))
    , lblInfoPopularity(Named(new LinkLabel, u"lblInfoPopularity"_s))
    , lblAlexaRating(Named(new LinkLabel, u"lblAlexaRating"_s))
    , lblSubmittingIncludes(Named(new QLabel(u"Submitting here also gets you indexed in:"_s),
                                  u"lblSubmittingIncludes"_s, 24919))
    , lblInfoComments(Named(new LinkLabel, u"lblInfoComments"_s))
    , chkSubmitOne(
          Named(new QCheckBox(u"Submit Only 1 URL per day per engine. "_s), u"chkSubmitOne"_s, 24914))
    , chkPreferred(Named(new QCheckBox(u"Add to My Preferred List"_s), u"chkPreferred"_s, 24916))
{
    Named(this, u"fraSiteInfo"_s);
    m_rows->setColumnStretch(1, 1);
    m_rows->setColumnMinimumWidth(
        1, fontMetrics().horizontalAdvance(EngineFigures::LinkPopularity(u"100000000"_s)));
    m_rows->setVerticalSpacing(3);
    AddRow(TypeRow, u"Type:"_s, 24929, lblInfoType);
    AddRow(DomainRow, u"Domain:"_s, 24928, lblInfoDomain);
    AddRow(LimitRow, u"Submission Limit:"_s, 24927, lblInfoSubmitLimit)->setBuddy(cboSubmissionLimit);
    m_rows->addWidget(cboSubmissionLimit, LimitRow, 1);
    AddRow(PopularityRow, u"Link Popularity:"_s, 24922, lblInfoPopularity,
           u"Link popularity count (higher is better)"_s);
    AddRow(AlexaRow, u"Alexa Ranking:"_s, 24918, lblAlexaRating,
           u"Popularity ranking by Alexa (lower is better)"_s);
    QFont bold = font();
    bold.setBold(true);
    lblSubmittingIncludes->setFont(bold);
    chkSubmitOne->setToolTip(u"To minimize any chance of being flagged for spamming."_s);

    auto *layout = new QVBoxLayout(this);
    layout->addLayout(m_rows);
    layout->addWidget(lblSubmittingIncludes);
    layout->addWidget(lblInfoComments);
    layout->addSpacing(layout->spacing());
    layout->addWidget(chkSubmitOne);
    layout->addWidget(chkPreferred);
    layout->addStretch(1);

    SetSubmitterLimitVisible(false);
    SetShowSubmittingIncludes(false);
    SetQuietly(chkSubmitOne, GlobalModule::UserStore.GetValue(u"SubmitOne"_s, 0).toInt() != 0);

    ConnectHandler(lblInfoDomain, &LinkLabel::Click, this, &EngineInfoPanel::lblInfoDomain_Click);
    ConnectHandler(lblInfoComments, &LinkLabel::Click, this, &EngineInfoPanel::lblInfoComments_Click);
    ConnectHandler(chkPreferred, &QCheckBox::toggled, this, &EngineInfoPanel::chkPreferred_Click);
    ConnectHandler(chkSubmitOne, &QCheckBox::toggled, this, &EngineInfoPanel::chkSubmitOne_Click);
    ConnectHandler(cboSubmissionLimit, &QComboBox::currentIndexChanged, this,
                   &EngineInfoPanel::cboSubmissionLimit_Click);
    ShowEngineInfo({});
}

QLabel *EngineInfoPanel::AddRow(Row row, const QString &caption, int textNumber, QWidget *value,
                                const QString &toolTip)
{
    auto *label = Named(new QLabel(caption), u"lblSiteInfo(%1)"_s.arg(row), textNumber);
    label->setToolTip(toolTip);
    m_rows->addWidget(label, row, 0, Qt::AlignRight | Qt::AlignVCenter);
    m_rows->addWidget(value, row, 1);
    return label;
}

void EngineInfoPanel::SetSubmitterLimitVisible(bool visible)
{
    m_limitVisible = visible;
    m_rows->itemAtPosition(LimitRow, 0)->widget()->setVisible(visible);
    lblInfoSubmitLimit->setVisible(visible);
    cboSubmissionLimit->hide();
    // A site without a choice is no reason for the rows below to jump.
    m_rows->setRowMinimumHeight(LimitRow, visible ? cboSubmissionLimit->sizeHint().height() : 0);
}

bool EngineInfoPanel::SubmitOneVisible() const
{
    return !chkSubmitOne->isHidden();
}

void EngineInfoPanel::SetSubmitOneVisible(bool visible)
{
    chkSubmitOne->setVisible(visible);
}

void EngineInfoPanel::SetShowSubmittingIncludes(bool show)
{
    m_showSubmittingIncludes = show;
    lblSubmittingIncludes->setVisible(show);
    lblInfoComments->setVisible(show);
}

void EngineInfoPanel::ShowEngineInfo(const QString &name, const QString &fedEngine)
{
    m_currentEngine = name;
    const EngineCatalogue::Engine engine = m_catalogue.Find(name);
    const bool isGeneric = !engine && name == GenericEngineName();
    const QString unknown = UnknownText();

    chkPreferred->setVisible(!isGeneric);
    chkPreferred->setEnabled(engine != nullptr);
    SetQuietly(chkPreferred, engine && engine->flags & CEngineInfo::Preferred);
    FillSubmissionLimits();

    if (!engine) {
        const QString notApplicable = isGeneric ? u"N/A"_s : unknown;
        setTitle(GetLocalizedText(419, u"Engine Properties"_s));
        lblInfoType->SetText(isGeneric ? u"Search Engine"_s : unknown);
        lblInfoDomain->SetText(notApplicable);
        ShowFigures(notApplicable, notApplicable);
        ShowIncludes({});
        return;
    }
    setTitle(GetLocalizedText(418, u"Properties for %1"_s, {{u"%1"_s, name}}).replace(u'&', u"&&"_s));
    const QString type = m_types.Labels.value(engine->EngineType());
    lblInfoType->SetText(type.isEmpty() ? unknown : type);
    const QString mainPage = DefinitionOf(name).Text(u"MainPage");
    lblInfoDomain->SetText(mainPage.isEmpty() ? unknown : mainPage, !mainPage.isEmpty());
    ShowIncludes(m_showSubmittingIncludes ? engine->SubmissionEngineListString() : QString());
    if (m_currentIncludes.isEmpty() || fedEngine.isEmpty()) {
        ShowFigures(engine->Popularity(), engine->AlexaRating());
        return;
    }
    const EngineDefinition fed = DefinitionOf(fedEngine);
    ShowFigures(fed.Has(u"LinkPopularity") ? fed.Text(u"LinkPopularity") : unknown,
                fed.Has(u"AlexaRating") ? fed.Text(u"AlexaRating") : unknown);
}

void EngineInfoPanel::ShowFigures(const QString &popularity, const QString &alexaRating)
{
    lblInfoPopularity->SetText(EngineFigures::LinkPopularity(popularity));
    lblAlexaRating->SetText(EngineFigures::AlexaRating(alexaRating));
}

void EngineInfoPanel::ShowIncludes(const QString &includes)
{
    m_currentIncludes = includes;
    lblInfoComments->SetText(includes, true);
    lblSubmittingIncludes->setVisible(!includes.isEmpty());
    lblInfoComments->setVisible(!includes.isEmpty());
}

void EngineInfoPanel::lblInfoDomain_Click()
{
    // From a dialog the page needs a window of its own.
    const QWidget *host = this;
    while (host && !qobject_cast<const QMdiSubWindow *>(host))
        host = host->parentWidget();
    MainFormHost::Current().OpenURL(DefinitionOf(m_currentEngine).Text(u"MainPage"), host == nullptr);
}

void EngineInfoPanel::lblInfoComments_Click()
{
    auto *dialog = new frmFileDisplay(this);
    dialog->setWindowTitle(GetLocalizedText(426, u"Submission Also Includes..."_s));
    dialog->lblInstructions->setText(GetLocalizedText(
        427, u"Submitting to %1 will also get you listed in these engines."_s, {{u"%1"_s, m_currentEngine}}));
    dialog->TextBuffer->SetText(QString(m_currentIncludes).replace(u", "_s, u"\r\n"_s) + u"\r\n\r\n"_s
                                + DefinitionOf(m_currentEngine).Text(u"Comments"));
    dialog->setMinimumSize(GlobalModule::PixelsFromTwips(4500), GlobalModule::PixelsFromTwips(4000));
    CommonProcs::ShowModal(dialog);
}

void EngineInfoPanel::chkPreferred_Click(bool checked)
{
    if (const EngineCatalogue::Engine engine = m_catalogue.Find(m_currentEngine))
        engine->SetFlag(CEngineInfo::Preferred, checked);
}
