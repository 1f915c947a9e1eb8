/*
 * Shows text in a read-only box, which SelectHTMLText uses to let the user mark a phrase in a
 * page's source. The file is read before the dialog is built, so a reading error ends in a message
 * and an empty result. OK depends on a selection, and the marked text is taken from the box after
 * the dialog has been answered.
 */
#include "controls/frmFileDisplay.h"

#include "controls/Layouts.h"
#include "controls/TextBox.h"
#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/RunTimeError.h"
#include "platform/windows/CommonProcs.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

frmFileDisplay::frmFileDisplay(QWidget *parent)
    : QDialog(parent)
    , TextBuffer(Named(new TextBox, u"TextBuffer"_s))
    , lblInstructions(Named(Paragraph({}), u"lblInstructions"_s))
    , cmdOK(Named(new QPushButton(u"&OK"_s), u"cmdOK"_s))
    , cmdCancel(Named(new QPushButton(CommonModule::GetLocalizedText(3303, u"Cancel"_s)), u"cmdCancel"_s))
{
    Named(this, u"frmFileDisplay"_s);
    TextBuffer->setReadOnly(true);
    // A text that contains tags is shown as written, not rendered.
    lblInstructions->setTextFormat(Qt::PlainText);
    connect(cmdOK, &QPushButton::clicked, this, &QDialog::accept);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    cmdCancel->hide();

    QHBoxLayout *bottom = BoxRow(lblInstructions, {cmdOK, cmdCancel});
    bottom->setAlignment(cmdCancel, Qt::AlignBottom);
    bottom->setAlignment(cmdOK, Qt::AlignBottom);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(TextBuffer, 1);
    layout->addLayout(bottom);
    cmdOK->setDefault(true);
}

QString frmFileDisplay::SelectHTMLText(const QString &path, QWidget *owner)
{
    QString source;
    try {
        source = GlobalModule::ReadFileInDeclaredCharset(path);
    } catch (const RunTimeError &error) {
        const QString text = CommonModule::GetLocalizedText(5401, u"Error reading %1."_s, {{u"%1"_s, path}});
        Questions::Tell(text + u' ' + error.Description, CommonModule::GetLocalizedText(501, u"File Error"_s),
                        Questions::Icon::Warning);
        return {};
    }

    auto *dialog = new frmFileDisplay(owner);
    dialog->setWindowTitle(u"Select Text"_s);
    dialog->resize(680, 460);
    dialog->lblInstructions->setText(
        u"Mark a short phrase that only this page holds, without any HTML tags."_s);
    dialog->TextBuffer->SetText(source);
    dialog->cmdCancel->show();
    // Nothing is marked yet; from here on copyAvailable switches the button as a selection appears
    // or goes.
    dialog->cmdOK->setEnabled(false);
    connect(dialog->TextBuffer, &TextBox::copyAvailable, dialog->cmdOK, &QPushButton::setEnabled);

    const auto answered = CommonProcs::ShowModal(dialog);
    // An empty answer from ShowModal is treated as a cancel.
    if (!answered || answered->result() != QDialog::Accepted)
        return {};
    // A selection that starts at 120 and is 15 long gives characters 120 to 134.
    return dialog->TextBuffer->Text().mid(dialog->TextBuffer->SelStart(), dialog->TextBuffer->SelLength());
}
