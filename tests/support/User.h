#pragma once

#include <QApplication>
#include <QLineEdit>
#include <QListWidget>
#include <QPointer>
#include <QTest>
#include <QTimer>

#include <functional>

inline void ClickRow(QListWidget *list, int row)
{
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualItemRect(list->item(row)).center());
}

/// Works in the modal dialogs that come up, one step for each. Those that only offer to cancel a wait need
/// none.
class User : public QTimer {
public:
    using Step = std::function<void(QWidget *)>;

    explicit User(const QList<Step> &steps)
        : m_steps(steps)
    {
        callOnTimeout(this, [this] {
            QWidget *dialog = QApplication::activeModalWidget();
            if (!dialog || dialog == m_last || m_steps.isEmpty()
                || dialog->objectName() == QLatin1String("frmAbort"))
                return;
            m_last = dialog;
            m_steps.takeFirst()(dialog);
        });
        start(0);
    }
    bool IsDone() const { return m_steps.isEmpty(); }

private:
    QList<Step> m_steps;
    QPointer<QWidget> m_last;
};

/// Types the text into the dialog's box and presses Return.
inline User::Step Enter(const QString &text)
{
    return [text](QWidget *dialog) {
        auto *line = dialog->findChild<QLineEdit *>();
        line->selectAll();
        QTest::keyClicks(line, text);
        QTest::keyClick(line, Qt::Key_Return);
    };
}
