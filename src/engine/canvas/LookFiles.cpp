#include "engine/canvas/LookFiles.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Font.h"
#include "engine/canvas/GlyphSheet.h"
#include "engine/render/Picture.h"
#include "engine/render/WorldFiles.h"
#include "engine/scene/Pattern.h"
#include <fstream>

namespace fs = std::filesystem;

static std::string ReadFile(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    std::string bytes((std::istreambuf_iterator<char>(in)), {});
    if (!in)
        throw std::runtime_error("can't read " + path.string());
    return bytes;
}

void LoadLookFiles(const fs::path& folder) {
    for (auto& file : fs::directory_iterator(folder / "fonts"))
        Font::Add(file.path().stem().string(), ReadFile(file.path()));
    const fs::path emoji = "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf";
    if (fs::exists(emoji))
        Font::Add("emoji", ReadFile(emoji));
    GlyphSheet::SetIconSource([folder](std::string_view name) -> std::vector<uint8_t> {
        fs::path path = folder / "icons" / (std::string(name) + ".png");
        if (name.find('/') != std::string_view::npos || !fs::exists(path))
            return {};
        Picture picture = Picture::FromPng(ReadFile(path));
        std::vector<uint8_t> grey;
        for (size_t i = 0; i < picture.Pixels.size(); i += 4)
            grey.push_back(picture.Pixels[i]);
        return grey;
    });
    Canvas::SetStyles(StyleSheet::Read("styles.xml", ReadFile(folder / "styles.xml")));
    LoadWorldFiles(folder);
    for (const char* part : {"parts", "scenes", "screens"})
        for (auto& file : fs::recursive_directory_iterator(folder / part))
            if (file.path().extension() == ".xml")
                Templates::Add(fs::relative(file.path(), folder).string(), ReadFile(file.path()));
}
