#include "uninstall/KVUninst.h"

#include <filesystem>
#include <iostream>
#include <string>

#include <unistd.h>

/// Enters the uninstall helper, which starts this program again as its uninstaller. Only that
/// step may need the administrator: the missions and settings are those of the user who asks.
int main(int argc, char *argv[])
{
    const std::filesystem::path self = std::filesystem::read_symlink("/proc/self/exe");
    const std::string list = self.parent_path().parent_path() / "lib/rankora/installed-files";
    if (argc == 1)
        EntryPoint(nullptr, nullptr, ('"' + self.string() + "\" \"" + list + '"').c_str(), 0);
    if (argv[1] != list) {
        std::cerr << "RkUninstall removes the Rankora that it belongs to. It takes no arguments.\n";
        return 2;
    }
    if (access(self.parent_path().c_str(), W_OK) != 0 && geteuid() != 0 && isatty(STDIN_FILENO))
        execlp("sudo", "sudo", self.c_str(), list.c_str(), nullptr);
    return RemoveInstalledFiles(list.c_str());
}
