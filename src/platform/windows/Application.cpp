#include "platform/windows/Application.h"

#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/Screen.h"
#include "platform/windows/CommonModule.h"
#include "platform/windows/MessageBox.h"

namespace {
void ShowPointer(int pointer)
{
    while (QGuiApplication::overrideCursor())
        QGuiApplication::restoreOverrideCursor();
    if (pointer != Screen::Normal)
        QGuiApplication::setOverrideCursor(pointer == Screen::BusyArrow ? Qt::BusyCursor : Qt::WaitCursor);
}
} // namespace

Application::Application(int &argc, char **argv)
    : QApplication(argc, argv)
{
    setApplicationName(AppInfo::ProductName());
    setWindowIcon(CommonModule::ProgramIcon());
    Questions::SetPresenter(ShowMessageBox);
    connect(&CommonModule::GetScreen(), &Screen::MousePointerChanged, this, ShowPointer);
}

// Signals are guarded by ConnectHandler; this is for overridden event functions.
bool Application::notify(QObject *receiver, QEvent *event)
{
    bool handled = false;
    Handlers::Guard([&] { handled = QApplication::notify(receiver, event); });
    return handled;
}
