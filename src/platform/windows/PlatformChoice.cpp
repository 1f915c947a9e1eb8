#include "platform/windows/PlatformChoice.h"

#include <QGuiApplication>

namespace {
constexpr char PlatformVariable[] = "QT_QPA_PLATFORM";

/// Qt takes the first of them that works. The last needs no screen, and loads no fonts.
QByteArray Platforms()
{
    QByteArray platforms;
    if (!qEnvironmentVariableIsEmpty("DISPLAY"))
        platforms += "xcb;";
    if (!qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY"))
        platforms += "wayland;";
    return platforms + "minimal";
}
} // namespace

PlatformChoice::PlatformChoice()
    : m_givenByUser(!qEnvironmentVariableIsEmpty(PlatformVariable))
{
    if (!m_givenByUser)
        qputenv(PlatformVariable, Platforms());
}

bool PlatformChoice::Finish() const
{
    if (!m_givenByUser)
        qunsetenv(PlatformVariable); // browsers and tools choose for themselves
    return m_givenByUser || HasScreen();
}

bool PlatformChoice::HasScreen()
{
    const QString platform = QGuiApplication::platformName();
    return platform != u"minimal" && platform != u"offscreen";
}
