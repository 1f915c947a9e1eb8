#include "core/windows/MainFormHost.h"

namespace {
MainFormHost *s_host = nullptr;
}

MainFormHost &MainFormHost::Current()
{
    static MainFormHost none;
    return s_host ? *s_host : none;
}

void MainFormHost::SetCurrent(MainFormHost *host)
{
    s_host = host;
}
