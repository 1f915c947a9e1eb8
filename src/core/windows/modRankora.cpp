#include "core/windows/modRankora.h"

#include "core/windows/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

#include <QAction>
#include <QComboBox>
#include <QListWidget>
#include <QToolBar>

using namespace Qt::StringLiterals;

namespace {
/// The menu items that the toolbar's buttons stand for, in their order.
constexpr QLatin1StringView ButtonItems[] = {
    "mnuFileNew"_L1,      "mnuFileOpen"_L1,    "mnuFileSave"_L1,           "mnuMissionStart"_L1,
    "mnuMissionPause"_L1, "mnuMissionStop"_L1, "mnuMissionViewResults"_L1, "mnuHelpCommands(1)"_L1,
};
constexpr int StopButton = 6;

void EnableChooser(QWidget *chooser, bool enable)
{
    for (const auto name : {"mnuFile"_L1, "mnuEdit"_L1, "WindowMenu"_L1, "HelpMenu"_L1})
        if (QAction *item = GlobalModule::MenuItem(chooser, name))
            item->setEnabled(enable);
    chooser->setEnabled(enable); // and chkCloseOnNew with it
}

template <class Control> int Populate(Control *control, const QString &text, const QString &delimiter)
{
    control->clear();
    control->addItems(CommonProcs::Tokens(text, delimiter));
    return control->count();
}
} // namespace

namespace modRankora {

bool IsMissionRunning(bool showMessage)
{
    const auto forms = GlobalModule::LoadedForms();
    const bool running = std::any_of(forms.begin(), forms.end(), [](const QWidget *form) {
        const QAction *start = GlobalModule::MenuItem(form, u"mnuMissionStart"_s);
        return form != GlobalModule::MainWindow() && start && !start->isEnabled();
    });
    if (running && showMessage) {
        const QString text = CommonModule::GetLocalizedText(
            2516,
            u"Another mission is currently running. Please wait for it to complete before starting "
            "another, or schedule your missions to run in the Scheduler."_s);
        Questions::Tell(text + u"\r\nPress 'Ok' to allow the current mission to continue running."_s,
                        CommonModule::GetLocalizedText(2517, u"Mission Already Running"_s),
                        Questions::Icon::Warning);
    }
    return running;
}

void UpdateToolbarFromMenus(const QWidget *window)
{
    if (const QWidget *main = GlobalModule::MainWindow()) {
        for (int button = 1; button <= int(std::size(ButtonItems)); ++button) {
            bool enable = GlobalModule::IsMenuItemAvailable(window, ButtonItems[button - 1]);
            if (button == StopButton && GlobalModule::ProgramDownloadRunning)
                enable = true;
            if (QAction *action = main->findChild<QAction *>(u"Button(%1)"_s.arg(button)))
                action->setEnabled(enable);
        }
    }

    const QAction *fileNew = GlobalModule::MenuItem(window, u"mnuFileNew"_s);
    const auto forms = GlobalModule::LoadedForms();
    for (QWidget *form : forms)
        if (fileNew && form->isVisible() && form->inherits("frmNewMission"))
            EnableChooser(form, fileNew->isEnabled());
}

int PopulateList(QComboBox *box, const QString &text, const QString &delimiter)
{
    return Populate(box, text, delimiter);
}

int PopulateList(QListWidget *list, const QString &text, const QString &delimiter)
{
    return Populate(list, text, delimiter);
}

int SetListIndexByName(QComboBox *box, const QString &text)
{
    const int index = box->findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive);
    if (index >= 0)
        box->setCurrentIndex(index);
    return index;
}

int SetListIndexByName(QListWidget *list, const QString &text)
{
    const auto found = list->findItems(text, Qt::MatchExactly | Qt::MatchCaseSensitive);
    if (found.isEmpty())
        return -1;
    list->setCurrentItem(found.first());
    return list->row(found.first());
}
} // namespace modRankora
