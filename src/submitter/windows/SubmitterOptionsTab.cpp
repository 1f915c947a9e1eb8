#include "submitter/windows/SubmitterOptionsTab.h"

#include "controls/FocusWatch.h"
#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "core/modRankora.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/TextFunctions.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr int LongestTimeout = 60;
constexpr int MostSubmissions = 20;
constexpr int UsualSubmissions = 8;

/// -1 for what is no number.
double NumberIn(const QLineEdit *box)
{
    return TextFunctions::IsNumeric(box->text()) ? TextFunctions::Val(box->text()) : -1;
}

SubmitterProblem ProblemAt(QLineEdit *box, int textNumber, const QString &text)
{
    return {GetLocalizedText(textNumber, text), box};
}
} // namespace

SubmitterOptionsTab::SubmitterOptionsTab()
    : txtOutputPath(AddTrimmedBox(u"txtOutputPath"_s, &SubmitterMission::OutputPath))
    , txtSimulSubmissions(AddNumberBox(u"txtSimulSubmissions"_s, &SubmitterMission::SimulSubmissions))
    , txtTimeout(AddNumberBox(u"txtTimeout"_s, &SubmitterMission::Timeout))
    , chkSlowSubmit(AddCheckBox(u"chkSlowSubmit"_s, u"Slow Submit:"_s, &SubmitterMission::SlowSubmit))
    , txtMinSubmitDelay(AddNumberBox(u"txtMinSubmitDelay"_s, &SubmitterMission::MinSubmitDelay))
    , txtMaxSubmitDelay(AddNumberBox(u"txtMaxSubmitDelay"_s, &SubmitterMission::MaxSubmitDelay))
    , chkArchive(AddCheckBox(u"chkArchive"_s, u"Archive all prior submission results for future reference."_s,
                             &SubmitterMission::Archive))
    , txtArchiveDays(AddNumberBox(u"txtArchiveDays"_s, &SubmitterMission::ArchiveDays))
{
    Named(this, u"picOptionsGeneralTab"_s);
    QVBoxLayout *layout = PageLayout(this);
    AddPerformance(AddGroup(layout, u"Frame5"_s, u"Performance Options:"_s));
    AddArchive(AddGroup(layout, u"Frame2"_s, u"Archive Options:"_s));
    QVBoxLayout *display = AddGroup(layout, u"Frame4"_s, u"Display Options:"_s);
    display->addWidget(
        AddCheckBox(u"chkIncludeGuidedOnReport"_s,
                    u"Print submission status of Guided Submission sites on the Submitter Report"_s,
                    &SubmitterMission::IncludeGuidedOnReport));
    display->addWidget(AddCheckBox(u"chkHideRankora"_s, u"Hide all mention of Rankora in Submission Report"_s,
                                   &SubmitterMission::HideRankora));
    layout->addStretch();
}

void SubmitterOptionsTab::AddPerformance(QVBoxLayout *layout)
{
    layout->addLayout(FieldGrid({{u"Maximum simultaneous downloads:"_s, txtSimulSubmissions},
                                 {u"Submission time-out (in seconds):"_s, txtTimeout}}));
    layout->addWidget(chkSlowSubmit);
    const QList<QWidget *> delays = {
        LabelFor(txtMinSubmitDelay, u"Utilize responsible best practices by waiting at least"_s),
        txtMinSubmitDelay, LabelFor(txtMaxSubmitDelay, u"to"_s), txtMaxSubmitDelay,
        new QLabel(u"seconds between each submission"_s)};
    layout->addLayout(SentenceRow(delays, TextIndent()));
    EnableWith(chkSlowSubmit, delays);

    connect(txtSimulSubmissions, &QLineEdit::textChanged, this, [this] { m_bReenterSimul = false; });
    ConnectHandler(new FocusWatch(txtSimulSubmissions), &FocusWatch::LostFocus, this,
                   &SubmitterOptionsTab::txtSimulSubmissions_LostFocus);
}

void SubmitterOptionsTab::AddArchive(QVBoxLayout *layout)
{
    const QList<QWidget *> days = {LabelFor(txtArchiveDays, u"Keep the last"_s), txtArchiveDays,
                                   new QLabel(u"days of results"_s)};
    const QList<QWidget *> replies = {AddCheckBox(
        u"chkArchiveResults"_s,
        u"Archive actual result pages returned from the submission site (consumes more disk space!)"_s,
        &SubmitterMission::ArchiveResults)};
    layout->addWidget(chkArchive);
    layout->addLayout(SentenceRow(days, TextIndent()));
    layout->addLayout(SentenceRow(replies, TextIndent()));
    EnableWith(chkArchive, days + replies);

    auto *cmdOutputBrowse = Named(new QPushButton(u"Se&lect..."_s), u"cmdOutputBrowse"_s);
    QHBoxLayout *path = BoxRow(txtOutputPath, {cmdOutputBrowse});
    path->insertWidget(0, LabelFor(txtOutputPath, u"Output path:"_s));
    layout->addLayout(path);
    connect(txtOutputPath, &QLineEdit::textEdited, this, [this] { m_userOutputPath = true; });
    ConnectHandler(cmdOutputBrowse, &QPushButton::clicked, this, &SubmitterOptionsTab::cmdOutputBrowse_Click);
}

void SubmitterOptionsTab::ProposeOutputPath(const QString &domain)
{
    if (m_userOutputPath || m_hasOutputPath)
        return;
    const QSignalBlocker unchanged(this);
    txtOutputPath->setText(SubmitterMission::DefaultOutputPath(domain));
}

void SubmitterOptionsTab::Load(const SubmitterMission &mission)
{
    SubmitterTab::Load(mission);
    m_userOutputPath = mission.UserOutputPath;
    m_hasOutputPath =
        !mission.OutputPath.isEmpty() && mission.OutputPath != GlobalModule::SubmitterResultsDir;
    if (!mission.SlowSubmit) {
        const SubmitterMission usual;
        txtMinSubmitDelay->setText(QString::number(usual.MinSubmitDelay));
        txtMaxSubmitDelay->setText(QString::number(usual.MaxSubmitDelay));
    }
}

void SubmitterOptionsTab::Save(SubmitterMission &mission) const
{
    const int archiveDays = mission.ArchiveDays;
    SubmitterTab::Save(mission);
    if (!TextFunctions::IsNumeric(txtArchiveDays->text())) // 0 would empty the archive
        mission.ArchiveDays = archiveDays;
    mission.OutputPath = CommonProcs::StripTrailingBackslash(CommonProcs::NormalizePath(mission.OutputPath));
    mission.UserOutputPath = m_userOutputPath;
}

std::optional<SubmitterProblem> SubmitterOptionsTab::Check(const SubmitterPages &)
{
    if (const auto problem = CheckPerformance())
        return problem;
    if (txtOutputPath->text().trimmed().isEmpty())
        return ProblemAt(txtOutputPath, 11917, u"You must enter a path for submission results."_s);
    if (chkArchive->isChecked() && NumberIn(txtArchiveDays) < 0) {
        return ProblemAt(
            txtArchiveDays, 11918,
            u"The number of days to store results is not valid. Please correct and try again."_s);
    }
    return chkSlowSubmit->isChecked() ? CheckDelays() : std::nullopt;
}

std::optional<SubmitterProblem> SubmitterOptionsTab::CheckPerformance() const
{
    if (m_bReenterSimul && !GlobalModule::UnattendedRun)
        return SubmitterProblem{{}, txtSimulSubmissions};
    if (NumberIn(txtTimeout) < 1)
        return ProblemAt(txtTimeout, 11913,
                         u"The Timeout Interval is invalid. Please correct and try again."_s);
    if (NumberIn(txtTimeout) > LongestTimeout) {
        return ProblemAt(
            txtTimeout, 11914,
            u"The Timeout Interval must be less than or equal to 60. Please correct and try again."_s);
    }
    if (NumberIn(txtSimulSubmissions) < 1) {
        return ProblemAt(
            txtSimulSubmissions, 11915,
            u"The number of simultaneous submissions is invalid. Please correct and try again."_s);
    }
    if (NumberIn(txtSimulSubmissions) > MostSubmissions) {
        return ProblemAt(txtSimulSubmissions, 11916,
                         u"You may not do more than 20 submissions at once. Eight is the recommended number "
                         "for most machines and Internet connections."_s);
    }
    return std::nullopt;
}

std::optional<SubmitterProblem> SubmitterOptionsTab::CheckDelays()
{
    if (NumberIn(txtMinSubmitDelay) < 0) {
        return ProblemAt(txtMinSubmitDelay, 11919,
                         u"The minimum submission delay time is invalid. Please correct and try again."_s);
    }
    if (NumberIn(txtMaxSubmitDelay) < 0) {
        return ProblemAt(txtMaxSubmitDelay, 11920,
                         u"The maximum submission delay time is invalid. Please correct and try again."_s);
    }
    if (NumberIn(txtMaxSubmitDelay) < NumberIn(txtMinSubmitDelay)) {
        const QString longer = txtMinSubmitDelay->text();
        txtMinSubmitDelay->setText(txtMaxSubmitDelay->text());
        txtMaxSubmitDelay->setText(longer);
    }
    return std::nullopt;
}

void SubmitterOptionsTab::txtSimulSubmissions_LostFocus()
{
    if (GlobalModule::UnattendedRun || TextFunctions::Val(txtSimulSubmissions->text()) <= UsualSubmissions)
        return;
    m_bReenterSimul = modRankora::ConfirmSimultaneousValue(modRankora::Simultaneous::Submissions);
    if (m_bReenterSimul)
        emit AttentionNeeded(txtSimulSubmissions);
}

void SubmitterOptionsTab::cmdOutputBrowse_Click()
{
    m_userOutputPath |= BrowseInto(
        txtOutputPath, txtOutputPath->text(),
        GetLocalizedText(12051, u"Select the directory where submission results will be written:"_s));
}
