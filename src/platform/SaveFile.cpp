#include "platform/SaveFile.h"

#include "platform/BesideEvents.h"

#include <unistd.h>

bool SaveFile::CommitBesideEvents()
{
    constexpr qint64 large = 1 << 20;
    // What is on the disk already costs the commit itself no time.
    if (isOpen() && flush() && size() >= large)
        BesideEvents([file = handle()] { return fdatasync(file); });
    return commit();
}
