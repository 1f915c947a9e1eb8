#include <QLibrary>
#include <QObject>
#include <QVariant>

#include <iostream>
#include <memory>

/// LIBRARY STORE [NAME_cfg.ini]: builds the store, loads the export, and prints the outcome.
int main(int argc, char *argv[])
{
    QLibrary library(QString::fromLocal8Bit(argv[1]));
    const auto create =
        reinterpret_cast<QObject *(*)(const char *)>(library.resolve("lldbmanager_CreateObject"));
    if (!create) {
        std::cout << qPrintable(library.errorString());
        return 1;
    }
    const std::unique_ptr<QObject> updater(create("{546c17cb-9f75-45fa-9415-3b5baf2a0e2a}"));
    const std::unique_ptr<QObject> error(create("Error"));
    const QString store = QString::fromLocal8Bit(argv[2]);
    updater->setProperty("CallerSoftwareVersion", QStringLiteral("7.1b"));
    try {
        bool called =
            QMetaObject::invokeMethod(updater.get(), "BuildMissingDataStoreObjects", Q_ARG(QString, store));
        if (argc > 3)
            called &= QMetaObject::invokeMethod(updater.get(), "LoadLLData", Q_ARG(QString, store),
                                                Q_ARG(QString, QString::fromLocal8Bit(argv[3])),
                                                Q_ARG(QObject *, error.get()));
        const QObject *outcome = updater->property("Error").value<QObject *>();
        std::cout << outcome->property("errNum").toInt() << ' '
                  << qPrintable(outcome->property("errDesc").toString());
        return called ? 0 : 1;
    } catch (const std::exception &raised) {
        std::cout << "raised: " << raised.what();
    }
}
