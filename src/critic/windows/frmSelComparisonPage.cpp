#include "critic/windows/frmSelComparisonPage.h"

#include "controls/Layouts.h"
#include "critic/CriticChecks.h"
#include "critic/PageRules.h"
#include "critic/windows/PageFiles.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

QString frmSelComparisonPage::GetComparisonPage(QWidget *owner)
{
    const auto dialog = CommonProcs::ShowModal(new frmSelComparisonPage(owner));
    return dialog && dialog->result() == Accepted ? dialog->txtPage->text() : QString();
}

frmSelComparisonPage::frmSelComparisonPage(QWidget *owner)
    : QDialog(owner)
    , txtPage(Named(new QLineEdit, u"txtPage"_s))
    , cmdOK(Named(new QPushButton(u"Finished"_s), u"cmdOK"_s, 23906))
{
    Named(this, u"frmSelComparisonPage"_s)->setWindowTitle(u"Select Comparison Page"_s);
    auto *cmdSelect = Named(new QPushButton(u"Select..."_s), u"cmdSelect"_s);
    auto *cmdCancel = Named(new QPushButton(u"&Cancel"_s), u"cmdCancel"_s, 23901);

    auto *layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(Named(
        LabelFor(
            txtPage,
            u"File name or URL of the page to compare with, such as https://www.example.com/page.htm:"_s),
        u"Label2"_s));
    layout->addLayout(BoxRow(txtPage, {cmdSelect}));
    layout->addSpacing(8);
    layout->addLayout(ButtonRow({}, {cmdCancel, cmdOK}));
    cmdOK->setDefault(true);
    Localisation::ApplyFormFonts(this);

    ConnectHandler(cmdSelect, &QPushButton::clicked, this, &frmSelComparisonPage::cmdSelect_Click);
    ConnectHandler(cmdOK, &QPushButton::clicked, this, &frmSelComparisonPage::cmdOK_Click);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

void frmSelComparisonPage::cmdSelect_Click()
{
    const QString path = DOCHOOSE(this, u"LastComparePath");
    if (path.isEmpty()) {
        txtPage->setFocus();
        return;
    }
    txtPage->setText(path);
    cmdOK->setFocus();
}

void frmSelComparisonPage::cmdOK_Click()
{
    const QString page = PageRules::CheckforSubPage(PageRules::ValidatePage(txtPage->text()));
    if (page.isEmpty()) {
        Tell(CriticChecks::InvalidPageName());
        return;
    }
    txtPage->setText(page);
    accept();
}
