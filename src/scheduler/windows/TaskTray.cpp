#include "scheduler/windows/TaskTray.h"

#include "platform/windows/Localisation.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace {
QPixmap Draw(int size, bool active)
{
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(size / 16.0, size / 16.0);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(active ? 0x2467b0 : 0x6b7480));
    painter.drawRoundedRect(QRectF(0, 0, 16, 16), 3, 3);

    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(Qt::white, 1.3));
    painter.drawEllipse(QPointF(8, 8), 5.4, 5.4);
    painter.setPen(QPen(QColor(0xffc83d), 1.4, Qt::SolidLine, Qt::RoundCap));
    const QList<QLineF> hands{{8, 8, 8, 4.9}, {8, 8, 10.2, 9.4}};
    const QList<QLineF> pause{{6.6, 6, 6.6, 10}, {9.4, 6, 9.4, 10}};
    painter.drawLines(active ? hands : pause);
    return picture;
}
} // namespace

TaskTray::TaskTray(QWidget *window)
    : QSystemTrayIcon(window)
{
    auto *menu = Named(new QMenu(u"SchedulerMenu"_s, window), u"mnuScheduler"_s, 32700);
    mnuStart = Named(menu->addAction(u"Restart Scheduler"_s), u"mnuStart"_s, 32701);
    mnuSuspend = Named(menu->addAction(u"Suspend Scheduler"_s), u"mnuSuspend"_s, 32702);
    menu->addSeparator();
    mnuExit = Named(menu->addAction(u"Exit Scheduler"_s), u"mnuExit"_s, 32704);
    menu->addSeparator();
    mnuProp = Named(menu->addAction(u"Show Scheduler"_s), u"mnuProp"_s, 32706);
    mnuViewLog = Named(menu->addAction(u"View Scheduler Log"_s), u"mnuViewLog"_s, 32707);
    setContextMenu(menu);
    setToolTip(u"Rankora Scheduler"_s);
    ShowActive(true);
    // Many trays never report a double click.
    connect(this, &QSystemTrayIcon::activated, this, [this](ActivationReason reason) {
        if (reason == Trigger || reason == DoubleClick)
            mnuProp->trigger();
    });
}

QIcon TaskTray::Picture(bool active)
{
    QIcon icon;
    for (const int size : {16, 22, 32, 48, 64, 128})
        icon.addPixmap(Draw(size, active));
    return icon;
}

void TaskTray::ShowActive(bool active)
{
    setIcon(Picture(active));
    mnuStart->setEnabled(!active);
    mnuSuspend->setEnabled(active);
}
