#include "submitter/windows/GuidedSitesPage.h"

#include "controls/Layouts.h"
#include "controls/MultiList.h"
#include "core/windows/MainFormHost.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "platform/Screen.h"
#include "submitter/windows/frmSubmissionAssistant.h"

#include <QHeaderView>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
enum Column { EngineColumn = 1, DateColumn = 2 };
constexpr double EngineColumnShare = 0.4;

void Open(const QString &address)
{
    if (!address.isEmpty())
        MainFormHost::Current().OpenURL(address, false);
}
} // namespace

GuidedSitesPage::GuidedSitesPage(QWidget *parent)
    : QWidget(parent)
    , mlstGuidedSubmissions(Named(new MultiList, u"mlstGuidedSubmissions"_s))
    , lblNoEngines(Named(Hint(u"Use \"Add Engine\" to list the directories and search engines that you "
                              "submit to by hand."_s),
                         u"lblNoEngines"_s))
    , cmdGoDirectory(Named(new QPushButton(u"&Go to Submission Guide"_s), u"cmdGoDirectory"_s))
    , cmdSubmitPage(Named(new QPushButton(u"Go to Submit Page"_s), u"cmdSubmitPage"_s))
    , cmdEditEngine(Named(new QPushButton(u"Ed&it Engine"_s), u"cmdEditEngine"_s))
    , cmdDeleteEngine(Named(new QPushButton(u"&Delete Engine"_s), u"cmdDeleteEngine"_s))
{
    mlstGuidedSubmissions->setAccessibleName(u"Engines"_s);
    mlstGuidedSubmissions->SetShowHeader(true);
    mlstGuidedSubmissions->SetContentToolTips(true);
    mlstGuidedSubmissions->AddColumn(GetLocalizedText(11439, u"Engine:"_s));
    mlstGuidedSubmissions->AddColumn(GetLocalizedText(11440, u"Last Submitted:"_s));
    mlstGuidedSubmissions->header()->setStretchLastSection(true);
    lblNoEngines->setAlignment(Qt::AlignCenter);
    (new QVBoxLayout(mlstGuidedSubmissions->viewport()))->addWidget(lblNoEngines);

    auto *columns = new QHBoxLayout(this);
    auto *buttons = new QVBoxLayout;
    columns->addWidget(mlstGuidedSubmissions, 1);
    columns->addLayout(buttons);
    buttons->addWidget(cmdGoDirectory);
    buttons->addWidget(cmdSubmitPage);
    buttons->addSpacing(buttons->spacing());
    auto *cmdAddEngine = Named(new QPushButton(u"&Add Engine"_s), u"cmdAddEngine"_s);
    QVBoxLayout *custom = AddGroup(buttons, u"fraCustomEngine"_s, u"Customize Engine List"_s);
    for (QPushButton *button : {cmdAddEngine, cmdEditEngine, cmdDeleteEngine})
        custom->addWidget(button);
    buttons->addStretch();

    ConnectHandler(mlstGuidedSubmissions, &MultiList::Click, this,
                   &GuidedSitesPage::mlstGuidedSubmissions_Click);
    ConnectHandler(mlstGuidedSubmissions, &MultiList::DblClick, this, &GuidedSitesPage::cmdGoDirectory_Click);
    ConnectHandler(cmdGoDirectory, &QPushButton::clicked, this, &GuidedSitesPage::cmdGoDirectory_Click);
    ConnectHandler(cmdSubmitPage, &QPushButton::clicked, this, &GuidedSitesPage::cmdSubmitPage_Click);
    ConnectHandler(cmdAddEngine, &QPushButton::clicked, this, [this] { EditEngine({}); });
    ConnectHandler(cmdEditEngine, &QPushButton::clicked, this, [this] { EditEngine(CurrentEngine().Name); });
    ConnectHandler(cmdDeleteEngine, &QPushButton::clicked, this, &GuidedSitesPage::cmdDeleteEngine_Click);
    LoadGuidedEngines({}, 1);
}

GuidedEngine GuidedSitesPage::CurrentEngine() const
{
    const QString name = mlstGuidedSubmissions->Item(mlstGuidedSubmissions->CurrentIndex(), EngineColumn);
    const auto found = std::ranges::find(m_engines, name, &GuidedEngine::Name);
    return found == m_engines.end() ? GuidedEngine() : *found;
}

bool GuidedSitesPage::HasBuiltInEngines() const
{
    return !std::ranges::all_of(m_engines, &GuidedEngine::IsCustom);
}

void GuidedSitesPage::UpdateLastSubmittedDate(const std::function<QString(const QString &)> &dateText)
{
    for (int row = 1; row <= mlstGuidedSubmissions->Count(); ++row)
        mlstGuidedSubmissions->SetItem(row, DateColumn,
                                       dateText(mlstGuidedSubmissions->Item(row, EngineColumn)));
}

void GuidedSitesPage::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    mlstGuidedSubmissions->SetColumnWidth(
        EngineColumn, EngineColumnShare * mlstGuidedSubmissions->width() * Screen::TwipsPerPixelX);
}

void GuidedSitesPage::LoadGuidedEngines(const QString &current, int elseRow)
{
    m_engines = GuidedEngines::LoadGuidedEngines();
    lblNoEngines->setVisible(m_engines.isEmpty());

    QSignalBlocker quiet(this); // the half-filled list is nobody's business
    mlstGuidedSubmissions->Clear();
    for (const GuidedEngine &engine : std::as_const(m_engines))
        mlstGuidedSubmissions->AddItem(false, 0, {engine.Name});
    const int row = mlstGuidedSubmissions->FindItem(current);
    mlstGuidedSubmissions->SetCurrentIndex(row > 0 ? row : elseRow);
    quiet.unblock();
    mlstGuidedSubmissions_Click();
}

void GuidedSitesPage::EditEngine(const QString &name)
{
    const QPointer<GuidedSitesPage> page(this);
    const QString saved = frmSubmissionAssistant::EditEngine(name, this);
    if (page && !saved.isEmpty())
        LoadGuidedEngines(saved, 1);
}

void GuidedSitesPage::mlstGuidedSubmissions_Click()
{
    if (mlstGuidedSubmissions->CurrentIndex() == 0 && mlstGuidedSubmissions->Count() > 0) {
        mlstGuidedSubmissions->SetCurrentIndex(1); // comes here again
        return;
    }
    const GuidedEngine engine = CurrentEngine();
    cmdGoDirectory->setEnabled(!engine.GuideAddress.isEmpty());
    cmdSubmitPage->setEnabled(!engine.GuideAddress.isEmpty() || !engine.SubmitAddress.isEmpty());
    cmdEditEngine->setEnabled(engine.IsCustom);
    cmdDeleteEngine->setEnabled(engine.IsCustom);
    emit EngineChosen();
}

void GuidedSitesPage::cmdGoDirectory_Click()
{
    Open(CurrentEngine().GuideAddress);
}

void GuidedSitesPage::cmdSubmitPage_Click()
{
    const GuidedEngine engine = CurrentEngine();
    if (!engine.SubmitAddress.isEmpty()) {
        Open(engine.SubmitAddress);
        return;
    }
    Questions::Tell(
        GetLocalizedText(11414,
                         u"%1 does not have a specific submit page per se.\r\nTo learn more, you'll "
                         "be taken to the Submission Guide for %1."_s,
                         {{u"%1"_s, engine.Name}}),
        GetLocalizedText(11415, u"Submit Page"_s));
    Open(engine.GuideAddress);
}

void GuidedSitesPage::cmdDeleteEngine_Click()
{
    const QString name = CurrentEngine().Name;
    GuidedEngines::DeleteCustomEngine(name);
    LoadGuidedEngines({}, mlstGuidedSubmissions->CurrentIndex());
    emit EngineDeleted(name);
}
