#include "submitter/windows/frmSelMultiPages.h"

#include "controls/Layouts.h"
#include "controls/PageScroller.h"
#include "controls/TabControl.h"
#include "engines/windows/EngineList.h"
#include "engines/windows/SiteLists.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/DateFormat.h"
#include "platform/TextFunctions.h"
#include "submitter/PageFilter.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

frmSelMultiPages::frmSelMultiPages(QWidget *owner)
    : QDialog(owner)
    , optWhichPages(new QButtonGroup(this))
    , txtDate(Named(new QLineEdit, u"txtDate"_s))
    , txtDays(Named(new QLineEdit, u"txtDays"_s))
    , chkUnselectNoMatch(
          Named(new QCheckBox(u"&Deselect pages not matching criteria"_s), u"chkUnselectNoMatch"_s, 26214))
    , EngineList1(Named(new EngineList, u"EngineList1"_s))
    , cmdOK(Named(new QPushButton(u"OK"_s), u"cmdOK"_s, 26217))
{
    Named(this, u"frmSelMultiPages"_s, 26200);
    setWindowTitle(u"Select Multiple Pages"_s);
    auto *picTab = Named(new TabControl, u"picTab"_s);
    auto *cmdCancel = Named(new QPushButton(u"Cancel"_s), u"cmdCancel"_s, 26216);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(picTab, 1);
    picTab->AddPane(BuildOptionsPane(), GetLocalizedText(6000, u"Options"_s));
    picTab->AddPane(BuildEnginesPane(), GetLocalizedText(6001, u"Engines"_s));
    layout->addLayout(ButtonRow({}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);
    Localisation::ApplyFormFonts(this);
    PageScroller::FitToScreen(this, picTab);

    const auto update = &frmSelMultiPages::UpdateControlStates;
    ConnectHandler(optWhichPages, &QButtonGroup::idToggled, this, update);
    ConnectHandler(txtDate, &QLineEdit::textChanged, this, update);
    ConnectHandler(txtDays, &QLineEdit::textChanged, this, update);
    ConnectHandler(EngineList1, &EngineList::EngineSelected, this, update);
    ConnectHandler(EngineList1, &EngineList::StateChanged, this, update);
    connect(cmdOK, &QPushButton::clicked, this, &QDialog::accept);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

QWidget *frmSelMultiPages::BuildOptionsPane()
{
    auto *pane = Named(new QWidget, u"picOptions"_s);
    QVBoxLayout *layout = PageLayout(pane);
    layout->addWidget(Named(
        Paragraph(u"Please choose what type of pages you wish Rankora to select in your current submission "
                  "list. Any selected URLs will be submitted the next time you run your Submitter mission. "
                  "Choose which engines you wish to be considered on the Engines tab. "_s),
        u"Label1"_s, 26215));

    auto *grid = new QGridLayout;
    AddGroup(layout, u"fraSelectPages"_s, GetLocalizedText(26208, u"Select which pages?"_s))->addLayout(grid);
    const auto addOption = [&](PageFilter::Type type, const QString &caption, QLineEdit *box) {
        auto *option = Named(new QRadioButton(caption), u"optWhichPages(%1)"_s.arg(type), 26209 + type);
        optWhichPages->addButton(option, type);
        grid->addWidget(option, type, 0);
        if (box)
            grid->addWidget(box, type, 1);
    };
    addOption(PageFilter::NeverSubmitted, u"&Only pages that have never been submitted"_s, nullptr);
    addOption(PageFilter::NotSince, u"Pages not submitted &since:"_s, txtDate);
    addOption(PageFilter::NotWithinDays, u"Pages not submitted &within the past how many days:"_s, txtDays);
    grid->setColumnStretch(2, 1);

    layout->addWidget(chkUnselectNoMatch);
    layout->addStretch();
    return pane;
}

QWidget *frmSelMultiPages::BuildEnginesPane()
{
    EngineList1->SetCaption(GetLocalizedText(26203, u"Please select which engines:"_s));
    EngineList1->SetSubmitOneVisible(false);
    EngineList1->SetShowSubmittingIncludes(true);

    auto *pane = Named(new QWidget, u"picEngines"_s);
    auto *layout = new QVBoxLayout(pane);
    layout->addWidget(EngineList1, 1);
    layout->addLayout(SiteLists::StarNote(26205, 26204, 352));
    return pane;
}

bool frmSelMultiPages::SelectPages(const QStringList &engines, PageFilter &filter)
{
    optWhichPages->button(filter.FilterType)->setChecked(true);
    txtDate->setText(Dates::Format(filter.SinceDate, u"General Date"_s));
    txtDays->setText(QString::number(filter.WithinDays));
    chkUnselectNoMatch->setChecked(filter.UnselectNoMatch);
    SiteLists::Fill(EngineList1, engines.join(u','));
    EngineList1->SetSelEngineList(engines.join(u','));
    UpdateControlStates();

    const bool confirmed = exec() == Accepted;
    SiteLists::StorePreferred(EngineList1);
    if (!confirmed)
        return false;
    filter.FilterType = PageFilter::Type(optWhichPages->checkedId());
    if (const double date = CommonProcs::TextToDate(txtDate->text()); date != 0)
        filter.SinceDate = date;
    filter.WithinDays = TextFunctions::LeadingInt(txtDays->text());
    filter.UnselectNoMatch = chkUnselectNoMatch->isChecked();
    filter.SelEngines = EngineList1->SelEngineList();
    return true;
}

void frmSelMultiPages::UpdateControlStates()
{
    const bool byDate = optWhichPages->checkedId() == PageFilter::NotSince;
    const bool byDays = optWhichPages->checkedId() == PageFilter::NotWithinDays;
    txtDate->setEnabled(byDate);
    txtDays->setEnabled(byDays);
    cmdOK->setEnabled((!byDate || CommonProcs::TextToDate(txtDate->text()) != 0)
                      && (!byDays || TextFunctions::IsNumeric(txtDays->text()))
                      && EngineList1->SelectedCount() > 0);
}
