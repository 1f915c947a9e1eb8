#include "core/GlobalModule.h"
#include "run/MissionList.h"

#include <QCoreApplication>

#include <iostream>

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    GlobalModule::SetCommandLine(application.arguments().mid(1));
    GlobalModule::LoadLanguageModule();
    if (!GlobalModule::INITIALIZEGLOBALVARIABLES())
        return 0;

    if (!GlobalModule::UnattendedRun) {
        std::cerr << "There is no main window yet. Missions run by their files:\n"
                     "  Rankora3 \"START(first.mis,second.mis)\" CLOSE\n";
        return 2;
    }
    MissionList::RunWithoutWindows();
    GlobalModule::TERMINATEPROGRAM();
}
