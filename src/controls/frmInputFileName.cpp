/*
 * Lets the user type an address or path, or fetch one through a file dialog. GetFileName builds
 * the dialog, waits in ShowModal and reads the line edit; cmdSelect_Click only fills that edit, so
 * a chosen path can still be changed before OK. Cancelling and confirming an empty line both give
 * an empty text, which callers cannot tell apart.
 */
#include "controls/frmInputFileName.h"

#include "controls/CmDialog.h"
#include "controls/Layouts.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

frmInputFileName::frmInputFileName(const QString &prompt, const QString &text, const QString &filter,
                                   QWidget *owner)
    : QDialog(owner)
    , m_text(Named(new QLineEdit(text), u"txtFileName"_s))
    , m_filter(filter)
{
    Named(this, u"frmInputFileName"_s);
    QLabel *label = LabelFor(m_text, prompt);
    label->setWordWrap(true);
    m_text->setMinimumWidth(360);
    // Typing at once replaces the suggested text.
    m_text->selectAll();

    auto *cmdSelect = Named(new QPushButton(u"&Select..."_s), u"cmdSelect"_s);
    auto *cmdOK = Named(new QPushButton(u"&OK"_s), u"cmdOK"_s);
    auto *cmdCancel = Named(new QPushButton(u"&Cancel"_s), u"cmdCancel"_s);

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(label);
    layout->addLayout(BoxRow(m_text, {cmdSelect}));
    layout->addStretch();
    layout->addLayout(ButtonRow({}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);

    ConnectHandler(cmdSelect, &QPushButton::clicked, this, &frmInputFileName::cmdSelect_Click);
    connect(cmdOK, &QPushButton::clicked, this, &QDialog::accept);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

QString frmInputFileName::GetFileName(const QString &sPrompt, const QString &caption, const QString &sDefText,
                                      const QString &sCDFilter, QWidget *owner)
{
    auto *dialog = new frmInputFileName(sPrompt, sDefText, sCDFilter, owner);
    dialog->setWindowTitle(caption);
    const auto answered = CommonProcs::ShowModal(dialog);
    // The text is read only through answered, which is tested first in case ShowModal returns
    // nothing.
    return answered && answered->result() == Accepted ? answered->m_text->text() : QString();
}

void frmInputFileName::cmdSelect_Click()
{
    // This dialog may be destroyed while the file dialog runs events; the QPointer then turns
    // null.
    const QPointer<frmInputFileName> dialog(this);
    const QString path = CmDialog::ShowSave(this,
                                            {.DialogTitle = u"Select File"_s,
                                             .Filter = m_filter,
                                             .FileName = m_text->text(),
                                             .OverwritePrompt = false});
    // The test comes before m_text, a member of this dialog; an empty path leaves the typed text
    // alone.
    if (dialog && !path.isEmpty())
        m_text->setText(path);
}
