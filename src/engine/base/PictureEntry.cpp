/*
 * Packs pictures one after another, each as a line with name, width, height and byte count,
 * followed by that many bytes of image.
 */
#include "engine/base/PictureEntry.h"
#include <sstream>
#include <stdexcept>

static constexpr size_t MOST_ENTRIES = 4096, LONGEST_HEAD = 300;

std::string PictureEntry::ToText() const {
    std::ostringstream text;
    text << Name << ' ' << Size.x << ' ' << Size.y << ' ' << Png.size() << '\n' << Png;
    return std::move(text).str();
}

std::vector<PictureEntry> PictureEntry::ReadAll(std::string_view file) {
    std::vector<PictureEntry> entries;
    while (!file.empty()) {
        const size_t end = file.substr(0, LONGEST_HEAD).find('\n');
        // Without a line break within the first 300 bytes the head is empty, so reading the name
        // fails and the error is thrown before the meaningless end is used.
        std::istringstream head{std::string(end == file.npos ? "" : file.substr(0, end))};
        PictureEntry entry;
        size_t length = 0;
        if (!(head >> entry.Name >> entry.Size.x >> entry.Size.y >> length) || length > file.size() - end - 1 ||
            entries.size() == MOST_ENTRIES)
            throw std::runtime_error("not a sheet of pictures");
        entry.Png = file.substr(end + 1, length);
        file.remove_prefix(end + 1 + length);
        entries.push_back(std::move(entry));
    }
    return entries;
}
