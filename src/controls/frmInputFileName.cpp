#include "controls/frmInputFileName.h"

#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"

#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

frmInputFileName::frmInputFileName(const QString &prompt, const QString &text, const QString &filter,
                                   QWidget *owner)
    : QDialog(owner)
    , m_text(new QLineEdit(text))
    , m_filter(filter)
{
    setObjectName(u"frmInputFileName"_s);
    auto *label = new QLabel(prompt);
    label->setWordWrap(true);
    label->setBuddy(m_text);
    m_text->setObjectName(u"txtFileName"_s);
    m_text->setMinimumWidth(360);
    m_text->selectAll();

    auto *select = new QPushButton(u"&Select..."_s);
    select->setObjectName(u"cmdSelect"_s);
    select->setAutoDefault(false);
    auto *line = new QHBoxLayout;
    line->addWidget(m_text, 1);
    line->addWidget(select);

    auto *buttons = new QDialogButtonBox;
    buttons->addButton(u"&OK"_s, QDialogButtonBox::AcceptRole)->setObjectName(u"cmdOK"_s);
    buttons->addButton(u"&Cancel"_s, QDialogButtonBox::RejectRole)->setObjectName(u"cmdCancel"_s);

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(label);
    layout->addLayout(line);
    layout->addStretch();
    layout->addWidget(buttons);

    ConnectHandler(select, &QPushButton::clicked, this, &frmInputFileName::cmdSelect_Click);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

QString frmInputFileName::GetFileName(const QString &sPrompt, const QString &caption, const QString &sDefText,
                                      const QString &sCDFilter, QWidget *owner)
{
    const QPointer<frmInputFileName> dialog(new frmInputFileName(sPrompt, sDefText, sCDFilter, owner));
    dialog->setWindowTitle(caption);
    const bool accepted = dialog->exec() == QDialog::Accepted;
    if (!dialog)
        return {}; // closed together with its owner
    const QString text = accepted ? dialog->m_text->text() : QString();
    delete dialog;
    return text;
}

void frmInputFileName::cmdSelect_Click()
{
    const QPointer<frmInputFileName> dialog(this);
    const QString path = QFileDialog::getSaveFileName(this, u"Select File"_s, m_text->text(),
                                                      CommonProcs::FileDialogFilter(m_filter), nullptr,
                                                      QFileDialog::DontConfirmOverwrite);
    if (dialog && !path.isEmpty())
        m_text->setText(path);
}
