#pragma once

#include <csignal>
#include <sys/resource.h>

/// Does the work while no file may grow beyond the size, as on a disk without room.
template <class Work> auto OnFullDisk(rlim_t size, Work work)
{
    struct Limit {
        rlimit Before{};
        ~Limit() { setrlimit(RLIMIT_FSIZE, &Before); }
    } limit;
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &limit.Before);
    const rlimit small{size, limit.Before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    return work();
}
