#pragma once

/// Keeps the memory of a page for the next one. By default it goes back to the system after each,
/// which costs long runs as much time as their work on the pages.
void KeepFreedMemory();
