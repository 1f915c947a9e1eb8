#pragma once

namespace ScheduleGlobal {
/// The program RkSched3, from its start to its exit code.
int Main(int argc, char *argv[]);
} // namespace ScheduleGlobal
