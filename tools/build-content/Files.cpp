/*
 * Reads and writes whole files and makes the stamps by which a build knows that something changed.
 * Failures to open, read, write or find a file are thrown as filesystem_error with the path.
 */
#include "Files.h"
#include <cerrno>
#include <fstream>
#include <sys/stat.h>
#include <system_error>

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    // A file that didn't open gets size 0 here, so that the check below reports it. An empty file
    // passes and gives "".
    std::string bytes(in ? fs::file_size(path) : 0, '\0');
    if (!in || !in.read(bytes.data(), std::streamsize(bytes.size())))
        throw fs::filesystem_error("can't read", path, std::error_code(errno, std::generic_category()));
    return bytes;
}

void WriteFile(const fs::path& path, std::string_view bytes) {
    fs::create_directories(path.parent_path());
    fs::path unfinished = path;
    unfinished += ".new";
    std::ofstream out(unfinished, std::ios::binary);
    if (!out.write(bytes.data(), std::streamsize(bytes.size())) || !out.flush())
        throw fs::filesystem_error("can't write", unfinished, std::error_code(errno, std::generic_category()));
    out.close();
    // The new file lies in the same folder, so the rename replaces the old one in a single step.
    fs::rename(unfinished, path);
}

uint64_t StampOf(const fs::path& file) {
    struct stat status;
    if (stat(file.c_str(), &status) != 0)
        throw fs::filesystem_error("can't find", file, std::error_code(errno, std::generic_category()));
    // Nothing is read: a file that was merely touched counts as changed.
    return Mix(Mix(Mix(0, uint64_t(status.st_size)), uint64_t(status.st_mtim.tv_sec)), uint64_t(status.st_mtim.tv_nsec));
}

uint64_t Mix(uint64_t stamp, std::string_view with) {
    stamp ^= 0xcbf29ce484222325;
    for (char c : with)
        stamp = (stamp ^ uint8_t(c)) * 0x100000001b3;
    return stamp;
}
