#pragma once

#include <QApplication>

/// The application object of the programs with windows. It shows boxes and the
/// program's pointer, and lets no error out into the event loop.
class Application : public QApplication {
    Q_OBJECT
public:
    Application(int &argc, char **argv);

    bool notify(QObject *receiver, QEvent *event) override;

    /// Like deleteLater, but not before every handler that is under way has returned: one that
    /// waits in an event loop of its own still finds the object when it goes on.
    static void DeleteWhenIdle(QObject *object);

signals:
    /// The user has logged out: nobody is left who could answer a question.
    void SessionEnded();

protected:
    bool event(QEvent *event) override;
};
