#include "server/ContentFolder.h"
#include "engine/base/Files.h"
#include "engine/base/PictureEntry.h"
#include <algorithm>

namespace fs = std::filesystem;

static bool IsInside(const fs::path& folder, const fs::path& file) {
    return std::mismatch(folder.begin(), folder.end(), file.begin(), file.end()).first == folder.end();
}

LocalServer::Handler ContentFolder(fs::path folder) {
    return [folder = fs::canonical(folder)](const ServerRequest& request) -> ServerReply {
        if (request.Method != "GET")
            return {405, "Only GET"};
        std::string name = Unescape(request.Rest);
        std::error_code error;
        fs::path file = fs::canonical(folder / fs::path(name).relative_path(), error);  // with all links followed
        if (error || name.find('\0') != std::string::npos || !IsInside(folder, file) || !fs::is_regular_file(file))
            return {404, "No such file"};
        return {200, ReadFile(file), {{"Content-Type", "application/octet-stream"}}};
    };
}

LocalServer::Handler SheetOfPictures(const fs::path& sheet) {
    return [sheet](const ServerRequest& request) -> ServerReply {
        const std::string file = ReadFile(sheet);
        for (const PictureEntry& picture : PictureEntry::ReadAll(file))
            if (picture.Name == request.Rest)
                return {200, std::string(picture.Png), {{"Content-Type", "image/png"}}};
        return {404, "No such picture"};
    };
}
