#pragma once

#include "platform/RunTimeError.h"
#include "reportstore/Error.h"
#include "reportstore/ErrorConstants.h"

#include <functional>

/// Inside the library a failure is thrown, so that no step can overlook it and every transaction is
/// rolled back. The public operations turn it into their error record.
namespace Failures {
/// Throws one of the library's own numbers; without a description, with its standard message.
[[noreturn]] void Fail(int number, const QString &description = {});
/// Throws what the library has no number for. It reaches the library's caller as an exception.
[[noreturn]] void Raise(int number, const QString &description);

/// False when the work failed; the record then says why. What was raised passes on all the same.
bool Attempt(Error &error, const std::function<void()> &work);
/// The same, and a failure is logged as the operation's.
bool AttemptAndLog(Error &error, const QString &operation, const std::function<void()> &work);
/// Lets the work's failure pass with other texts around its description.
void Describe(const QString &before, const std::function<void()> &work, const QString &after = {});

void LogFailure(Error &error, const QString &operation);
/// Logs what was done, and leaves the record clear.
void LogDone(Error &error, Error::Level level, const QString &description, const QString &operation);

/// The record among the arguments of a call by name.
Error &RecordOf(QObject *argument);
} // namespace Failures
