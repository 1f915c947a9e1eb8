#include "platform/windows/Application.h"

#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/Screen.h"
#include "platform/windows/CommonModule.h"
#include "platform/windows/MessageBox.h"

#include <QPainter>
#include <QPointer>
#include <QProxyStyle>
#include <QStyleOptionButton>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {
// Of the windows' thread
int s_eventsUnderWay = 0;
QList<QPointer<QObject>> s_deleteWhenIdle;

/// The system's style, with two gaps of Fusion filled.
class ProgramStyle : public QProxyStyle {
public:
    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                       const QWidget *widget) const override
    {
        const bool isFusion = baseStyle()->name() == "fusion"_L1;
        const auto *box = element == PE_IndicatorCheckBox || element == PE_IndicatorRadioButton
            ? qstyleoption_cast<const QStyleOptionButton *>(option)
            : nullptr;
        if (isFusion && box && box->palette.color(QPalette::Window).lightness() < MiddleLightness) {
            // Its frame is a shade of the window's colour: on a dark one, an empty box was not to be seen.
            QStyleOptionButton framed = *box;
            framed.palette.setColor(QPalette::Window, box->palette.color(QPalette::WindowText).darker(130));
            QProxyStyle::drawPrimitive(element, &framed, painter, widget);
            return;
        }
        QProxyStyle::drawPrimitive(element, option, painter, widget);
        // Lists and larger text boxes show the focus as lines of text do.
        if (isFusion && element == PE_Frame && option->state.testFlag(State_HasFocus)) {
            painter->setPen(option->palette.color(QPalette::Highlight));
            painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
        }
    }

private:
    static constexpr int MiddleLightness = 128;
};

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
