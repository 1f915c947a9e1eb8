#include "critic/windows/PageEditorTab.h"

#include "controls/Layouts.h"
#include "controls/TextBox.h"
#include "core/GlobalModule.h"
#include "core/KeywordPhrases.h"
#include "critic/CriticChecks.h"
#include "critic/PageRules.h"
#include "critic/PageSearch.h"
#include "critic/windows/PageFiles.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/FailSafe.h"
#include "platform/Screen.h"

#include <QFontDatabase>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using Questions::Icon;

PageEditorTab::PageEditorTab(std::function<CriticMission()> shownMission, std::function<QString()> markedPage)
    : LabPartial(Named(Hint(u"Using Partial Matching"_s), u"LabPartial"_s))
    , m_shownMission(std::move(shownMission))
    , m_markedPage(std::move(markedPage))
    , txtPageName(Named(new QLineEdit, u"txtPageName"_s))
    , cmdSelectforEditor(Named(new QPushButton(u"Select..."_s), u"cmdSelectforEditor"_s, 23351))
    , optViewMainPage(Named(new QRadioButton(u"View Main Page"_s), u"optViewPage(0)"_s, 23348))
    , optViewComparePage(Named(new QRadioButton(u"View Compare Page"_s), u"optViewPage(1)"_s, 23347))
    , cmdFindnext(Named(new QPushButton(u"Find &Next"_s), u"cmdFindnext"_s, 23352))
    , TextBuffer(Named(new TextBox, u"TextBuffer"_s))
    , cmdViewEditPage(Named(new QPushButton(u"&View Page"_s), u"cmdViewEditPage"_s, 23344))
    , cmdEditNow(Named(new QPushButton(u"E&dit Web Page Now..."_s), u"cmdEditNow"_s, 23343))
    , cmdSavePage(Named(new QPushButton(u"Save"_s), u"cmdSavePage"_s))
    , cmdSavePageAs(Named(new QPushButton(u"Save As..."_s), u"cmdSavePageAs"_s, 23350))
{
    BuildLayout();
    ShowView(false);

    connect(TextBuffer, &TextBox::Change, this, [this] {
        PageEdited = !TextBuffer->Text().isEmpty();
        m_searchFrom = 0;
        UpdateControls();
    });
    const auto handle = [this](QAbstractButton *button, auto handler) {
        ConnectHandler(button, &QAbstractButton::clicked, this, handler);
    };
    handle(cmdSelectforEditor, &PageEditorTab::cmdSelectforEditor_Click);
    handle(optViewMainPage, [this] { optViewPage_Click(false); });
    handle(optViewComparePage, [this] { optViewPage_Click(true); });
    handle(cmdFindnext, &PageEditorTab::cmdFindnext_Click);
    handle(cmdViewEditPage, &PageEditorTab::cmdViewEditPage_Click);
    handle(cmdEditNow, &PageEditorTab::cmdEditNow_Click);
    handle(cmdSavePage, &PageEditorTab::SavePage);
    handle(cmdSavePageAs, &PageEditorTab::cmdSavePageAs_Click);
}

void PageEditorTab::BuildLayout()
{
    txtPageName->setReadOnly(true);
    LabPartial->setWordWrap(false);
    TextBuffer->setAccessibleName(u"The page's HTML"_s);
    TextBuffer->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    TextBuffer->setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    setFocusProxy(cmdSelectforEditor);

    QHBoxLayout *name = BoxRow(txtPageName, {cmdSelectforEditor});
    name->insertWidget(0, Named(LabelFor(txtPageName, u"Page:"_s), u"Label6"_s, 23354));
    QHBoxLayout *view = SentenceRow({optViewMainPage, optViewComparePage});
    view->addWidget(LabPartial);
    view->addWidget(cmdFindnext);

    QVBoxLayout *page = PageLayout(this);
    page->setSpacing(8);
    page->addLayout(name);
    page->addLayout(view);
    page->addWidget(TextBuffer, 1);
    page->addLayout(ButtonRow({cmdViewEditPage, cmdEditNow}, {cmdSavePage, cmdSavePageAs}));
}

void PageEditorTab::UpdateControls()
{
    const bool hasFile = !txtPageName->text().isEmpty();
    cmdViewEditPage->setEnabled(hasFile);
    cmdEditNow->setEnabled(hasFile && !m_showsComparePage);
    cmdSavePage->setEnabled(PageEdited && !m_showsComparePage && hasFile);
    cmdSavePageAs->setEnabled(PageEdited && !m_showsComparePage);
}

void PageEditorTab::ShowView(bool comparePage)
{
    m_showsComparePage = comparePage;
    (comparePage ? optViewComparePage : optViewMainPage)->setChecked(true);
    UpdateControls();
}

void PageEditorTab::Load(const CriticMission &mission)
{
    if (!PageEdited && CommonProcs::FileExists(mission.EditPageName))
        LoadEditor(mission.EditPageName, mission.ViewComparePage);
}

void PageEditorTab::Save(CriticMission &mission) const
{
    mission.EditPageName = txtPageName->text();
    mission.ViewComparePage = m_showsComparePage;
}

/// The user comes back, perhaps from another editor.
bool PageEditorTab::event(QEvent *event)
{
    if (event->type() == QEvent::WindowActivate)
        FollowOtherPrograms();
    return CriticTab::event(event);
}

void PageEditorTab::Enter()
{
    FollowOtherPrograms();
    optViewComparePage->setEnabled(m_showsComparePage || !ComparisonFile().isEmpty());
    const QString file = MainFile();
    if (!PageEdited && !m_showsComparePage && file != txtPageName->text() && CommonProcs::FileExists(file))
        LoadEditor(file, false);
    m_searchFrom = 0;
}

void PageEditorTab::ChoosePage(const QString &path)
{
    if (!OfferToSave())
        return;
    emit PageChosen(path);
    LoadEditor(path, false);
}

void PageEditorTab::ShowAnalysedPage(const QString &path, const QHash<QString, QString> &copies)
{
    m_copies = copies;
    optViewComparePage->setEnabled(!ComparisonFile().isEmpty());
    LoadEditor(path, false);
}

// Loading and searching

QString PageEditorTab::MainFile() const
{
    const CriticMission mission = m_shownMission();
    return PageRules::IsAddress(mission.PageName) ? mission.InfoPageName : mission.PageName;
}

/// That of the marked comparison page, else of the first that has one.
QString PageEditorTab::ComparisonFile() const
{
    for (const QString &page : QStringList(m_markedPage()) + m_shownMission().PagesToCompare()) {
        const QString file = PageRules::IsAddress(page) ? m_copies.value(page) : page;
        if (!file.isEmpty())
            return file;
    }
    return {};
}

/// After false the editor is as it was.
bool PageEditorTab::LoadEditor(const QString &path, bool comparePage)
{
    if (!CommonProcs::FileExists(path)) {
        Questions::Tell(8750,
                        u"Please select a local file for editing or run the Zara Veveda so it can be "
                        "downloaded for local editing."_s,
                        501, u"File Error"_s, Icon::Warning);
        emit PageMissing();
        return false;
    }
    try {
        m_page = EditorPage(path);
    } catch (const RunTimeError &error) {
        Questions::Tell(
            GetLocalizedText(8754, u"File Error %1 - %2\r\nLoad Aborted!"_s,
                             {{u"%1"_s, QString::number(error.Number)}, {u"%2"_s, error.Description}}),
            GetLocalizedText(8755, u"File Open Error"_s), Icon::Error);
        return false;
    }
    const BusyPointer busy;
    const QSignalBlocker noEdit(this);
    txtPageName->setText(path);
    TextBuffer->SetText(m_page.Text());
    PageEdited = EditorNeedsSaveAs = false;
    m_searchFrom = 0;
    ShowView(comparePage);
    SEARCHNEXT();
    return true;
}

/// What was not edited here is shown as it is now.
void PageEditorTab::FollowOtherPrograms()
{
    FailSafe::Quietly([this] {
        if (!PageEdited && m_page.IsOutdated())
            LoadEditor(txtPageName->text(), m_showsComparePage);
    });
}

/// After the last match the search begins at the top again.
bool PageEditorTab::SEARCHNEXT()
{
    const CriticMission mission = m_shownMission();
    const auto match =
        PageSearch(TextBuffer->Text(), mission.SelectedKeyword, mission.CaseSensitive, mission.PartialMatches)
            .Next(m_searchFrom);
    m_searchFrom = match ? match->End() : 0;
    if (match)
        TextBuffer->SetSelection(int(match->Start), int(match->Length));
    return match.has_value();
}

void PageEditorTab::cmdFindnext_Click()
{
    const CriticMission mission = m_shownMission();
    if (const auto refusal = CriticChecks::CheckKeywordGiven(mission)) {
        Tell(*refusal);
        emit KeywordRequired();
        return;
    }
    const bool fromTheTop = m_searchFrom == 0;
    const QString phrase = ModAnalyzer::StripQuotes(mission.SelectedKeyword).trimmed();
    if (SEARCHNEXT())
        TextBuffer->setFocus();
    else if (!fromTheTop)
        Questions::Tell(GetLocalizedText(8761, u"No more matches found."_s), AppInfo::ProductName(),
                        Icon::None);
    else
        Questions::Tell(
            phrase.contains(u' ')
                ? GetLocalizedText(8758, u"The phrase '%1' was not found."_s, {{u"%1"_s, phrase}})
                : GetLocalizedText(8759, u"The keyword '%1' was not found."_s, {{u"%1"_s, phrase}}),
            GetLocalizedText(8760, u"Keywords Not Found"_s));
}

void PageEditorTab::optViewPage_Click(bool comparePage)
{
    if (comparePage == m_showsComparePage)
        return;
    const bool free = PageEdited && EditorNeedsSaveAs ? cmdSavePageAs_Click() : OfferToSave();
    if (free && LoadEditor(comparePage ? ComparisonFile() : MainFile(), comparePage))
        emit Changed();
    else
        ShowView(m_showsComparePage);
}

void PageEditorTab::cmdSelectforEditor_Click()
{
    const QString path = SELECTAFILE(this, GetLocalizedText(8762, u"Select Results to be Viewed/Edited"_s),
                                     LastEditFolder, MainFile());
    if (!path.isEmpty())
        ChoosePage(path);
}
