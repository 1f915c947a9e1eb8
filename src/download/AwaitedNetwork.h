#pragma once

class HttpXObject;

/// A computer that wakes for a scheduled run has its network seconds or minutes later.
namespace AwaitedNetwork {
/// Whether a failure may only mean that it is not back yet: in an unattended run, until somebody has
/// answered, but not for ever.
bool IsMissing();
/// A server that hangs up is there, too.
void NoteAnswer(const HttpXObject &http);
} // namespace AwaitedNetwork
