/*
 * Throws the library's failures and turns them back into error records at its border. The source
 * of an exception tells the two kinds apart: Attempt answers false for what Fail threw, and passes
 * on everything else after recording it. The logging functions build on the same record.
 */
#include "reportstore/Failures.h"

using namespace Qt::StringLiterals;

namespace {
const QString OwnNumbers = u"lldbmanager.Error"_s;
}

namespace Failures {

void Fail(int number, const QString &description)
{
    throw RunTimeError(number, OwnNumbers,
                       description.isEmpty() ? ErrorConstants::getErrorText(number) : description);
}

void Raise(int number, const QString &description)
{
    throw RunTimeError(number, u"lldbmanager"_s, description);
}

bool Attempt(Error &error, const std::function<void()> &work)
{
    try {
        work();
        return true;
    } catch (const RunTimeError &failure) {
        error.buildError(failure.Number, failure.Description);
        if (failure.Source != OwnNumbers)
            throw;
        return false;
    }
}

bool AttemptAndLog(Error &error, const QString &operation, const std::function<void()> &work)
{
    // A raised error leaves here as an exception and is not logged.
    const bool done = Attempt(error, work);
    if (!done)
        LogFailure(error, operation);
    return done;
}

void Describe(const QString &before, const std::function<void()> &work, const QString &after)
{
    try {
        work();
    } catch (const RunTimeError &failure) {
        // Number and source stay as they were, so Attempt still tells the kinds apart.
        throw RunTimeError(failure.Number, failure.Source, before + failure.Description + after);
    }
}

void LogFailure(Error &error, const QString &operation)
{
    error.callingFunction = operation;
    error.LogError(Error::Failure);
}

void LogDone(Error &error, Error::Level level, const QString &description, const QString &operation)
{
    // The text is needed only until the line is written; the record is then cleared for the
    // caller.
    error.buildError(0, description);
    error.callingFunction = operation;
    error.LogError(level);
    error.clearErr();
}

Error &RecordOf(QObject *argument)
{
    auto *record = qobject_cast<Error *>(argument);
    // The cast also yields null for a null argument, so both cases raise.
    if (!record)
        Raise(ErrorNumber::TypeMismatch, u"An Error object is expected."_s);
    return *record;
}

} // namespace Failures
