#include "Stamp.h"
#include "engine/base/Files.h"
#include "engine/content/ContentError.h"
#include <sys/stat.h>

uint64_t StampOf(const std::filesystem::path& file) {
    struct stat status;
    if (stat(file.c_str(), &status) != 0)
        throw ContentError(file.string() + ": is missing");
    return Mix(Mix(Mix(0, uint64_t(status.st_size)), uint64_t(status.st_mtim.tv_sec)), uint64_t(status.st_mtim.tv_nsec));
}

bool WriteIfChanged(const std::filesystem::path& file, std::string_view bytes) {
    if (std::filesystem::exists(file) && ReadFile(file) == bytes)
        return false;
    WriteFile(file, bytes);
    return true;
}

uint64_t Mix(uint64_t stamp, std::string_view with) {
    stamp ^= 0xcbf29ce484222325;
    for (char c : with)
        stamp = (stamp ^ uint8_t(c)) * 0x100000001b3;
    return stamp;
}
