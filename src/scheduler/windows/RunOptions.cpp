#include "scheduler/windows/RunOptions.h"

#include "controls/Boxes.h"
#include "core/RunLog.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/TextFunctions.h"
#include "scheduler/EventCommandLine.h"
#include "scheduler/EventStore.h"
#include "scheduler/Recurrence.h"
#include "scheduler/ScheduleGlobal.h"
#include "scheduler/windows/InvalidField.h"
#include "scheduler/windows/PairOption.h"
#include "scheduler/windows/Schedule.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
const QString LogDaysKey = u"LogDays"_s;

/// Until the user has had enough of it.
void Advise(const QString &suppressKey, const QString &text, const QString &title)
{
    if (CommonProcs::TextToBoolean(EventStore::Setting(suppressKey)))
        return;
    Questions::Box box{.Text = text,
                       .Title = title,
                       .Picture = Questions::Icon::Information,
                       .CheckBoxText = u"Do not show this message again."_s};
    Questions::Ask(box);
    EventStore::SetSetting(suppressKey, QString::number(box.CheckBoxValue));
}
} // namespace

RunOptions::RunOptions(QLineEdit *commandLine, const Schedule *schedule, QObject *parent)
    : QObject(parent)
    , picOptions(new QWidget)
    , picSubmitterOptions(new QWidget)
    , CommandLineText(commandLine)
    , m_schedule(schedule)
{
    BuildOptions();
    BuildSubmitterOptions();
    FollowMissions({});
    ConnectHandler(ChkAutoselect, &QCheckBox::clicked, this, &RunOptions::ChkAutoselect_Click);
    ConnectHandler(chkReRun, &QCheckBox::clicked, this, &RunOptions::chkReRun_Click);
}

// Tokens

QCheckBox *RunOptions::AddFlag(QCheckBox *box, const QString &word, const QString &key)
{
    m_flags.append({box, word, key});
    ConnectHandler(box, &QCheckBox::toggled, this, [this, flag = m_flags.last()] {
        if (m_inUse)
            Put(flag);
    });
    return box;
}

PairOption *RunOptions::AddPair(PairOption *option)
{
    m_pairs.append(option);
    ConnectHandler(option, &PairOption::Changed, this, [this, option] {
        if (m_inUse)
            Put(option);
    });
    return option;
}

void RunOptions::Put(const Flag &flag)
{
    CommandLineText->setText(
        EventCommandLine::WithFlag(CommandLineText->text(), flag.Word, m_inUse && flag.Box->isChecked()));
}

void RunOptions::Put(const PairOption *option)
{
    const QString line = CommandLineText->text();
    const std::optional<QString> arguments = m_inUse ? option->Arguments() : std::nullopt;
    if (arguments != EventCommandLine::Arguments(line, option->Word()))
        CommandLineText->setText(EventCommandLine::WithToken(line, option->Word(), arguments));
}

void RunOptions::SetInUse(bool inUse)
{
    if (std::exchange(m_inUse, inUse) != inUse)
        PutThoseThatAreOn();
}

void RunOptions::PutThoseThatAreOn()
{
    for (const Flag &flag : std::as_const(m_flags))
        if (flag.Box->isChecked())
            Put(flag);
    for (const PairOption *option : std::as_const(m_pairs))
        if (option->Arguments())
            Put(option);
}

// Missions and recurrence

void RunOptions::FollowMissions(const QStringList &missions)
{
    const auto follow = [&missions](PairOption *option, QLatin1StringView extension) {
        const bool applies = std::ranges::any_of(missions, [extension](const QString &path) {
            return path.endsWith(extension, Qt::CaseInsensitive);
        });
        applies ? option->Offer(ScheduleGlobal::GetDefaultToPolite()) : option->Withdraw();
        return applies;
    };
    follow(m_slowSearch, ".mis"_L1);
    const bool submits = follow(m_slowSubmit, ".smis"_L1);
    if (submits != m_submitterFlags->isEnabled()) {
        m_submitterFlags->setEnabled(submits);
        SetSubmitterDefaults();
    }
}

void RunOptions::SetSubmitterDefaults()
{
    const qint32 frequency = m_schedule->FrequencyVal();
    const bool submits = m_submitterFlags->isEnabled();
    chkReRun->setChecked(submits && !(frequency & Recurrence::Daily));
    ChkAutoselect->setChecked(submits && Recurrence::IsLessOftenThanWeekly(frequency));
}

void RunOptions::ShowReRunTime()
{
    constexpr double Minute = 1.0 / (24 * 60);
    txtReRun->setText(ScheduleGlobal::FormatTimeNoSeconds(m_schedule->StartDateTime() + Minute));
}

void RunOptions::ChkAutoselect_Click(bool on)
{
    const qint32 frequency = m_schedule->FrequencyVal();
    if (!on || Recurrence::IsLessOftenThanWeekly(frequency) || std::exchange(AutoSelectWarned, true))
        return;
    const QString risk = frequency & Recurrence::Daily
        ? GetLocalizedText(10955, u"This event could resubmit some URLs daily."_s)
        : GetLocalizedText(10956, u"This event could resubmit some URLs weekly."_s);
    const QString advice =
        GetLocalizedText(10957,
                         u"It's recommended that you do not resubmit the same URL more than once per "
                         "month to avoid spamming an engine. Either uncheck the 'Allow Repetitive "
                         "submissions' box OR change the frequency of this event to "
                         "Monthly/Quarterly and make sure the 'Automatically Run Submitter Missions "
                         "Daily' box IS checked."_s);
    Advise(u"SuppressAutoSelectMsg"_s, risk + u' ' + advice, GetLocalizedText(10958, u"NOTE"_s));
}

void RunOptions::chkReRun_Click(bool on)
{
    if (!on)
        return;
    Advise(
        u"SuppressAutoSubmitDailyMsg"_s,
        GetLocalizedText(
            10959,
            u"TIP: Many times you may want to submit once a month or once a quarter.  However, you may "
            "also need the scheduler to keep submitting each day up to the daily limit until all URLs "
            "are successfully submitted.  If this is the case, you should check the Run Event Monthly, "
            "Quarterly, or your desired frequency, and then check the \"Automatically run Submitter "
            "Missions daily until all URLs are successfully submitted\" box on the Submitter Options tab."_s),
        GetLocalizedText(10960, u"TIP"_s));
}

// The stored event

QString RunOptions::SectionOf(const Flag &flag, const QString &eventSection) const
{
    return flag.Box == chkHideLog ? EventStore::Globals : eventSection;
}

/// Where an event has no key for an option, its command line tells.
void RunOptions::Load(const Profile &store, const QString &section)
{
    const QString line = CommandLineText->text();
    for (const Flag &flag : std::as_const(m_flags)) {
        const QString inLine = QString::number(EventCommandLine::HasFlag(line, flag.Word));
        flag.Box->setChecked(
            CommonProcs::TextToBoolean(store.Get(SectionOf(flag, section), flag.Key, inLine)));
    }
    if (store.Keys(section).isEmpty())
        CloseCheck->setChecked(true); // for a new event
    for (PairOption *option : std::as_const(m_pairs))
        option->Load(store, section, EventCommandLine::Arguments(line, option->Word()));
    SetWholeText(txtLogDays, QString::number(RunLog::DaysKept()));
    if (m_inUse)
        PutThoseThatAreOn();
}

void RunOptions::Save(Profile &store, const QString &section) const
{
    for (const Flag &flag : m_flags)
        store.Set(SectionOf(flag, section), flag.Key, QString::number(flag.Box->isChecked()));
    for (const PairOption *option : m_pairs)
        option->Save(store, section);
    if (m_inUse) // otherwise nobody has checked it
        store.Set(EventStore::Globals, LogDaysKey, txtLogDays->text());
}

void RunOptions::CheckReRunConflict()
{
    if (!chkReRun->isChecked() || !(m_schedule->FrequencyVal() & Recurrence::Daily))
        return;
    chkReRun->setChecked(false);
    Questions::Tell(
        10911,
        u"Re-run mission the next day has been disabled since this event is already scheduled to run daily."_s,
        10912, u"Mission Conflict"_s, Questions::Icon::None);
}

bool RunOptions::Validate()
{
    CheckReRunConflict();
    const int days = TextFunctions::LeadingInt(txtLogDays->text());
    if (!TextFunctions::IsNumeric(txtLogDays->text()) || days < 1)
        return ReportInvalidField(
            txtLogDays,
            GetLocalizedText(
                10913,
                u"You must enter a value between 1 and 99 for the number of days to maintain the scheduler log."_s),
            GetLocalizedText(10922, u"Invalid Value"_s));
    txtLogDays->setText(QString::number(days));
    return std::ranges::all_of(m_pairs, &PairOption::Validate);
}
