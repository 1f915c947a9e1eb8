#pragma once

/* The uninstall helper. Plain C names, so that a setup program in any language can enter it. */
#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

/* The whole uninstall. `commandLine` names the uninstaller and its one argument, each in double
   quotes if it holds blanks; the other arguments are not used. Questions go to the terminal.
   Ends the process: with 0 when the installation is gone, else with 1. */
__attribute__((noreturn)) void EntryPoint(void *window, void *instance, const char *commandLine, int show);

/* Which of the family's programs still runs for this user and installation, after waiting up to
   eight seconds and ending those that only serve the others: 0 none, 1 the scheduler, 2 the main
   program, 3 to 5 the page-code, link and meta-tag tool, 6 their host, 7 the name server. */
int FindOurProcess(void);

/* Starts the program and does not wait for it. Always 0. */
int LaunchProgram(const char *path);

/* The uninstaller's work: removes what the list of an installation names. 0 when all is gone. */
int RemoveInstalledFiles(const char *list);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif
