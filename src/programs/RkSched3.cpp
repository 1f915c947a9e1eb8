#include "scheduler/windows/Main.h"

int main(int argc, char *argv[])
{
    return ScheduleGlobal::Main(argc, argv);
}
