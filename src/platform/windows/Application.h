#pragma once

#include <QApplication>

/// The application object of the programs with windows. It shows boxes and the
/// program's pointer, and lets no error out into the event loop.
class Application : public QApplication {
public:
    Application(int &argc, char **argv);

    bool notify(QObject *receiver, QEvent *event) override;
};
