#include "core/MainWindowHost.h"

#include "platform/RunTimeError.h"

using namespace Qt::StringLiterals;

namespace {
MainWindowHost *s_host = nullptr;
}

MainWindowHost *MainWindowHost::Current()
{
    return s_host;
}

MainWindowHost &MainWindowHost::Required()
{
    if (!s_host)
        throw RunTimeError(ErrorNumber::InvalidCall, u"MainWindowHost"_s, u"There is no main window."_s);
    return *s_host;
}

void MainWindowHost::SetCurrent(MainWindowHost *host)
{
    s_host = host;
}
