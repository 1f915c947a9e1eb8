#include "shell/windows/Main.h"

int main(int argc, char *argv[])
{
    return MissionModule::Main(argc, argv);
}
