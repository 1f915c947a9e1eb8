#include "scheduler/windows/RunOptions.h"

#include "controls/Boxes.h"
#include "controls/Layouts.h"
#include "platform/CommonModule.h"
#include "scheduler/windows/PairOption.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
PairOption::Form RetryForm()
{
    const QString missing = GetLocalizedText(10915,
                                             u"You have selected to override the retry time and interval, "
                                             u"but you have not provided information for "
                                             "both options. Please correct the retry time or wait."_s);
    return {
        .Token = {u"RETRY"_s, u"Override"_s, u"RetryTimes"_s, u"RetryWait"_s},
        .Box = {u"OverrideCheck"_s, 22448, u"&Override Mission retry settings with these settings:"_s},
        .Before = {u"RetryLabel1"_s, 22451, u"&Retry failed engines"_s},
        .First = {u"RetryTimesText"_s, 1, missing,
                  GetLocalizedText(10919,
                                   u"You must enter a value between 1 and 99 for the retry times field."_s)},
        .Between = {u"RetryLabel2"_s, 22452, u"times, &waiting"_s},
        .Second = {u"RetryWaitText"_s, 0, missing,
                   GetLocalizedText(10921,
                                    u"You must enter a value between 0 and 99 for the retry wait field."_s)},
        .After = {u"RetryLabel3"_s, 22453, u"seconds each time."_s},
        .IsRange = false,
    };
}

PairOption::Form SlowSearchForm()
{
    return {
        .Token = ScheduleGlobal::SlowSearch(),
        .Box = {u"chkSlowSearch"_s, 22439, u"Override Mission search delay settings with these settings:"_s},
        .Before = {u"lblSlowSearchLabel1"_s, 22442, u"Be courteous to each engine by waiting at least"_s},
        .First =
            {u"txtMinSearchDelay"_s, 0,
             GetLocalizedText(
                 10927,
                 u"You have selected to override the search delay settings, but you have not provided the minimum delay time."_s),
             GetLocalizedText(
                 10931, u"You must enter a value between 0 and 99 for the minimum search delay field."_s)},
        .Between = {u"lblSlowSearchLabel2"_s, 22444, u"to"_s},
        .Second =
            {u"txtMaxSearchDelay"_s, 1,
             GetLocalizedText(
                 10976,
                 u"You have selected to override the search delay settings, but you have not provided the maximum delay time."_s),
             GetLocalizedText(
                 10935, u"You must enter a value between 1 and 99 for the maximum search delay field."_s)},
        .After = {u"lblSlowSearchLabel3"_s, 22443, u"seconds between searches"_s},
    };
}

PairOption::Form SlowSubmitForm()
{
    return {
        .Token = ScheduleGlobal::SlowSubmit(),
        .Box = {u"chkSlowSubmit"_s, 22466, u"Override Mission submit delay settings with these settings:"_s},
        .Before = {u"lblSlowSubmitLabel1"_s, 22472,
                   u"Improve manual submission emulation by waiting between each submission"_s},
        .First =
            {u"txtMinSubmitDelay"_s, 0,
             GetLocalizedText(
                 10940,
                 u"You have selected to override the submit delay settings, but you have not provided the minimum delay time."_s),
             GetLocalizedText(
                 10944, u"You must enter a value between 0 and 99 for the minimum submit delay field."_s)},
        .Between = {u"lblSlowSubmitLabel2"_s, 22471, u"to"_s},
        .Second =
            {u"txtMaxSubmitDelay"_s, 1,
             GetLocalizedText(
                 10977,
                 u"You have selected to override the submit delay settings, but you have not provided the maximum delay time."_s),
             GetLocalizedText(
                 10948, u"You must enter a value between 1 and 99 for the maximum submit delay field."_s)},
        .After = {u"lblSlowSubmitLabel3"_s, 22470, u"seconds"_s},
    };
}

QCheckBox *Box(const QString &name, int textNumber, const QString &caption)
{
    return Named(new QCheckBox(caption), name, textNumber);
}

QLabel *Remark(const QString &name, int textNumber, const QString &text)
{
    QLabel *label = Named(Hint(text), name, textNumber);
    label->setIndent(TextIndent());
    return label;
}
} // namespace

void RunOptions::BuildOptions()
{
    QVBoxLayout *page = PageLayout(Named(picOptions, u"picOptions"_s));
    QVBoxLayout *general =
        AddGroup(page, u"fraGeneralOptions"_s, GetLocalizedText(22445, u"General Command Line Options"_s));
    CloseCheck = Box(u"CloseCheck"_s, 22449, u"C&lose on Completion"_s);
    general->addWidget(AddFlag(CloseCheck, u"CLOSE"_s, u"Close"_s));
    general->addWidget(
        Remark(u"lblCloseHint"_s, 0, u"Otherwise the mission's window stays open after the run."_s));
    general->addWidget(
        AddFlag(Box(u"MinimizedCheck"_s, 22450, u"Run Program &Minimized"_s), u"MINIMIZE"_s, u"Minimized"_s));
    general->addWidget(AddPair(new PairOption(RetryForm())));

    m_slowSearch = AddPair(new PairOption(SlowSearchForm()));
    AddGroup(page, u"fraCommandLine"_s, GetLocalizedText(22438, u"Zevazezu Command Line Options"_s))
        ->addWidget(m_slowSearch);

    txtLogDays = FitToDigits(Named(new QLineEdit, u"txtLogDays"_s), 2);
    txtLogDays->setMaxLength(2);
    chkHideLog = Box(u"chkHideLog"_s, 0, u"Do NOT display log file when a scheduled event completes."_s);
    QVBoxLayout *other = AddGroup(page, u"fraOtherOptions"_s, GetLocalizedText(22435, u"Other Options"_s));
    other->addLayout(SentenceRow(
        {Named(LabelFor(txtLogDays, u"Maintain scheduler log for the last"_s), u"Label10"_s, 22437),
         txtLogDays, Named(new QLabel(u"days."_s), u"Label11"_s)}));
    other->addWidget(AddFlag(chkHideLog, u"HIDELOG"_s, u"HideLog"_s));
    page->addStretch();
}

void RunOptions::BuildSubmitterOptions()
{
    m_slowSubmit = AddPair(new PairOption(SlowSubmitForm()));
    chkReRun = AddFlag(
        Box(u"chkReRun"_s, 22462,
            u"Automatically Run Submitter Missions Daily until all URLs are Successfully Submitted. *"_s),
        u"RERUN"_s, u"ReRun"_s);
    ChkAutoselect = AddFlag(Box(u"ChkAutoselect"_s, 22461, u"&Allow Repetitive Submissions."_s),
                            u"AUTOSELECT"_s, u"Autoselect"_s);
    txtReRun = Named(new QLabel, u"txtReRun"_s);
    auto *lblReRunLabel1 = Named(new QLabel(u"Continue the next day at:"_s), u"lblReRunLabel1"_s, 22469);
    EnableWith(chkReRun, {lblReRunLabel1, txtReRun});

    m_submitterFlags = new QWidget;
    auto *flags = new QVBoxLayout(m_submitterFlags);
    flags->setContentsMargins(0, 12, 0, 0);
    flags->addWidget(ChkAutoselect);
    flags->addWidget(Remark(
        u"lblAutoSelectLabel1"_s, 22468,
        u"(once all URLs are submitted, highlight them so they can be re-submitted on the next scheduled "
        "run)."_s));
    flags->addSpacing(12);
    flags->addWidget(chkReRun);
    flags->addLayout(SentenceRow({lblReRunLabel1, txtReRun}, TextIndent()));
    flags->addWidget(
        Remark(u"lblAutoRunDesc"_s, 22467,
               u"* (This is useful for submitting URLs only once a month or once a quarter.  However, "
               "this option lets the scheduler submit up to the daily limit every day until all the "
               "URLs for that time period have been submitted.)"_s));

    QVBoxLayout *page = PageLayout(Named(picSubmitterOptions, u"picSubmitterOptions"_s));
    QVBoxLayout *group = AddGroup(page, u"fraSubmitterOptions"_s,
                                  GetLocalizedText(22460, u"Submitter Command Line Options"_s));
    group->addWidget(m_slowSubmit);
    group->addWidget(m_submitterFlags);
    page->addStretch();
}
