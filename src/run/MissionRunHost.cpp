#include "run/MissionRunHost.h"

#include "core/MailError.h"

using namespace Qt::StringLiterals;

bool MissionRunHost::uploadReports()
{
    throw RunTimeError(ErrorNumber::InvalidCall, u"MissionRunHost"_s,
                       u"Reports are uploaded by the mission's window."_s);
}

void MissionRunHost::SendEmail()
{
    throw RunTimeError(MailError::NoClient, u"MissionRunHost"_s,
                       u"Reports are mailed by the mission's window."_s);
}
