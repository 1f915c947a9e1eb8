#include "scheduler/windows/WindowPlacement.h"

#include "core/windows/GlobalModule.h"
#include "platform/Screen.h"
#include "platform/TextFunctions.h"
#include "scheduler/EventStore.h"

#include <QScreen>

using namespace Qt::StringLiterals;
using GlobalModule::PixelsFromTwips;

namespace {
const QString Section = u"Main Window"_s;
constexpr QSize UsualSize(880, 400);
constexpr int Tolerance = PixelsFromTwips(200);
} // namespace

void WindowPlacement::RestoreWindowPlacement(QWidget &window)
{
    const Profile store = EventStore::Read();
    const auto stored = [&](const QString &key, int above, int below, int usual) {
        const QString text = store.Get(Section, key);
        const int pixels = PixelsFromTwips(TextFunctions::LeadingInt(text));
        return TextFunctions::IsNumeric(text) && pixels > above && pixels < below ? pixels : usual;
    };
    const QRect area = window.screen()->availableGeometry();
    const QSize usual = UsualSize.boundedTo(area.size());
    window.resize(stored(u"Width"_s, PixelsFromTwips(4500), area.width() + Tolerance, usual.width()),
                  stored(u"Height"_s, PixelsFromTwips(1800), area.height() + Tolerance, usual.height()));
    const QPoint centred = area.center() - window.rect().center();
    window.move(stored(u"Left"_s, area.left() - Tolerance, area.right() - Tolerance, centred.x()),
                stored(u"Top"_s, area.top() - Tolerance, area.bottom() - Tolerance, centred.y()));
    if (store.Get(Section, u"Maximized"_s) == u"1")
        window.setWindowState(Qt::WindowMaximized);
}

void WindowPlacement::SaveWindowPlacement(const QWidget &window)
{
    EventStore::Change([&window](Profile &store) {
        const bool maximized = window.windowState().testFlag(Qt::WindowMaximized);
        const std::pair<QString, int> lengths[] = {{u"Width"_s, window.width()},
                                                   {u"Height"_s, window.height()},
                                                   {u"Top"_s, window.y()},
                                                   {u"Left"_s, window.x()}};
        for (const auto &[key, pixels] : lengths)
            if (!maximized && pixels > 0)
                store.Set(Section, key, QString::number(qRound(pixels * Screen::TwipsPerPixelX)));
        store.Set(Section, u"Maximized"_s, QString::number(maximized));
    });
}
