#include "shell/windows/HostedKinds.h"

#include "controls/HelpBrowser.h"
#include "core/GlobalModule.h"
#include "platform/CommonProcs.h"
#include "platform/Questions.h"
#include "platform/windows/CommonProcs.h"
#include "shell/windows/MainMDIForm.h"
#include "shell/windows/frmHelp.h"
#include "shell/windows/frmNewMission.h"
#include "toolhosts/windows/HostedTools.h"
#include "toolhosts/windows/frmCloakwell.h"
#include "toolhosts/windows/frmTSDuplicateFinder.h"
#include "toolhosts/windows/frmTagsmith.h"
#include "toolhosts/windows/frmTethermark.h"

using namespace Qt::StringLiterals;

namespace {
class ToolCallBack : public ICtlEvents {
    void SetStatus(const QString &text, double gaugeValue, double gaugeMaximum) override
    {
        GlobalModule::SetStatus(text, gaugeValue, gaugeMaximum);
    }
    void ShowHelpIDFromFile(int topic, const QString &helpFile) override
    {
        const QString page = u"%1/%2.html"_s.arg(helpFile, QString::number(topic));
        if (CommonProcs::FileExists(page))
            frmHelp::Show().ShowOutsidePage(page);
        else
            Questions::Tell(u"The tool's help page %1 is missing."_s.arg(page), u"Help"_s);
    }
    void OpenURL(const QString &address) override { MainFormHost::Current().OpenURL(address, true); }
};

QWidget *BeginTagEditor(QWidget *)
{
    auto *form = new frmTagsmith;
    form->TS->NewMission();
    return form;
}

template <frmTSDuplicateFinder::Mode mode> QWidget *BeginFinder(QWidget *)
{
    auto *form = new frmTSDuplicateFinder;
    form->ShowFromMDI(mode);
    return form;
}

QWidget *BeginPageCodeTool(QWidget *)
{
    auto *form = new frmCloakwell;
    form->ctlMission->NewMission();
    return form;
}

void CheckLinks(const QString &page)
{
    auto *form = new frmTethermark;
    CommonProcs::ActivateForm(form);
    form->TKC->CheckWebPage(page);
}
} // namespace

QList<MissionKind> HostedKinds()
{
    static ToolCallBack callBack;
    HostedTools::SetCallBack(callBack);

    QList<MissionKind> kinds;
    if (GlobalModule::IsTagsmithAvailable())
        kinds.append(
            {.Type = MissionType::MetaTagTool,
             .Name = u"Tagwarden"_s,
             .Purpose = u"Edit meta tags"_s,
             .Description =
                 u"Easily check and update the often-critical Title and Meta tags on your site with Tagwarden."_s,
             .Begin =
                 [](QWidget *frame) {
                     return static_cast<MainMDIForm *>(frame)->ShowChooser(ChooserMode::MetaTags);
                 },
             .WindowClass = &frmTagsmith::staticMetaObject,
             .Extension = u"tsf"_s,
             .Filter = u"Tagwarden Mission Files (*.tsf)|*.tsf"_s,
             .MakeWindow = MakeMissionWindow<frmTagsmith>});
    if (GlobalModule::IsTethermarkAvailable())
        kinds.append({.Type = MissionType::LinkTool,
                      .Name = u"Tether Mark"_s,
                      .Purpose = u"Check links"_s,
                      .Description =
                          u"Defend your web site from broken links! Broken links often creep into a site "
                          "unnoticed. Tether Mark will do a thorough and extensive scan of your site "
                          "to check for broken links or images."_s,
                      .WindowClass = &frmTethermark::staticMetaObject,
                      .Extension = u"tkm"_s,
                      .Filter = u"Tether Mark Mission Files (*.tkm)|*.tkm"_s,
                      .MakeWindow = MakeMissionWindow<frmTethermark>,
                      .RunsUnattended = true,
                      .OpenPage = CheckLinks});
    if (GlobalModule::IsCloakwellAvailable())
        kinds.append({.Type = MissionType::PageCodeTool,
                      .Name = u"Cloak Well"_s,
                      .Purpose = u"Protect page code"_s,
                      .Description = u"Cloak Well helps protect your web pages' HTML source code."_s,
                      .Begin = BeginPageCodeTool,
                      .WindowClass = &frmCloakwell::staticMetaObject,
                      .Extension = u"cwf"_s,
                      .Filter = u"Cloak Well Mission Files (*.cwf)|*.cwf"_s,
                      .MakeWindow = MakeMissionWindow<frmCloakwell>});
    return kinds;
}

const QList<MissionKind> &MissionKinds::MetaTagTools()
{
    static const QList<MissionKind> kinds{
        {.Type = MissionType::TagEditor,
         .Name = u"Multi-File Tag Editor"_s,
         .Description = u"Easily add, update, and delete meta tags from one or more files. This is useful if "
                        "you wish to make the same change, or add the same keyword, to an entire group or "
                        "directory of files."_s,
         .Begin = BeginTagEditor},
        {.Type = MissionType::DuplicateFinder,
         .Name = u"Duplicate Tag Finder"_s,
         .Description = u"Quickly locate and correct pages with duplicate title or meta tags. To maximize "
                        "your visibility with the search engines, you should try to make each title and "
                        "meta tag unique, while including your most important keywords in them."_s,
         .Begin = BeginFinder<frmTSDuplicateFinder::DuplicateTags>},
        {.Type = MissionType::MissingFinder,
         .Name = u"Missing Tag Finder"_s,
         .Description = u"Quickly locate all pages with missing meta or title tags so that you can easily "
                        "fix them. Although not all search engines look at meta tags when they rank your "
                        "page, they do consider the title tag to be very important."_s,
         .Begin = BeginFinder<frmTSDuplicateFinder::MissingTags>},
    };
    return kinds;
}
