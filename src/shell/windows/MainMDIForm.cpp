#include "shell/windows/MainMDIForm.h"

#include "connectors/windows/Connectors.h"
#include "controls/ToolWindow.h"
#include "core/windows/GlobalModule.h"
#include "platform/Screen.h"
#include "platform/SettingsFile.h"
#include "platform/windows/HelpTopics.h"
#include "platform/windows/Localisation.h"
#include "platform/windows/PlatformChoice.h"
#include "settings/ApplicationSettings.h"
#include "shell/windows/ChildWindows.h"
#include "controls/HelpBrowser.h"
#include "shell/windows/ImageList.h"
#include "shell/windows/ListMenuBar.h"
#include "shell/windows/MainMenus.h"
#include "shell/windows/MissionKinds.h"
#include "shell/windows/ProductUpdates.h"
#include "shell/windows/StatusBar.h"
#include "shell/windows/Toolbar.h"
#include "shell/windows/frmHelp.h"
#include "shell/windows/frmNewMission.h"

#include <QCloseEvent>
#include <QGuiApplication>
#include <QHBoxLayout>
#include <QScopedValueRollback>
#include <QScreen>
#include <QStyle>

using namespace Qt::StringLiterals;

namespace {
constexpr QSize LeastSize(760, 440); // a Full HD screen at 200 percent is 540 high
constexpr QSize FirstSize(1280, 860);
} // namespace

MainMDIForm::MainMDIForm()
    : m_children(new ChildWindows)
    , m_menus(new MainMenus(*this, *m_children))
    , m_toolbar(new Toolbar(*m_menus))
    , m_sidebar(new ListMenuBar(*this))
    , StatusBar1(new StatusBar)
    , m_updates(new ProductUpdates(*this, *m_toolbar))
{
    Connectors::SignUp();
    setObjectName(u"MainMDIForm"_s);
    setWindowTitle(AppInfo::ProductName());
    setMenuBar(m_menus);
    addToolBar(m_toolbar);
    setStatusBar(StatusBar1);
    setCentralWidget(new QWidget);
    auto *row = new QHBoxLayout(centralWidget());
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(m_sidebar);
    row->addWidget(m_children, 1);
    setMinimumSize(LeastSize);
    const QRect room = screen()->availableGeometry().marginsRemoved({0, 32, 0, 8}); // for the frame
    setGeometry(
        QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, FirstSize.boundedTo(room.size()), room));
    Localisation::ApplyFormFonts(this);

    connect(m_children, &ChildWindows::Changed, this, &MainMDIForm::UpdateCommands);
    UpdateCommands();
    MainFormHost::SetCurrent(this);
    MainWindowHost::SetCurrent(this);
    HelpTopics::SetViewer([](int topic) { frmHelp::Show().ShowTopic(topic); });
}

MainMDIForm::~MainMDIForm()
{
    HelpTopics::SetViewer({});
    MainWindowHost::SetCurrent(nullptr);
    MainFormHost::SetCurrent(nullptr);
    m_children->disconnect(this);
}

void MainMDIForm::MDIForm_Load()
{
    m_sidebar->ShowUserTools();
    ShowListMenuBar(ApplicationSettings::Load().OutlookBar);
    InitToolbar(GlobalModule::ToolbarShown);
    if (GlobalModule::UnattendedRun && !PlatformChoice::HasScreen())
        return; // hidden windows are neither laid out nor drawn
    if (GlobalModule::UnattendedRun && GlobalModule::MinimizeRun)
        showMinimized();
    else
        show();
}

ToolWindow *MainMDIForm::ActiveForm() const
{
    return m_children->ActiveForm();
}

void MainMDIForm::InitChildForm(QWidget *form)
{
    const MissionKind *kind = MissionKinds::OfWindow(form);
    form->setWindowIcon(kind ? ImageList::Picture(kind->Name) : windowIcon());
    m_children->Add(static_cast<ToolWindow *>(form));
}

void MainMDIForm::FinalizeChildForm(QWidget *form)
{
    UpdateCommands();
    m_children->RememberState(static_cast<ToolWindow *>(form));
}

void MainMDIForm::UpdateCommands()
{
    ToolWindow *inFront = ActiveForm();
    m_menus->ShowCommandsOf(inFront);
    m_toolbar->Refresh();
    const QList<ToolWindow *> forms = m_children->Forms();
    const bool idle =
        std::none_of(forms.begin(), forms.end(), std::mem_fn(&ToolWindow::AllFunctionsDisabled));
    m_sidebar->setEnabled(idle);
    const MissionKind *kind = MissionKinds::OfWindow(inFront);
    m_sidebar->MarkTool(kind ? kind->Name : QString());
    // What became of one window's work is no news in the next.
    if (std::exchange(m_lastInFront, inFront) != inFront && idle)
        ClearStatus();
    for (ToolWindow *form : forms)
        if (qobject_cast<frmNewMission *>(form))
            form->setEnabled(idle);
}

void MainMDIForm::InitToolbar(bool visible)
{
    GlobalModule::ToolbarShown = visible;
    m_toolbar->UseSmallButtons(ApplicationSettings::Load().UseSmallToolbar);
    m_toolbar->setVisible(visible);
}

void MainMDIForm::ShowListMenuBar(bool visible)
{
    m_sidebar->setVisible(visible);
}

void MainMDIForm::ShowStatus(const QString &text)
{
    StatusBar1->SetText(text);
}

void MainMDIForm::ShowGauge(double value, double maximum)
{
    StatusBar1->SetGauge(value, maximum);
}

void MainMDIForm::ClearStatus()
{
    StatusBar1->Clear();
}

void MainMDIForm::PlaceWindow(int left, int top, int width, int height, bool maximized)
{
    const auto pixels = [](int twips) { return qRound(twips / Screen::TwipsPerPixelX); };
    const QRect place(pixels(left), pixels(top), pixels(width), pixels(height));
    // The screen that it was on may be gone, or smaller now.
    const QScreen *onScreen = QGuiApplication::screenAt({place.center().x(), place.top()});
    if (onScreen && onScreen->availableVirtualSize().boundedTo(place.size()) == place.size())
        setGeometry(place);
    if (maximized)
        setWindowState(Qt::WindowMaximized);
}

void MainMDIForm::SavePlacement()
{
    if (GlobalModule::UnattendedRun)
        return; // nobody has placed it, and there may be no screen
    const QRect place = normalGeometry();
    const auto write = [](QStringView key, int pixels) {
        SettingsFile::Write(u"Main Window", key, QString::number(int(pixels * Screen::TwipsPerPixelX)));
    };
    write(u"Left", place.left());
    write(u"Top", place.top());
    write(u"Width", place.width());
    write(u"Height", place.height());
    SettingsFile::Write(u"Main Window", u"Maximized", isMaximized() ? u"1"_s : u"0"_s);
}

void MainMDIForm::CloseAllWindows(bool withoutAsking)
{
    const QScopedValueRollback nobodyIsAsked(GlobalModule::UnattendedRun,
                                             GlobalModule::UnattendedRun || withoutAsking);
    m_children->CloseAll();
}

void MainMDIForm::changeEvent(QEvent *event)
{
    QMainWindow::changeEvent(event);
    // While it was minimised, the caption told a run's progress.
    if (event->type() == QEvent::WindowStateChange && !isMinimized())
        SetCaption(AppInfo::ProductName());
}

void MainMDIForm::resizeEvent(QResizeEvent *event)
{
    constexpr int RoomForNames = 960;
    m_sidebar->ShowNames(width() >= RoomForNames);
    QMainWindow::resizeEvent(event);
}

void MainMDIForm::closeEvent(QCloseEvent *event)
{
    event->ignore();
    if (m_children->CloseAll())
        GlobalModule::TERMINATEPROGRAM();
}
