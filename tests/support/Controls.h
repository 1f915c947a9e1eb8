#pragma once

#include "platform/windows/Application.h"

#include <QInputDialog>
#include <QTest>
#include <QTimer>

// Windows as a person uses them: controls are found by name, dialogs worked on as they open.

template <class Control = QWidget> Control *Find(const QWidget &window, const QString &name)
{
    auto *control = window.findChild<Control *>(name);
    if (!control)
        qFatal("No %s", qPrintable(name));
    return control;
}

/// Clicks on the left, where a check box has its box.
inline void Press(const QWidget &window, const QString &button)
{
    auto *control = Find(window, button);
    QTest::mouseClick(control, Qt::LeftButton, {}, {10, control->height() / 2});
}

/// Works on the next dialog that opens.
template <class Dialog, class Work> void InDialog(Work work)
{
    QTimer::singleShot(0, qApp, [work] {
        auto *dialog = qobject_cast<Dialog *>(QApplication::activeModalWidget());
        QVERIFY(dialog);
        work(*dialog);
    });
}

/// Enters the texts into the next input boxes, one after the other.
inline void Answer(const QStringList &texts)
{
    InDialog<QInputDialog>([texts](QInputDialog &box) {
        box.setTextValue(texts.first());
        if (texts.size() > 1)
            Answer(texts.mid(1));
        box.accept();
    });
}

/// Runs the test in an application like that of the programs.
#define WINDOW_TEST_MAIN(Test)                                                                               \
    int main(int argc, char **argv)                                                                          \
    {                                                                                                        \
        Application application(argc, argv);                                                                 \
        Test test;                                                                                           \
        return QTest::qExec(&test, argc, argv);                                                              \
    }
