#include "controls/frmFileDisplay.h"

#include "controls/Layouts.h"
#include "controls/TextBox.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

frmFileDisplay::frmFileDisplay(QWidget *parent)
    : QDialog(parent)
    , TextBuffer(Named(new TextBox, u"TextBuffer"_s))
    , lblInstructions(Named(Paragraph({}), u"lblInstructions"_s))
    , cmdOK(Named(new QPushButton(u"&OK"_s), u"cmdOK"_s))
{
    Named(this, u"frmFileDisplay"_s);
    TextBuffer->setReadOnly(true);
    lblInstructions->setTextFormat(Qt::PlainText);
    connect(cmdOK, &QPushButton::clicked, this, &QDialog::accept);

    QHBoxLayout *bottom = BoxRow(lblInstructions, {cmdOK});
    bottom->setAlignment(cmdOK, Qt::AlignBottom);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(TextBuffer, 1);
    layout->addLayout(bottom);
    cmdOK->setDefault(true);
}
