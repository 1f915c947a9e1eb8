#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"
#include "run/MissionList.h"

#include <QCoreApplication>

#include <iostream>

using namespace Qt::StringLiterals;

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    GlobalModule::SetCommandLine(application.arguments().mid(1));
    AppInfo::InstallShippedData();
    FailSafe::SetErrorLogFile(CommonProcs::PathJoin(AppInfo::ProgramFolder(), u"rkerror.log"_s));

    if (!GlobalModule::INITIALIZEGLOBALVARIABLES())
        return 0;
    if (!GlobalModule::UnattendedRun) {
        std::cerr << "Usage: Rankora3 \"START(mission.mis,other.mis)\" CLOSE\n";
        return 2;
    }
    MissionList::RunWithoutWindows();
    GlobalModule::TERMINATEPROGRAM();
}
