/*
 * Shows the stored keyword lists in a table and hands back the name of the one picked.
 * ShowKWManager runs the dialog; the constructor fills the table, and choosing a row writes m_name
 * before the dialog closes. Deleting acts on the store at once, so a later cancel does not bring a
 * list back. Rows and columns of the table count from 1, and a current index of 0 means that no
 * row is chosen.
 */
#include "keywords/windows/frmKeywordListMgr.h"

#include "controls/Layouts.h"
#include "controls/MultiList.h"
#include "keywords/KeywordLists.h"
#include "keywords/KeywordTexts.h"
#include "platform/ConnectHandler.h"
#include "platform/DateFormat.h"
#include "platform/Questions.h"
#include "platform/windows/CommonProcs.h"
#include "platform/windows/HelpTopics.h"

#include <QPointer>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
constexpr int HelpTopic = 422;
} // namespace

frmKeywordListMgr::frmKeywordListMgr(KeywordLists &lists, QWidget *owner)
    : QDialog(owner)
    , m_lists(lists)
    , mlstKeywordLists(Named(new MultiList, u"mlstKeywordLists"_s))
    , cmdSelect(Named(new QPushButton(u"&Select"_s), u"cmdSelect"_s))
    , cmdDelete(Named(new QPushButton(u"&Delete"_s), u"cmdDelete"_s))
{
    Named(this, u"frmKeywordListMgr"_s);
    setWindowTitle(u"Keyword List"_s);
    mlstKeywordLists->setAccessibleName(windowTitle());
    mlstKeywordLists->AddColumn(u"Keyword List Name"_s);
    mlstKeywordLists->SetColumnWidth(1, 3300);
    mlstKeywordLists->AddColumn(u"Source"_s);
    mlstKeywordLists->SetColumnWidth(2, 2200);
    mlstKeywordLists->AddColumn(u"Date"_s);
    mlstKeywordLists->SetShowHeader(true);
    mlstKeywordLists->SetAllowColumnResize(true);
    mlstKeywordLists->setMinimumSize(480, 240);

    auto *cmdHelp = Named(new QPushButton(u"&Help"_s), u"cmdHelp"_s);
    auto *cmdCancel = Named(new QPushButton(u"&Cancel"_s), u"cmdCancel"_s);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(mlstKeywordLists, 1);
    layout->addLayout(ButtonRow({cmdHelp, cmdDelete}, {cmdSelect, cmdCancel}));
    cmdSelect->setDefault(true);
    mlstKeywordLists->setFocus();

    ConnectHandler(mlstKeywordLists, &MultiList::Click, this, &frmKeywordListMgr::EnableButtons);
    ConnectHandler(mlstKeywordLists, &MultiList::DblClick, this, &frmKeywordListMgr::cmdSelect_Click);
    ConnectHandler(cmdDelete, &QPushButton::clicked, this, &frmKeywordListMgr::cmdDelete_Click);
    ConnectHandler(cmdSelect, &QPushButton::clicked, this, &frmKeywordListMgr::cmdSelect_Click);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    HelpTopics::Offer(cmdHelp, HelpTopic);
    DisplayKeywordLists();
    // Needed for an empty store, where no row is made current and both buttons have to start
    // disabled.
    EnableButtons();
}

// Only cmdSelect_Click sets m_name, so a cancelled dialog yields an empty name. The returned
// handle can be null and is tested before it is read.
QString frmKeywordListMgr::ShowKWManager(KeywordLists &lists, QWidget *owner)
{
    const auto dialog = CommonProcs::ShowModal(new frmKeywordListMgr(lists, owner));
    return dialog ? dialog->m_name : QString();
}

// Adds to the rows without clearing the table first, so it is meant to run once, from the
// constructor. The name goes into column 1, where selecting and deleting read it back as the key.
void frmKeywordListMgr::DisplayKeywordLists()
{
    for (const QString &name : m_lists.Names())
        mlstKeywordLists->AddItem(false, 0,
                                  {name, KeywordSource::Name(m_lists.Source(name)),
                                   Dates::Format(m_lists.Modified(name), u"Short Date"_s)});
    if (mlstKeywordLists->Count() > 0)
        mlstKeywordLists->SetCurrentIndex(1);
}

void frmKeywordListMgr::EnableButtons()
{
    const bool chosen = mlstKeywordLists->CurrentIndex() > 0;
    cmdSelect->setEnabled(chosen);
    cmdDelete->setEnabled(chosen);
}

// A double click also leads here and does not pass through the button's enabled state, hence the
// test for a chosen row.
void frmKeywordListMgr::cmdSelect_Click()
{
    if (mlstKeywordLists->CurrentIndex() == 0)
        return;
    m_name = mlstKeywordLists->Item(mlstKeywordLists->CurrentIndex(), 1);
    accept();
}

void frmKeywordListMgr::cmdDelete_Click()
{
    const int row = mlstKeywordLists->CurrentIndex();
    if (row == 0)
        return;
    // The question is modal and events go on while it is open, so the dialog may be destroyed
    // before the answer comes. The pointer then turns null, and the test must come after Confirm
    // and before any member is used.
    const QPointer<frmKeywordListMgr> dialog(this);
    const QString name = mlstKeywordLists->Item(row, 1);
    if (!Questions::Confirm(u"Are you sure you want to delete the keyword list: \r\n\r\n"_s + name,
                            u"Verify"_s, Questions::Icon::Question, false)
        || !dialog)
        return;
    m_lists.Delete(name);
    mlstKeywordLists->RemoveItem(row);
    // The removal can leave the table without a current row, so the buttons are set again.
    EnableButtons();
}
