#pragma once

#include <QString>

#include <exception>
#include <utility>

/// The error log, and the stack of running procedures that it shows.
namespace FailSafe {
void EnterProcedure(const QString &module, const QString &procedure, const QString &arguments = {});
void LeaveProcedure();

/// One procedure's entry and exit.
class Procedure {
public:
    explicit Procedure(const QString &module, const QString &name, const QString &arguments = {})
    {
        EnterProcedure(module, name, arguments);
    }
    ~Procedure() { LeaveProcedure(); }
    Q_DISABLE_COPY_MOVE(Procedure)
};

/// Writes the error to the log; True would run the failing statement again.
bool ReportError(int number, int line, const QString &description);
void ReportError(const std::exception &error);
/// Runs work that nobody waits for: an error goes to the log and no further.
template <class Work> void Quietly(Work &&work)
{
    try {
        std::forward<Work>(work)();
    } catch (const std::exception &error) {
        ReportError(error);
    }
}
/// A line for the log that is no error.
void Note(const QString &text);

void SetErrorLogFile(const QString &path);
QString ErrorLogFile();

bool DesignMode();
void SetDesignMode(bool on);
} // namespace FailSafe
