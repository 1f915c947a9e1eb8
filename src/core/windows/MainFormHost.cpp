#include "core/windows/MainFormHost.h"

#include "platform/RunTimeError.h"

using namespace Qt::StringLiterals;

MainFormHost &MainFormHost::Current()
{
    if (!s_current)
        throw RunTimeError(ErrorNumber::ObjectNotSet, u"MainFormHost"_s, u"There is no main window."_s);
    return *s_current;
}
