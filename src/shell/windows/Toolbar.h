#pragma once

#include <QToolBar>

#include <functional>

class MainMenus;

/// Buttons for the commonest menu items, always in their places.
class Toolbar : public QToolBar {
    Q_OBJECT
public:
    explicit Toolbar(const MainMenus &menus);

    void UseSmallButtons(bool small);
    /// Makes the buttons look as the menu items are now.
    void Refresh();

signals:
    /// Stop was pressed while GlobalModule::ProgramDownloadRunning is set.
    void StopDownload();

private:
    void AddButton(const QString &name, const QString &tip, const std::function<QAction *()> &item);

    struct Button {
        QAction *Action;
        std::function<QAction *()> Item; ///< null while no window has it
    };
    QList<Button> m_buttons;
    QAction *m_stop = nullptr;
};
