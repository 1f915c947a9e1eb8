#include "controls/Boxes.h"

#include "platform/windows/CommonProcs.h"

#include <QAbstractButton>
#include <QLineEdit>

void SetWholeText(QLineEdit *box, const QString &text)
{
    if (text == box->text())
        return;
    box->setMaxLength(qMax(box->maxLength(), int(text.size())));
    box->setText(text);
}

QLineEdit *FitToDigits(QLineEdit *box, int digits)
{
    constexpr int Margins = 3;
    box->setAlignment(Qt::AlignRight);
    box->setFixedWidth((digits + Margins) * box->fontMetrics().horizontalAdvance(u'0'));
    return box;
}

bool BrowseInto(QLineEdit *box, const QString &startFolder, const QString &title)
{
    const QString folder = CommonProcs::BrowseForFolder(startFolder, box, title);
    if (!folder.isEmpty())
        SetWholeText(box, folder);
    return !folder.isEmpty();
}

void EnableWith(QAbstractButton *box, const QList<QWidget *> &controls)
{
    for (QWidget *control : controls) {
        control->setEnabled(box->isChecked());
        QObject::connect(box, &QAbstractButton::toggled, control, &QWidget::setEnabled);
    }
}
