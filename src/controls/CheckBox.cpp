#include "controls/CheckBox.h"

#include <QStyleOptionButton>
#include <QStylePainter>

using namespace Qt::StringLiterals;

CheckBox::CheckBox(const QString &text)
    : QCheckBox(text)
{
    setSizePolicy({QSizePolicy::Preferred, QSizePolicy::Minimum, QSizePolicy::CheckBox});
}

QSize CheckBox::minimumSizeHint() const
{
    const QSize whole = sizeHint();
    const int least = fontMetrics().averageCharWidth() * 40;
    return {qMin(whole.width(), least), whole.height()};
}

int CheckBox::heightForWidth(int width) const
{
    return sizeHint().height() + TextSize(BrokenText(width)).height() - TextSize(text()).height();
}

void CheckBox::paintEvent(QPaintEvent *)
{
    QStyleOptionButton option;
    initStyleOption(&option);
    option.text = BrokenText(width());
    QStylePainter(this).drawControl(QStyle::CE_CheckBox, option);
}

QSize CheckBox::TextSize(const QString &text) const
{
    return fontMetrics().size(Qt::TextShowMnemonic, text);
}

QString CheckBox::BrokenText(int width) const
{
    const int room = width - (sizeHint().width() - TextSize(text()).width());
    QString lines;
    QString line;
    for (const QString &word : text().split(u' ')) {
        const QString longer = line.isEmpty() ? word : line + u' ' + word;
        if (!line.isEmpty() && TextSize(longer).width() > room) {
            lines += line + u'\n';
            line = word;
        } else {
            line = longer;
        }
    }
    return lines + line;
}
