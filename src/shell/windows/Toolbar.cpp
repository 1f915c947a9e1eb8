#include "shell/windows/Toolbar.h"

#include "core/GlobalModule.h"
#include "missions/windows/MissionCommandWindow.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/Localisation.h"
#include "shell/windows/ImageList.h"
#include "shell/windows/MainMenus.h"

#include <QLayout>
#include <QMenu>

using namespace Qt::StringLiterals;

namespace {
bool IsAvailable(const QAction *item)
{
    if (!item || !item->isVisible() || !item->isEnabled())
        return false;
    const QList<QObject *> holders = item->associatedObjects();
    return std::any_of(holders.begin(), holders.end(), [](const QObject *holder) {
        const auto *menu = qobject_cast<const QMenu *>(holder);
        return menu && menu->menuAction()->isEnabled();
    });
}
} // namespace

Toolbar::Toolbar(const MainMenus &menus)
{
    setMovable(false);
    toggleViewAction()->setVisible(false); // the settings say whether it is there
    layout()->setContentsMargins(6, 3, 6, 3);
    layout()->setSpacing(4);

    const auto own = [](QAction *item) { return [item] { return item; }; };
    const auto ofMission = [&menus](QAction *const MissionCommandWindow::*item) {
        return [&menus, item] { return menus.Mission() ? menus.Mission()->*item : nullptr; };
    };
    AddButton(u"New"_s, u"Create a new Mission"_s, own(menus.mnuFileNew));
    AddButton(u"Open"_s, u"Open an existing Mission"_s, own(menus.mnuFileOpen));
    AddButton(u"Save"_s, u"Save the current Mission"_s, ofMission(&MissionCommandWindow::mnuFileSave));
    addSeparator();
    AddButton(u"Start"_s, u"Start the current Mission"_s, ofMission(&MissionCommandWindow::mnuMissionStart));
    AddButton(u"Pause"_s, u"Pause or continue the running Mission"_s,
              ofMission(&MissionCommandWindow::mnuMissionPause));
    AddButton(u"Stop"_s, {}, ofMission(&MissionCommandWindow::mnuMissionStop));
    m_stop = m_buttons.last().Action;
    AddButton(u"Results"_s, u"View Results in Browser Window"_s,
              ofMission(&MissionCommandWindow::mnuMissionViewResults));
    addSeparator();
    AddButton(u"Help"_s, u"Show the help"_s, own(menus.mnuHelpContents));
}

void Toolbar::UseSmallButtons(bool small)
{
    setIconSize(small ? QSize(20, 20) : QSize(32, 32));
    setToolButtonStyle(small ? Qt::ToolButtonTextBesideIcon : Qt::ToolButtonTextUnderIcon);
}

void Toolbar::Refresh()
{
    using CommonModule::GetLocalizedText;
    const bool downloading = GlobalModule::ProgramDownloadRunning;
    m_stop->setToolTip(downloading ? GetLocalizedText(10440, u"Stop the current download"_s)
                                   : GetLocalizedText(10434, u"Stop the currently running Mission"_s));
    for (const Button &button : std::as_const(m_buttons)) {
        const QAction *item = button.Item();
        button.Action->setEnabled(downloading ? button.Action == m_stop : IsAvailable(item));
        // A command may bring a caption of its own for its button.
        button.Action->setIconText(item ? item->data().toString() : QString());
        button.Action->setCheckable(item && item->isCheckable());
        button.Action->setChecked(item && item->isChecked());
    }
}

void Toolbar::AddButton(const QString &name, const QString &tip, const std::function<QAction *()> &item)
{
    QAction *action = addAction(ImageList::Picture(name), name);
    action->setToolTip(tip);
    Named(widgetForAction(action), u"btn"_s + name);
    ConnectHandler(action, &QAction::triggered, this, [this, item] {
        if (GlobalModule::ProgramDownloadRunning)
            emit StopDownload();
        else
            item()->trigger();
        Refresh();
    });
    m_buttons.append({action, item});
}
