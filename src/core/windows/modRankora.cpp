#include "core/windows/modRankora.h"

#include "core/windows/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

#include <QAction>
#include <QComboBox>
#include <QListWidget>

using namespace Qt::StringLiterals;

namespace {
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
        const auto *start = form->findChild<QAction *>(u"mnuMissionStart"_s, Qt::FindDirectChildrenOnly);
        return start && !start->isEnabled();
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
