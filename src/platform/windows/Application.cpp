#include "platform/windows/Application.h"

#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/Screen.h"
#include "platform/windows/CommonModule.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/ProgramStyle.h"

#include <QPointer>
#include <QStyle>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {
// Of the windows' thread
int s_eventsUnderWay = 0;
QList<QPointer<QObject>> s_deleteWhenIdle;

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
    setStyle(new ProgramStyle);
    // Some settings tools force a palette upon programs, which the style has not seen.
    if (QPalette forced = palette(); forced.resolveMask() != 0) {
        style()->polish(forced);
        setPalette(forced);
    }
    setApplicationName(AppInfo::ProductName());
    setDesktopFileName(u"rankora"_s);
    setWindowIcon(CommonModule::ProgramIcon());
    Questions::SetPresenter(ShowMessageBox);
    connect(&CommonModule::GetScreen(), &Screen::MousePointerChanged, this, ShowPointer);
}

// Signals are guarded by ConnectHandler; this is for overridden event functions.
bool Application::notify(QObject *receiver, QEvent *event)
{
    bool handled = false;
    const bool counts = QThread::currentThread() == thread();
    if (counts)
        ++s_eventsUnderWay;
    Handlers::Guard([&] { handled = QApplication::notify(receiver, event); });
    if (counts && --s_eventsUnderWay == 0) {
        for (const QPointer<QObject> &object : std::exchange(s_deleteWhenIdle, {}))
            if (object)
                object->deleteLater();
    }
    return handled;
}

bool Application::event(QEvent *event)
{
    if (event->type() == QEvent::Quit && event->spontaneous())
        emit SessionEnded();
    return QApplication::event(event);
}

void Application::DeleteWhenIdle(QObject *object)
{
    if (s_eventsUnderWay == 0)
        object->deleteLater();
    else
        s_deleteWhenIdle.append(object);
}
