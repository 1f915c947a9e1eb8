#pragma once

#include <QStringList>

/// How the run of a mission went, whatever its kind. It gathers all that goes wrong on the way;
/// window, run log, standard error and exit code tell from it.
class RunOutcome {
public:
    static RunOutcome Completed(const QString &note = {});
    static RunOutcome Failed(const QString &why);
    /// Without a result, and yet no failure; the status says why.
    static RunOutcome Unfinished(const QString &status, const QString &note = {});
    static RunOutcome Cancelled();

    /// Worth knowing, though nothing went wrong.
    void AddNote(const QString &text);
    /// Something went wrong, and the run has a result all the same.
    void AddProblem(const QString &text);
    /// What one part of the run has come to.
    void Add(const RunOutcome &part);
    /// The run has no result.
    void Fail(const QString &why = {});

    bool IsCompleted() const { return m_state == State::Completed; }
    QString Status() const;
    QString Message() const { return m_texts.join(u' '); } ///< plain text

    /// In an unattended run: the row of the mission whose turn it is, and one line on standard
    /// error if anything went wrong.
    void Log() const;
    void Log(const QString &mission) const;
    /// For the program's end: 1 once a failed run was logged.
    static int ExitCode();

private:
    enum class State { Completed, Failed, Unfinished };

    QStringList m_texts;
    QString m_unfinishedStatus;
    State m_state = State::Completed;
    bool m_hasProblems = false;
};
