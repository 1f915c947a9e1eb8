#include "platform/MemoryUse.h"

#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#endif

void KeepFreedMemory()
{
#ifdef __GLIBC__
    // Either alone would end the library's own adjustment of both.
    mallopt(M_MMAP_THRESHOLD, 4 * 1024 * 1024);
    mallopt(M_TRIM_THRESHOLD, 16 * 1024 * 1024);
#endif
}
