#include "platform/windows/PlatformChoice.h"

#include <QGuiApplication>

namespace {
constexpr char PlatformVariable[] = "QT_QPA_PLATFORM";

/// Qt takes the first of them that works. The last needs no screen.
QByteArray Platforms()
{
    QByteArray platforms;
    if (!qEnvironmentVariableIsEmpty("DISPLAY"))
        platforms += "xcb;";
    if (!qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY"))
        platforms += "wayland;";
    return platforms + "offscreen";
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
    return m_givenByUser || QGuiApplication::platformName() != u"offscreen";
}
