#include "reportstore/lldbmanager.h"

#include <cstdlib>
#include <iostream>

using namespace Qt::StringLiterals;

/// Loads one export into a report data store. Its one argument is "STORE, NAME_cfg.ini".
int main(int argc, char *argv[])
{
    const QString argument = QString::fromLocal8Bit(argc == 2 ? argv[1] : "");
    const QString separator = u", "_s;
    if (!argument.contains(separator)) {
        std::cerr << "Usage: lldbManager_DataLoader \"STORE, NAME_cfg.ini\"\n";
        return EXIT_FAILURE;
    }

    Error outcome;
    outcome.callingApplication = u"lldbManager_DataLoader"_s;
    try {
        DataUpdater().LoadLLData(argument.section(separator, 0, -2), argument.section(separator, -1),
                                 &outcome);
    } catch (const RunTimeError &raised) {
        outcome.buildError(raised.Number, raised.Description);
    }
    if (outcome.errNum == 0)
        return EXIT_SUCCESS;
    std::cerr << "Error " << outcome.errNum << ": " << qPrintable(outcome.errDesc().trimmed()) << '\n';
    return EXIT_FAILURE;
}
