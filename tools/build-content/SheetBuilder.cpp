#include "SheetBuilder.h"
#include "engine/base/Files.h"
#include "engine/base/PictureEntry.h"
#include "engine/canvas/LookFiles.h"
#include "engine/render/WorldStyle.h"
#include "Processors.h"
#include "Stamp.h"
#include <algorithm>
#include <set>

namespace fs = std::filesystem;

/// Raise it whenever the same still, with the same shaders, is drawn or finished otherwise than before.
static constexpr int VERSION = 1;
static const char STATE[] = ".stills";

/// They are the file's raw strings.
static uint64_t HashOfShaders(const fs::path& source) {
    const std::string text = ReadFile(source);
    uint64_t hash = VERSION;
    for (size_t at = 0; (at = text.find("R\"(", at)) != std::string::npos; at++)
        hash = Mix(hash, std::string_view(text).substr(at, text.find(")\"", at) - at));
    return hash;
}

static std::set<fs::path> FilesBelow(const fs::path& folder) {
    std::set<fs::path> files;
    if (fs::exists(folder))
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
            if (entry.is_regular_file())
                files.insert(entry.path());
    return files;
}

SheetBuilder::SheetBuilder(fs::path built, const fs::path& engine, BuildCache cache, Drawing draw)
    : _built(std::move(built))
    , _cache(std::move(cache))
    , _draw(std::move(draw))
    , _worldShaders(Mix(HashOfShaders(engine / "render/WorldShaders.h"), MESH_VERSION))
    , _canvasShaders(HashOfShaders(engine / "canvas/CanvasRenderer.cpp")) {}

int SheetBuilder::Build() {
    const std::string state = std::to_string(StampOfSources());
    if (fs::exists(_built / STATE) && ReadFile(_built / STATE) == state)
        return 0;
    LoadLookFiles(_built);
    _styles = ReadPlainXml("styles.xml", ReadFile(_built / "styles.xml"));
    std::set<fs::path> old = FilesBelow(_built / "pictures");
    int drawn = 0;
    for (const Sheet& sheet : ReadSheets()) {
        drawn += Write(sheet);
        old.erase(_built / (sheet.Name + ".sheet"));
    }
    for (const fs::path& file : old)
        if (file.extension() == ".sheet")
            fs::remove(file);
    WriteFile(_built / STATE, state);
    return drawn;
}

uint64_t SheetBuilder::StampOfSources() const {
    uint64_t stamp = Mix(Mix(StampOf(_built / "styles.xml"), _worldShaders), _canvasShaders);
    for (const char* folder : {"stills", "world", "icons"})
        for (const fs::path& file : FilesBelow(_built / folder))
            stamp = Mix(Mix(stamp, file.native()), StampOf(file));
    return stamp;
}

/// Those of the world first: the canvas may show them.
std::vector<SheetBuilder::Sheet> SheetBuilder::ReadSheets() const {
    std::vector<Sheet> sheets;
    for (const fs::path& file : FilesBelow(_built / "stills")) {
        Templates::Add(file.lexically_relative(_built).native(), ReadFile(file));
        const Element stills = Templates::Expand(file.stem().native());
        Sheet& sheet = sheets.emplace_back("pictures/" + file.stem().string());
        std::set<std::string> names;
        for (const Element& still : stills.Children)
            if (!names.insert(sheet.Stills.emplace_back(Still::Read(still, stills)).Name).second)
                still.Fail("there is a still of this name already");
    }
    std::ranges::stable_partition(sheets,
                                  [](const Sheet& sheet) { return std::ranges::all_of(sheet.Stills, &Still::IsOfWorld); });
    return sheets;
}

uint64_t SheetBuilder::KeyOf(const Still& still) const {
    uint64_t key = HashOf(still.Subject, WorldStyle::Current().VersionFor(still.Subject));
    for (int number : {still.Size.x, still.Size.y, still.Rim.value_or(-1), still.Blur})
        key = Mix(key, uint64_t(number));
    return still.IsOfWorld() ? Mix(key, _worldShaders) : HashOfLooks(still.Subject, Mix(key, _canvasShaders));
}

uint64_t SheetBuilder::HashOfLooks(const Element& element, uint64_t seed) const {
    for (const Element& look : _styles.Children)
        if (look.Tag == element.Tag || (look.Tag == "frame" && look.Get("name") == element.Get("frame")))
            seed = HashOf(look, Mix(seed, WorldStyle::Current().VersionFor(look)));
    if (const std::string* icon = element.Find("icon"))
        seed = Mix(seed, ReadFile(_built / "icons" / (*icon + ".png")));
    if (const std::string* image = element.Find("image")) {
        if (!_keys.contains(*image))
            element.Fail("there is no picture " + *image + " in a sheet that is drawn before this one");
        seed = Mix(seed, _keys.at(*image));
    }
    for (const Element& child : element.Children)
        seed = HashOfLooks(child, seed);
    return seed;
}

int SheetBuilder::Write(const Sheet& sheet) {
    BuildCache::Lock lock(_cache, "stills");
    std::vector<uint64_t> keys, dueKeys;
    std::vector<const Still*> due;
    for (const Still& still : sheet.Stills) {
        keys.push_back(KeyOf(still));
        if (_cache.Find(keys.back()) || std::ranges::count(dueKeys, keys.back()) > 0)
            continue;
        due.push_back(&still);
        dueKeys.push_back(keys.back());
    }
    if (!due.empty())
        _draw(due, [&](size_t i, std::string png) { _cache.Add(dueKeys[i], png); });

    std::string bytes;
    for (size_t i = 0; i < keys.size(); i++) {
        const Still& still = sheet.Stills[i];
        const std::string png = _cache.Find(keys[i]).value();
        bytes += PictureEntry{still.Name, still.Size, png}.ToText();
        _keys[sheet.Name + "/" + still.Name] = keys[i];
    }
    WriteIfChanged(_built / (sheet.Name + ".sheet"), bytes);
    return int(due.size());
}
