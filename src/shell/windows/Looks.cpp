#include "shell/windows/Looks.h"

#include "shell/windows/ImageList.h"

#include <QLabel>

using namespace Qt::StringLiterals;

QFont Scaled(QFont font, double factor)
{
    font.setPointSizeF(font.pointSizeF() * factor);
    return font;
}

QLabel *Heading(const QString &text, double factor)
{
    auto *label = new QLabel(text);
    QFont font = Scaled(label->font(), factor);
    font.setBold(true);
    label->setFont(font);
    return label;
}

QLabel *PictureLabel(const QIcon &picture, int side)
{
    auto *label = new QLabel;
    label->setPixmap(picture.pixmap(side));
    label->setFixedSize(side, side);
    return label;
}

void PutOnGround(QWidget *widget)
{
    QPalette palette;
    palette.setColor(QPalette::Window, ImageList::Ground);
    palette.setColor(QPalette::WindowText, ImageList::TextOnGround);
    palette.setColor(QPalette::Disabled, QPalette::WindowText, ImageList::HintOnGround);
    palette.setColor(QPalette::PlaceholderText, ImageList::HintOnGround);
    widget->setPalette(palette);
    widget->setAutoFillBackground(true);
}

QString Literally(QString text)
{
    return text.replace(u'&', "&&"_L1);
}
