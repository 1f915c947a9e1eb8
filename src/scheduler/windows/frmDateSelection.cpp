#include "scheduler/windows/frmDateSelection.h"

#include "controls/FocusWatch.h"
#include "controls/Layouts.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"
#include "scheduler/ScheduleGlobal.h"

#include <QCalendarWidget>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTextCharFormat>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using CommonProcs::TextToDate;
using ScheduleGlobal::FormatDate;

double frmDateSelection::SelectedDate(QWidget *owner, const QString &instructions, double initialDate)
{
    const auto dialog = CommonProcs::ShowModal(new frmDateSelection(owner, instructions, initialDate));
    return dialog && dialog->result() == Accepted ? Dates::FromDate(dialog->Calendar1->selectedDate()) : 0;
}

frmDateSelection::frmDateSelection(QWidget *owner, const QString &instructions, double initialDate)
    : QDialog(owner)
    , Calendar1(Named(new QCalendarWidget, u"Calendar1"_s))
    , txtDate(Named(new QLineEdit, u"txtDate"_s))
{
    Named(this, u"frmDateSelection"_s, 22100)->setWindowTitle(u"Select Date"_s);
    Calendar1->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    for (const Qt::DayOfWeek day : {Qt::Saturday, Qt::Sunday})
        Calendar1->setWeekdayTextFormat(day, {}); // red cannot be read on a dark ground
    Calendar1->setSelectedDate(Dates::ToDate(initialDate));
    ShowPickedDay();
    auto *cmdOK = Named(new QPushButton(u"OK"_s), u"cmdOK"_s, 22103);
    auto *cmdCancel = Named(new QPushButton(u"Cancel"_s), u"cmdCancel"_s, 22102);
    cmdCancel->setFocusPolicy(Qt::TabFocus); // whoever cancels is not asked to correct the date first

    auto *layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(Named(new QLabel(instructions), u"lblInstructions"_s));
    layout->addWidget(Calendar1);
    layout->addLayout(SentenceRow({Named(LabelFor(txtDate, u"Date"_s), u"Label2"_s, 22105), txtDate}));
    layout->addLayout(ButtonRow({}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);
    Localisation::ApplyFormFonts(this);

    ConnectHandler(Calendar1, &QCalendarWidget::selectionChanged, this, &frmDateSelection::ShowPickedDay);
    ConnectHandler(new FocusWatch(txtDate), &FocusWatch::LostFocus, this, &frmDateSelection::TakeTypedDate);
    ConnectHandler(cmdOK, &QPushButton::clicked, this, [this] {
        TakeTypedDate();
        accept();
    });
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
}

void frmDateSelection::ShowPickedDay()
{
    txtDate->setText(FormatDate(Dates::FromDate(Calendar1->selectedDate())));
}

void frmDateSelection::TakeTypedDate()
{
    if (m_correcting)
        return;
    const QScopedValueRollback correcting(m_correcting, true);
    txtDate->setText(FixDate(txtDate->text()));
    if (!txtDate->text().isEmpty())
        Calendar1->setSelectedDate(Dates::ToDate(TextToDate(txtDate->text())));
}

QString frmDateSelection::FixDate(QString text)
{
    const QDate nextMonth = Dates::ToDate(Dates::Today()).addMonths(1);
    const QString prompt = GetLocalizedText(
        11100,
        u"The following date is not formatted correctly. Please follow this example:\\r\\r\\t%1\\r\\r"
        "Please make your correction and press the Enter key."_s,
        {{u"%1"_s, FormatDate(Dates::FromDate({nextMonth.year(), nextMonth.month(), 28}))}});
    while (!text.isEmpty() && TextToDate(text) < 1)
        text = CommonProcs::InputBox(this, prompt, GetLocalizedText(11101, u"Date Correction"_s), text);
    return text;
}
