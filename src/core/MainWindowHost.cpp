#include "core/MainWindowHost.h"

namespace {
MainWindowHost *s_host = nullptr;
}

MainWindowHost &MainWindowHost::Current()
{
    static MainWindowHost none;
    return s_host ? *s_host : none;
}

void MainWindowHost::SetCurrent(MainWindowHost *host)
{
    s_host = host;
}
