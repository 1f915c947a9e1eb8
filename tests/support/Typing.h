#pragma once

#include "support/Controls.h"

/// In place of what the box holds. A line feed is the Return key.
inline void Type(QWidget *box, const QString &text)
{
    box->setFocus();
    QTest::sendKeyEvent(QTest::Click, box, Qt::Key_A, QChar(1),
                        Qt::ControlModifier); // as a keyboard sends it
    QTest::keyClick(box, Qt::Key_Delete);
    for (const QChar character : text) {
        if (character == u'\n')
            QTest::keyClick(box, Qt::Key_Return);
        else
            QTest::keyClicks(box, character);
    }
}

inline void Type(const QWidget &window, const QString &box, const QString &text)
{
    Type(Find(window, box), text);
}

inline QString TextOf(const QWidget &window, const QString &control)
{
    return Find(window, control)->property("text").toString();
}
