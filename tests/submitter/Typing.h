#pragma once

#include "platform/Questions.h"

#include <QTest>
#include <QWidget>

/// In place of what the box holds.
inline void Type(QWidget *box, const QString &text)
{
    box->setFocus();
    QTest::keyClick(box, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(box, Qt::Key_Delete);
    QTest::keyClicks(box, text);
}

/// The texts of the boxes since the last look.
inline QStringList Told()
{
    QStringList texts;
    for (const Questions::Box &box : Questions::TakeAsked())
        texts.append(box.Text);
    return texts;
}
