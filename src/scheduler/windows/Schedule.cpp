#include "scheduler/windows/Schedule.h"

#include "controls/Boxes.h"
#include "controls/FocusWatch.h"
#include "controls/Layouts.h"
#include "controls/TabControl.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/DateValue.h"
#include "scheduler/Recurrence.h"
#include "scheduler/ScheduleGlobal.h"
#include "scheduler/windows/InvalidField.h"
#include "scheduler/windows/frmDateSelection.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QSpinBox>
#include <QVBoxLayout>

#include <cmath>

using namespace Qt::StringLiterals;
using namespace Recurrence;
using CommonModule::GetLocalizedText;

namespace {
constexpr int FewestWeeks = 2;
constexpr int MostWeeks = 156;

/// Takes any number that is typed, since "12" begins with a "1"; its arrows keep to the limits.
class WeeksBox : public QSpinBox {
public:
    WeeksBox()
    {
        setRange(0, 999);
        setValue(UsualWeeks);
    }
    void stepBy(int steps) override { setValue(std::clamp(value() + steps, FewestWeeks, MostWeeks)); }
};

QLineEdit *StartBox(const QString &name, int characters)
{
    QLineEdit *box = FitToDigits(Named(new QLineEdit, name), characters + 1);
    box->setMaxLength(characters);
    return box;
}

QString FieldMissing()
{
    return GetLocalizedText(11301, u"Field Missing"_s);
}
} // namespace

Schedule::Schedule()
    : m_kinds(new QButtonGroup(this))
    , txtEveryNWeeks(Named(new WeeksBox, u"txtEveryNWeeks"_s))
    , lstWeekDays(Named(new QComboBox, u"lstWeekDays"_s))
    , txtStartTime(StartBox(u"txtStartTime"_s, 11))
    , txtStartMonth(StartBox(u"txtStartMonth"_s, 2))
    , txtStartDay(StartBox(u"txtStartDay"_s, 2))
    , txtStartYear(StartBox(u"txtStartYear"_s, 4))
{
    QVBoxLayout *page = PageLayout(this);
    BuildFrequency(page);
    BuildStart(page);
    page->addStretch();
    FillWeekdaysList();

    ConnectHandler(m_kinds, &QButtonGroup::idToggled, this, [this](int kind, bool chosen) {
        if (chosen)
            KindChosen(kind);
    });
    ConnectHandler(lstWeekDays, &QComboBox::currentIndexChanged, this, &Schedule::EntryChosen);
    ConnectHandler(new FocusWatch(txtEveryNWeeks), &FocusWatch::LostFocus, this, [this] { CheckWeeks(); });
    SetFrequencyVal(Daily);
}

void Schedule::BuildFrequency(QVBoxLayout *page)
{
    const auto option = [this](Kind kind, const QString &name, const QString &caption, int textNumber = 0) {
        auto *button = Named(new QRadioButton(caption), name, textNumber);
        m_kinds->addButton(button, kind);
        return button;
    };
    auto *lblEveryNWeeks = Named(new QLabel(u"Weeks"_s), u"lblEveryNWeeks"_s);
    QVBoxLayout *group = AddGroup(page, u"fraFrequency"_s, GetLocalizedText(22712, u"Run this event:"_s));
    group->addWidget(option(Daily, u"optDaily"_s, u"Daily"_s, 22723));
    group->addLayout(BuildWeekdayBoxes());
    group->addWidget(option(Weekly, u"optWeekly"_s, u"Weekly"_s, 22722));
    group->addLayout(
        SentenceRow({option(EveryNWeeks, u"optEveryNWeeks"_s, u"Every"_s), txtEveryNWeeks, lblEveryNWeeks}));
    group->addWidget(option(Monthly, u"optMonthly"_s, u"Monthly"_s, 22724));
    group->addWidget(option(BiMonthly, u"optBiMonthly"_s, u"Bi-monthly"_s));
    group->addWidget(option(Quarterly, u"optQuarterly"_s, u"Quarterly"_s, 22720));
    group->addLayout(SentenceRow({option(Every, u"optEvery"_s, u"Every :"_s, 22725), lstWeekDays}));
    group->addWidget(option(OneTime, u"optOneTime"_s, u"One Time"_s, 22721));
    EnableWith(m_kinds->button(EveryNWeeks), {txtEveryNWeeks, lblEveryNWeeks});
}

QLayout *Schedule::BuildWeekdayBoxes()
{
    for (int weekday = 0; weekday < Weekdays; ++weekday) {
        const QString name = WeekdayName(weekday);
        m_weekdays << Named(new QCheckBox(name), u"chk"_s + name, 22719 - weekday);
        ConnectHandler(m_weekdays.last(), &QCheckBox::toggled, this, &Schedule::AdjustStartDate);
    }
    QList<QWidget *> fromMonday(m_weekdays.begin() + 1, m_weekdays.end());
    QLayout *row = SentenceRow(fromMonday << m_weekdays.first());
    row->setContentsMargins(TextIndent(), 0, 0, 8);
    return row;
}

void Schedule::FillWeekdaysList()
{
    for (int ordinal = -1; ordinal < Ordinals; ++ordinal) {
        const QString prefix = ordinal < 0 ? QString() : OrdinalName(ordinal) + u' ';
        for (int weekday = 0; weekday < Weekdays; ++weekday)
            lstWeekDays->addItem(
                GetLocalizedText(11315 + lstWeekDays->count(), prefix + WeekdayName(weekday)),
                Every | WeekdayBit(weekday) | (ordinal < 0 ? 0 : OrdinalBit(ordinal)));
    }
    lstWeekDays->setCurrentIndex(-1);
}

void Schedule::BuildStart(QVBoxLayout *page)
{
    auto *grid = new QGridLayout;
    QVBoxLayout *group = AddGroup(page, u"fraStartDateTime"_s, GetLocalizedText(22701, u"Start Event at:"_s));
    group->addLayout(grid);
    const auto add = [grid](int column, QLineEdit *box, const QString &caption, int textNumber) {
        grid->addWidget(Named(LabelFor(box, caption), u"lbl"_s + box->objectName().sliced(3), textNumber), 0,
                        column);
        grid->addWidget(box, 1, column);
    };
    add(0, txtStartTime, u"hh:mm am/pm"_s, 22707);
    grid->addWidget(Named(new QLabel(u"starting"_s), u"lblStarting"_s, 22711), 1, 1);
    add(2, txtStartMonth, u"Month"_s, 22710);
    add(3, txtStartDay, u"Day"_s, 22709);
    add(4, txtStartYear, u"Year"_s, 22708);
    auto *cmdSelectDate = Named(new QPushButton(u"Select..."_s), u"cmdSelectDate"_s, 22702);
    grid->addWidget(cmdSelectDate, 1, 5);
    grid->setColumnStretch(6, 1);
    ConnectHandler(cmdSelectDate, &QPushButton::clicked, this, &Schedule::cmdSelectDate_Click);
}

// The value

qint32 Schedule::TickedWeekdays() const
{
    qint32 bits = 0;
    for (int weekday = 0; weekday < Weekdays; ++weekday)
        bits |= m_weekdays.at(weekday)->isChecked() ? WeekdayBit(weekday) : 0;
    return bits;
}

qint32 Schedule::FrequencyVal() const
{
    switch (m_kinds->checkedId()) {
    case Daily:
        return TickedWeekdays() == AllWeekdays ? Daily : Daily | TickedWeekdays();
    case EveryNWeeks:
        return OfWeeks(std::clamp(txtEveryNWeeks->value(), FewestWeeks, MostWeeks));
    case Every:
        return lstWeekDays->currentData().toInt();
    }
    return m_kinds->checkedId();
}

void Schedule::SetFrequencyVal(qint32 frequency)
{
    const QScopedValueRollback updating(m_updating, true);
    if (frequency == OfWeeks(1))
        frequency = Weekly;
    QAbstractButton *option = m_kinds->button(frequency & AllKinds);
    (option ? option : m_kinds->button(Daily))->setChecked(true);
    if (m_kinds->checkedId() == Daily) {
        for (int weekday = 0; weekday < Weekdays; ++weekday)
            m_weekdays.at(weekday)->setChecked(!(frequency & AllWeekdays) || frequency & WeekdayBit(weekday));
    } else if (frequency & EveryNWeeks) {
        txtEveryNWeeks->setValue(WeeksOf(frequency));
    } else if (frequency & Every) {
        const int entry = lstWeekDays->findData(frequency);
        lstWeekDays->setCurrentIndex(entry >= 0 ? entry : WeekdayOf(StartDateTime()));
    }
}

StartEntry Schedule::Entry() const
{
    return {txtStartTime->text(), txtStartMonth->text(), txtStartDay->text(), txtStartYear->text()};
}

void Schedule::SetStartDateTime(double start)
{
    SetWholeText(txtStartTime, StartEntry::Of(start).Time);
    ShowDate(start);
}

void Schedule::ShowDate(double date)
{
    const StartEntry entry = StartEntry::Of(date);
    txtStartMonth->setText(entry.Month);
    txtStartDay->setText(entry.Day);
    txtStartYear->setText(entry.Year);
}

// What the user does

void Schedule::KindChosen(int kind)
{
    {
        const QScopedValueRollback updating(m_updating, true);
        for (QCheckBox *box : std::as_const(m_weekdays)) {
            box->setChecked(kind == Daily);
            box->setEnabled(kind == Daily);
        }
        if (kind != Every)
            lstWeekDays->setCurrentIndex(-1);
    }
    AdjustStartDate();
}

void Schedule::EntryChosen(int index)
{
    if (index < 0 || m_updating)
        return;
    ShowDate(Dates::Today()); // not from where the entry before has led
    if (m_kinds->checkedId() == Every)
        AdjustStartDate();
    else
        m_kinds->button(Every)->setChecked(true);
}

void Schedule::AdjustStartDate()
{
    if (m_updating)
        return;
    ShowDate(GetValidStartDate(FrequencyVal(), StartDateTime()));
    emit FrequencyChanged();
}

void Schedule::cmdSelectDate_Click()
{
    const double date = frmDateSelection::SelectedDate(
        this, GetLocalizedText(11357, u"Select start date for the scheduled event:"_s),
        std::max(StartDateTime(), Dates::Today()));
    if (date != 0)
        ShowDate(date);
}

// Checks

bool Schedule::CheckWeeks()
{
    const int typed = txtEveryNWeeks->value();
    const int allowed = std::clamp(typed, FewestWeeks, MostWeeks);
    txtEveryNWeeks->setValue(allowed);
    if (typed == allowed || m_kinds->checkedId() != EveryNWeeks)
        return true;
    const QString text = typed < allowed ? u"You may enter a value no less than %1 in this field"_s
                                         : u"You may enter a value no larger than %1 in this field"_s;
    return ReportInvalidField(txtEveryNWeeks, text.arg(allowed), u"WARNING!"_s);
}

bool Schedule::CheckStart()
{
    if (const std::optional<StartEntry::Fault> fault = Entry().Check()) {
        QLineEdit *const boxes[] = {txtStartTime, txtStartMonth, txtStartDay, txtStartYear};
        return ReportInvalidField(boxes[fault->Where], fault->Text, fault->Title);
    }
    const double day = std::floor(StartDateTime());
    ShowDate(day); // with the whole year
    if (Dates::ToDate(day) > Dates::ToDate(Dates::Today()).addYears(2)
        && !Questions::Confirm(
            u"You are scheduling an event for more than two years from now.\r\nAre you sure?"_s,
            u"Date/Time Warning"_s, Questions::Icon::Information)) {
        TabControl::Reveal(txtStartYear);
        txtStartYear->selectAll();
        return false;
    }
    if (FrequencyVal() != OneTime && StartDateTime() < Dates::Now()) {
        SkipMissedRun();
        return true;
    }
    const double valid = GetValidStartDate(FrequencyVal(), day);
    return valid == day
        || ReportInvalidField(
               txtStartYear,
               GetLocalizedText(
                   11313,
                   u"The date that you selected to start the event on is not valid based upon the "
                   "other selections you have made for when the event is to run. The next valid "
                   "start date is %1."_s,
                   {{u"%1"_s, ScheduleGlobal::FormatDate(valid)}}),
               GetLocalizedText(11312, u"Date/Time Error"_s));
}

/// A recurrence may begin in the past, but today's run would be made up for at once if its hour is over.
void Schedule::SkipMissedRun()
{
    const double now = Dates::Now();
    const double next = CalculateNextRunDate(FrequencyVal(), StartDateTime(), 0);
    if (std::floor(next) == std::floor(now) && next < now)
        ShowDate(CalculateNextRunDate(FrequencyVal(), StartDateTime(), now));
}

bool Schedule::Validate()
{
    if (m_kinds->checkedId() == Daily && TickedWeekdays() == 0)
        return ReportInvalidField(
            m_weekdays.at(1),
            GetLocalizedText(
                11302,
                u"At least one weekday must be selected for a Daily frequency. Please correct and try again."_s),
            FieldMissing());
    if (!CheckWeeks() || !CheckStart())
        return false;
    return FrequencyVal() != 0
        || ReportInvalidField(lstWeekDays,
                              GetLocalizedText(11314, u"You must select an item from the 'Every' list."_s),
                              FieldMissing());
}
