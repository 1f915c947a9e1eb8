#pragma once

class EngineClass;

/// A search that fails on a later page keeps what it found before. Each attempt begins at the
/// first page again and may not get as far, so the pages of the longest one wait beside it.
namespace EarlierPages {
/// Empties the search's result file.
void BeginAttempt(const EngineClass &search);
/// For a search that has failed for good: its result file is that of the longest attempt.
void Restore(const EngineClass &search);
void Forget(const EngineClass &search);
} // namespace EarlierPages
