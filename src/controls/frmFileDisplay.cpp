#include "controls/frmFileDisplay.h"

#include "controls/TextBox.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

frmFileDisplay::frmFileDisplay(QWidget *parent)
    : QDialog(parent)
    , TextBuffer(new TextBox)
    , lblInstructions(new QLabel)
    , cmdOK(new QPushButton(u"&OK"_s))
{
    setObjectName(u"frmFileDisplay"_s);
    TextBuffer->setObjectName(u"TextBuffer"_s);
    TextBuffer->setReadOnly(true);
    TextBuffer->setTabChangesFocus(true);
    lblInstructions->setObjectName(u"lblInstructions"_s);
    lblInstructions->setTextFormat(Qt::PlainText);
    lblInstructions->setWordWrap(true);
    cmdOK->setObjectName(u"cmdOK"_s);
    cmdOK->setDefault(true);
    connect(cmdOK, &QPushButton::clicked, this, &QDialog::accept);

    auto *bottom = new QHBoxLayout;
    bottom->addWidget(lblInstructions, 1);
    bottom->addWidget(cmdOK, 0, Qt::AlignBottom);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(TextBuffer, 1);
    layout->addLayout(bottom);
}
