#include "shell/windows/frmHelp.h"

#include "core/windows/GlobalModule.h"
#include "platform/windows/CommonProcs.h"
#include "controls/HelpBrowser.h"
#include "shell/windows/ImageList.h"
#include "shell/windows/MissionKinds.h"

#include <QApplication>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {
/// "mission:mis" begins a mission of that kind; all else is for the user's browser.
void Open(const QUrl &link)
{
    if (link.scheme() != u"mission")
        MainFormHost::Current().OpenURL(link.toString(QUrl::FullyEncoded), true);
    else if (const MissionKind *kind = MissionKinds::OfFile(u'.' + link.path());
             kind && !QApplication::activeModalWidget())
        MainFormHost::Current().NewMission(kind->Type);
}

const HelpBrowser::Host Program{ImageList::Picture, Open};
} // namespace

frmHelp::frmHelp()
    : ToolWindow({11400, 7500, u"HelpWidth"_s, u"HelpHeight"_s})
    , m_browser(HelpBrowser::Furnish(this, Program))
{
    setObjectName(u"frmHelp"_s);
    InitChildForm();
}

HelpBrowser &frmHelp::Show()
{
    if (QWidget *dialog = QApplication::activeModalWidget())
        return HelpBrowser::ShowOver(dialog, Program);
    auto *form = GlobalModule::FindLoadedForm<frmHelp>();
    if (!form)
        form = new frmHelp;
    CommonProcs::ActivateForm(form);
    return *form->m_browser;
}
