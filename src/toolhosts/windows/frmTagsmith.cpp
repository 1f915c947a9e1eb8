#include "toolhosts/windows/frmTagsmith.h"

#include "core/windows/GlobalModule.h"
#include "toolhosts/windows/HostedTools.h"
#include "toolhosts/windows/frmTSDuplicateFinder.h"

#include <QAction>
#include <QFileInfo>

using namespace Qt::StringLiterals;

frmTagsmith::frmTagsmith()
    : HostedToolWindow({u"Tagwarden Mission"_s, u"TS"_s, HostedTools::TagsmithHelp, 14})
    , TS(HostedTools::Tagsmith().MakeControl(*this))
{
    Host(TS, {TS->MinWidth(), TS->MinHeight()});
}

bool frmTagsmith::ShowFromDuplicateFinder(const QString &File, int DisplayTab)
{
    for (QAction *command : {mnuFileSave, mnuFileSaveAs, mnuFileDelete})
        command->setVisible(false);
    FromDuplicateFinder = true;
    const bool shown = TS->ShowFromDuplicateFinder(File, DisplayTab);
    Present();
    return shown;
}

void frmTagsmith::ShowHelpContents()
{
    ShowHelpTopic(HostedTools::HelpContents);
}

void frmTagsmith::Form_Unload()
{
    if (!FromDuplicateFinder || TS->PageUnchanged() || !QFileInfo(TS->PageFile()).isWritable())
        return;
    for (QWidget *form : GlobalModule::LoadedForms()) {
        if (auto *finder = qobject_cast<frmTSDuplicateFinder *>(form); finder && !finder->IsUnloaded()) {
            finder->DataChangedByMainForm(TS->PageFile());
            return;
        }
    }
}
