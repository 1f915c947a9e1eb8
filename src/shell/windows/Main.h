#pragma once

namespace MissionModule {
/// The main program, from its command line to its exit code.
int Main(int argc, char *argv[]);
} // namespace MissionModule
