#include "platform/windows/CommonModule.h"

#include <QPainter>
#include <QPainterPath>
#include <QWidget>

namespace {
/// Three rising columns on a blue tile, the tallest in gold: the first place.
QPixmap DrawIcon(int size)
{
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(size / 16.0, size / 16.0);
    painter.setPen(Qt::NoPen);

    QLinearGradient tile(0, 0, 0, 16);
    tile.setColorAt(0, QColor(0x2f, 0x7d, 0xd1));
    tile.setColorAt(1, QColor(0x17, 0x4a, 0x8c));
    painter.setBrush(tile);
    painter.drawRoundedRect(QRectF(0, 0, 16, 16), 3, 3);

    painter.setBrush(QColor(0xdc, 0xe9, 0xf7));
    painter.drawRect(QRectF(3, 9, 2.6, 4));
    painter.drawRect(QRectF(6.7, 6, 2.6, 7));
    painter.setBrush(QColor(0xff, 0xc8, 0x3d));
    painter.drawRect(QRectF(10.4, 3, 2.6, 10));
    return picture;
}
} // namespace

QIcon CommonModule::ProgramIcon()
{
    static const QIcon icon = [] {
        QIcon made;
        for (const int size : {16, 24, 32, 48, 64, 128, 256})
            made.addPixmap(DrawIcon(size));
        return made;
    }();
    return icon;
}

void CommonModule::SetWindowIcon(QWidget *window)
{
    window->setWindowIcon(ProgramIcon());
}
