#include "core/RunOutcome.h"

#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

#include <iostream>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
bool s_anyFailed = false;
} // namespace

RunOutcome RunOutcome::Completed(const QString &note)
{
    RunOutcome outcome;
    outcome.AddNote(note);
    return outcome;
}

RunOutcome RunOutcome::Failed(const QString &why)
{
    RunOutcome outcome;
    outcome.Fail(why);
    return outcome;
}

RunOutcome RunOutcome::Unfinished(const QString &status, const QString &note)
{
    RunOutcome outcome = Completed(note);
    outcome.m_state = State::Unfinished;
    outcome.m_unfinishedStatus = status;
    return outcome;
}

RunOutcome RunOutcome::Cancelled()
{
    return Unfinished(GetLocalizedText(9717, u"Cancelled"_s));
}

void RunOutcome::AddNote(const QString &text)
{
    if (!text.isEmpty())
        m_texts << text;
}

void RunOutcome::AddProblem(const QString &text)
{
    AddNote(text);
    m_hasProblems = true;
}

void RunOutcome::Add(const RunOutcome &part)
{
    m_texts += part.m_texts;
    m_hasProblems |= part.m_hasProblems;
    if (!part.IsCompleted()) {
        m_state = part.m_state;
        m_unfinishedStatus = part.m_unfinishedStatus;
    }
}

void RunOutcome::Fail(const QString &why)
{
    AddProblem(why);
    m_state = State::Failed;
}

QString RunOutcome::Status() const
{
    if (m_state == State::Unfinished)
        return m_unfinishedStatus;
    return IsCompleted() ? GetLocalizedText(9721, u"Completed"_s) : GetLocalizedText(10802, u"Failed"_s);
}

void RunOutcome::Log() const
{
    Log(GlobalModule::UnattendedMissions.value(GlobalModule::UnattendedMissionIndex));
}

void RunOutcome::Log(const QString &mission) const
{
    if (!GlobalModule::UnattendedRun)
        return;
    GlobalModule::UpdateLog(mission, Message().toHtmlEscaped(), Status());
    s_anyFailed |= m_state == State::Failed;
    if (m_hasProblems) {
        const QString line = u"%1: %2. %3"_s.arg(CommonProcs::GetFileName(mission), Status(), Message());
        std::cerr << line.simplified().toStdString() << std::endl;
    }
}

int RunOutcome::ExitCode()
{
    return s_anyFailed ? 1 : 0;
}
