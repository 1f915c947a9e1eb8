#include "toolhosts/windows/frmTSDuplicateFinder.h"

#include "platform/windows/CommonProcs.h"
#include "toolhosts/windows/HostedTools.h"
#include "toolhosts/windows/frmTagsmith.h"

using namespace Qt::StringLiterals;

frmTSDuplicateFinder::frmTSDuplicateFinder()
    : ToolWindow({.WidthKey = u"Width"_s, .HeightKey = u"Height"_s, .Section = u"FinderWindow"_s})
    , TSD(HostedTools::Tagsmith().MakeFinder(*this))
{
    TSD->setObjectName(u"TSD"_s);
    FillWithControl(this, TSD, {TSD->MinWidth(), TSD->MinHeight()});
    InitChildForm();
}

void frmTSDuplicateFinder::ShowFromMDI(Mode MissionType)
{
    TSD->SetMissionType(MissionType);
    setWindowTitle(TSD->MissionType() == DuplicateTags ? u"Duplicate Tag Finder"_s : u"Missing Tag Finder"_s);
    CommonProcs::ActivateForm(this);
}

bool frmTSDuplicateFinder::ShowHelp()
{
    ShowHelpID(TSD->MissionType() == DuplicateTags ? 15 : 16);
    return true;
}

void frmTSDuplicateFinder::EditFile(const QString &File, int DisplayTab)
{
    (new frmTagsmith)->ShowFromDuplicateFinder(File, DisplayTab);
}

void frmTSDuplicateFinder::ShowHelpID(int nId)
{
    HostedTools::ShowHelp(HostedTools::TagsmithHelp, nId);
}

void frmTSDuplicateFinder::ShowHelpContents()
{
    ShowHelpID(HostedTools::HelpContents);
}

bool frmTSDuplicateFinder::Form_QueryUnload()
{
    bool cancel = false;
    TSD->QueryUnload(cancel);
    return !cancel;
}
