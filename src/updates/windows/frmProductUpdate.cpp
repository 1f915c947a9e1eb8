#include "updates/windows/frmProductUpdate.h"

#include "controls/Layouts.h"
#include "platform/ConnectHandler.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"
#include "platform/windows/HelpTopics.h"
#include "updates/CUpdateLogMgr.h"

#include <QApplication>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

frmProductUpdate::frmProductUpdate(QWidget *parent)
    : QDialog(parent)
    , txtDownloadSummary(Named(new QPlainTextEdit, u"txtDownloadSummary"_s))
{
    Named(this, u"frmProductUpdate"_s);
    setWindowTitle(u"Product Update: "_s + Dates::Format(Dates::Today(), u"Short Date"_s));
    HelpTopics::ShowOnF1(this, 1350);
    txtDownloadSummary->setReadOnly(true);
    txtDownloadSummary->setFocusPolicy(Qt::ClickFocus);
    txtDownloadSummary->setPlaceholderText(u"No update check is recorded."_s);
    txtDownloadSummary->setPlainText(CUpdateLogMgr::ReadAll());

    auto *cmdClearLog = Named(new QPushButton(u"Clear Log"_s), u"cmdClearLog"_s);
    auto *cmdClose = Named(new QPushButton(u"&Close"_s), u"cmdClose"_s);
    ConnectHandler(cmdClearLog, &QPushButton::clicked, this, &frmProductUpdate::cmdClearLog_Click);
    connect(cmdClose, &QPushButton::clicked, this, &QDialog::reject);

    auto *layout = new QVBoxLayout(this);
    AddGroup(layout, u"Frame1"_s, u"Component Download Status"_s)->addWidget(txtDownloadSummary);
    layout->addLayout(ButtonRow({cmdClearLog}, {cmdClose}));
    cmdClose->setDefault(true);
    cmdClose->setFocus();
    resize(620, 400);
}

void frmProductUpdate::changeEvent(QEvent *event)
{
    QDialog::changeEvent(event);
    // It gives way to another window of this program, but not to its own boxes or to other programs.
    const QWidget *active = QApplication::activeWindow();
    if (event->type() == QEvent::ActivationChange && active && active != this && !active->isModal())
        reject();
}

void frmProductUpdate::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    txtDownloadSummary->moveCursor(QTextCursor::End);
}

void frmProductUpdate::cmdClearLog_Click()
{
    CUpdateLogMgr::Clear();
    txtDownloadSummary->clear();
}
