/*
 * Reads and writes whole files in binary, and turns a failure of either into a FileError that
 * begins with the path.
 */
#include "engine/base/Files.h"
#include <cerrno>
#include <cstring>
#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& path) {
    std::error_code error;
    uintmax_t size = fs::file_size(path, error);
    std::string bytes(error ? 0 : size, '\0');
    std::ifstream in(path, std::ios::binary);
    // An empty file passes, since a read of no bytes succeeds once the file is open.
    if (error || !in.read(bytes.data(), std::streamsize(bytes.size())))
        throw FileError(path.string() + ": can't be read");
    return bytes;
}

void WriteFile(const fs::path& path, std::string_view bytes) {
    std::error_code none;
    fs::create_directories(path.parent_path(), none);
    fs::path unfinished = path;
    unfinished += "." + std::to_string(getpid()) + ".new";  // another program may be writing it too
    std::ofstream out(unfinished, std::ios::binary);
    bool written = out.write(bytes.data(), std::streamsize(bytes.size())) && out.flush();
    out.close();
    // The old file is replaced only once all bytes are flushed, and rename swaps the name in one
    // step.
    if (written && std::rename(unfinished.c_str(), path.c_str()) == 0)
        return;
    std::string why = std::strerror(errno);
    fs::remove(unfinished, none);
    throw FileError(path.string() + ": can't be written: " + why);
}
