#pragma once

class HttpXObject;

/// A computer that wakes for a scheduled run has its network seconds or minutes later.
namespace AwaitedNetwork {
/// Whether a failure may only mean that it is not back yet: in an unattended run, until somebody has
/// answered, but not for ever.
bool IsMissing();
/// Lets events run for a moment, after which another try makes sense. False when none does.
bool PauseForIt();
/// A server that hangs up is there, too.
void NoteAnswer(const HttpXObject &http);
} // namespace AwaitedNetwork
