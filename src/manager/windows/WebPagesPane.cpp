#include "manager/windows/WebPagesPane.h"

#include "controls/CmDialog.h"
#include "controls/Layouts.h"
#include "controls/MultiList.h"
#include "core/GlobalModule.h"
#include "core/SiteFolder.h"
#include "core/WebPageEditor.h"
#include "core/modRankora.h"
#include "manager/WebPages.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

#include <QLabel>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
/// Offers to make it the usual editor. False when the user wants no editing after all.
bool ConfirmOtherEditor(const QString &editor, const QString &usual)
{
    enum { UpdateDefault = 1, UseOnce };
    const int answer = Questions::Ask(
        {.Text =
             u"You have selected a new Web Page Editor, do you want this to be your new default Web Page Editor?"_s,
         .Title = u"Update Default Web Page Editor?"_s,
         .Picture = Questions::Icon::Question,
         .Buttons = {GetLocalizedText(8736, u"&Yes, Update Default"_s),
                     GetLocalizedText(8737, u"&No, Use This Once"_s),
                     GetLocalizedText(8773, u"No, Canc&el Edit"_s)}});
    if (answer == UpdateDefault && !GlobalModule::SetWebPageEditorPath(editor))
        Questions::Tell(u"The selected Web Page Editor is invalid or cannot be found: %1\r\n\r\n"
                        "The Web Page Editor will remain: \r\n%2"_s.arg(editor.trimmed(), usual),
                        u"WARNING! Invalid Path"_s, Questions::Icon::Warning);
    return answer == UpdateDefault || answer == UseOnce;
}
} // namespace

WebPagesPane::WebPagesPane(const OfferedTools &tools)
    : FolderPane({.SettingsKey = u"WebPageFolder"_s,
                  .FirstFolder = SiteFolder::Last(),
                  .ChooserTitle = u"Select the directory where your webpage files are located:"_s,
                  .CountCaption = u"Web Pages Listed: "_s,
                  .DeleteQuestion = u"Are you sure you want to delete the webpage file: "_s,
                  .Extension = ListedFiles::Extension::MayChange,
                  .BoxName = u"cboWebPageMRUFolder"_s,
                  .SelectName = u"cmdSelectWebPageFolder"_s,
                  .ListName = u"mlstWebpages"_s,
                  .CountName = u"lblWebPagesListed"_s,
                  .HelpName = u"cmdWebpageHelp"_s,
                  .PopupName = u"mnuWebPagePopup"_s},
                 new QLabel(u"Look In:"_s))
{
    NameFor(m_list, u"Web pages"_s);
    const auto add = [this](const QString &name, const QString &caption, auto handler) {
        return AddItem(this, u"mnuWebPagePopup"_s + name, caption, handler);
    };
    const auto addTool = [&](const QString &name, const QString &caption, MissionType type) {
        if (const auto openPage = tools.value(type).OpenPage)
            add(name, caption, [this, openPage] { openPage(CurrentPath()); });
    };
    QAction *browse = add(u"Browse"_s, u"Open in Browser"_s, &WebPagesPane::mnuWebPagePopupBrowse_Click);
    QAction *edit = add(u"Open"_s, u"Open in Editor"_s, &WebPagesPane::mnuWebPagePopupOpen_Click);
    add(u"OpenWith"_s, u"Open With..."_s, &WebPagesPane::mnuWebPagePopupOpenWith_Click);
    add(u"Rename"_s, u"Rename"_s, [this] { StartRename(); });
    QAction *remove = add(u"Delete"_s, u"Delete"_s, [this] { DeleteCurrent(); });
    addTool(u"CriticAnalysis"_s, u"Critic Analysis"_s, MissionType::Critic);
    addTool(u"LinkCheck"_s, u"Link Check"_s, MissionType::LinkTool);
    m_popup->setDefaultAction(browse);

    AddButton(u"cmdWebPageOpen"_s, u"&View"_s, browse);
    AddButton(u"cmdWebPageEdit"_s, u"&Edit"_s, edit);
    AddButton(u"cmdWebPageDelete"_s, u"&Delete"_s, remove);
    SpecifyColumns(WebPages::Columns());
}

QStringList WebPagesPane::Patterns() const
{
    return modRankora::WebPagePatterns();
}

bool WebPagesPane::HasParent() const
{
    return CommonProcs::GetFolder(Folder()) != Folder();
}

FolderPane::Rows WebPagesPane::RowsIn(ListOrder order) const
{
    Rows rows{{}, WebPages::Rows(Listing(), order)};
    if (HasParent())
        rows.Leading.append({u"<Up One Folder>"_s});
    for (const QString &name : Listing().Folders)
        rows.Leading.append({u'[' + name + u']'});
    return rows;
}

bool WebPagesPane::UpdateCommands()
{
    const bool isPage = !CurrentName().isEmpty();
    for (QAction *item : m_popup->actions())
        item->setVisible(isPage);
    return isPage;
}

void WebPagesPane::OpenCurrentRow()
{
    if (ShowsMessage() || m_list->CurrentIndex() == 0)
        return;
    const int folder = m_list->CurrentIndex() - (HasParent() ? 2 : 1);
    if (folder < 0)
        AddFolderToMRU(CommonProcs::GetFolder(Folder()));
    else if (folder < Listing().Folders.size())
        AddFolderToMRU(Listing().PathOf(Listing().Folders.at(folder)));
    else
        mnuWebPagePopupBrowse_Click();
}

void WebPagesPane::mnuWebPagePopupBrowse_Click()
{
    MainFormHost::Current().OpenURL(CurrentPath(), false);
}

void WebPagesPane::mnuWebPagePopupOpen_Click()
{
    WebPageEditor::Open(CurrentPath());
}

void WebPagesPane::mnuWebPagePopupOpenWith_Click()
{
    const QString page = CurrentPath();
    const QString usual = GlobalModule::GetWebPageEditorPath();
    const QString editor =
        CmDialog::ShowOpen(this,
                           {.DialogTitle = GetLocalizedText(8748, u"Select Editor to Use for Editing"_s),
                            .InitDir = CommonProcs::GetFolder(usual)});
    if (CommonProcs::FileExists(editor) && (editor == usual || ConfirmOtherEditor(editor, usual)))
        WebPageEditor::Start(editor, page);
}
