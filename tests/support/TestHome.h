#pragma once

#include "support/IdleMainForm.h"
#include "support/IdleMainWindow.h"

#include <QTemporaryDir>

/// A program folder and per-user settings of the test's own, and a stand-in for the main window.
/// Make it before anything asks AppInfo.
class TestHome {
public:
    TestHome()
    {
        qputenv("RANKORA_HOME", m_folder.path().toUtf8());
        qputenv("XDG_CONFIG_HOME", m_folder.filePath(QStringLiteral("config")).toUtf8());
    }

    QString Path() const { return m_folder.path(); }
    QString File(const QString &name) const { return m_folder.filePath(name); }

private:
    QTemporaryDir m_folder;
    IdleMainWindow m_mainWindow;
    IdleMainForm m_mainForm;
};
