/*
 * Finds out which icons the content uses and draws them as grey PNG pictures. IconFinder gathers
 * all texts first, then learns which attributes of which templates carry an icon, and only then
 * collects the names with the place of each. IconSet loads the drawings of the whole set and
 * renders one at a time with rsvg-convert, through files in a scratch folder.
 */
#include "Icons.h"
#include "engine/base/Files.h"
#include "engine/content/ContentError.h"
#include "Stamp.h"
#include <algorithm>
#include <png.h>
#include <pugixml.hpp>
#include <simdjson.h>
#include <spawn.h>
#include <sys/wait.h>

namespace fs = std::filesystem;

struct IconFinder::Text {
    std::string path, shownPath, text;
    pugi::xml_document document;

    // The line is one more than the line breaks before that offset, which may come from a parser
    // and is held within the text.
    std::string Place(size_t at) const {
        at = std::min(at, text.size());
        return shownPath + ":" + std::to_string(1 + std::count(text.begin(), text.begin() + ptrdiff_t(at), '\n'));
    }
    bool IsTemplate() const { return path.ends_with(".xml"); }
    std::string TemplateName() const { return fs::path(path).stem(); }
};

void IconFinder::Add(const std::string& path, const std::string& shownPath, std::string text) {
    auto added = std::make_shared<Text>(path, shownPath, std::move(text));
    // Only templates are parsed; other texts are just searched. The document is loaded from a
    // copy, so offsets still fit the text.
    if (added->IsTemplate())
        if (auto result = added->document.load_buffer(added->text.data(), added->text.size()); !result)
            throw ContentError(added->Place(size_t(result.offset)) + ": " + result.description());
    _texts.push_back(std::move(added));
}

std::vector<IconFinder::Use> IconFinder::Find() {
    // If "a.xml" passes its attribute to the icon of <b>, that is understood only once "b.xml" has
    // been read. Each further round needs a new place, and there are only so many, so it ends.
    do {  // a template may hand its icon on to another
        _learned = false;
        for (auto& text : _texts)
            FindInTemplate(*text, false);
    } while (_learned);

    const std::string_view FOLDER = "\"icons/";
    for (auto& text : _texts) {
        // Collects only now, when all places are known; earlier, names given to templates learned
        // later would be missed.
        FindInTemplate(*text, true);
        for (size_t at = 0; (at = text->text.find(FOLDER, at)) != std::string::npos;) {
            at += FOLDER.size();
            // The name runs to the closing quote or the end of the line: "icons/axe" gives axe.
            Found(*text, at, std::string_view(text->text).substr(at, text->text.find_first_of("\"\n", at) - at));
        }
    }
    std::vector<Use> uses;
    for (auto& [name, place] : _found)
        uses.push_back({name, place});
    return uses;
}

void IconFinder::FindInTemplate(const Text& text, bool collect) {
    struct Walker : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node& node) override {
            auto places = finder->_iconPlaces.find(node.name());
            for (pugi::xml_attribute attribute : node.attributes()) {
                std::string_view name = attribute.name(), value = attribute.value();
                // Counts if it is called icon, or if the template named like this element was seen
                // to use the attribute as one.
                if (name != "icon" && (places == finder->_iconPlaces.end() || !places->second.count(std::string(name))))
                    continue;
                if (value.starts_with("{")) {
                    // In "card.xml", icon="{picture|sword}" teaches that the picture attribute of
                    // <card> holds an icon, and leaves "sword", the value after the bar, as a name
                    // to collect. Without a bar the name is empty, and Found drops it.
                    value = value.substr(1, value.find('}') - 1);
                    size_t bar = value.find('|');
                    finder->_learned |=
                        finder->_iconPlaces[text->TemplateName()].insert(std::string(value.substr(0, bar))).second;
                    value = bar == std::string_view::npos ? "" : value.substr(bar + 1);
                }
                if (collect)
                    finder->Found(*text, size_t(node.offset_debug()), value);
            }
            return true;
        }
        IconFinder* finder;
        const Text* text;
        bool collect;
    } walker;
    walker.finder = this;
    walker.text = &text;
    walker.collect = collect;
    // Pugixml walks only documents that aren't const; the walker changes nothing in it.
    const_cast<pugi::xml_document&>(text.document).traverse(walker);
}

void IconFinder::Found(const Text& text, size_t at, std::string_view name) {
    // Keeps the first place for each name, so an icon used often is listed once.
    if (!name.empty() && !_found.count(std::string(name)))
        _found.emplace(name, text.Place(at));
}

IconSet::IconSet(const fs::path& packages) {
    simdjson::dom::parser parser;
    simdjson::dom::element set = parser.load(packages / "@iconify-json/game-icons/icons.json");
    _width = int(int64_t(set["width"]));
    _height = int(int64_t(set["height"]));
    for (auto [name, icon] : simdjson::dom::object(set["icons"]))
        _bodies.emplace(name, std::string_view(icon["body"]));
}

// Looks for the program on the PATH and waits for it. The command is a copy, because the arguments
// have to be writable.
static void Run(std::vector<std::string> command) {
    std::vector<char*> arguments;
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    pid_t process;
    int status = posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ);
    // Status is first the error of the start, then how the process ended; anything but a plain
    // exit with 0 is a failure.
    if (status != 0 || waitpid(process, &status, 0) < 0 || status != 0)
        throw std::runtime_error(command[0] + " failed on " + command.back());
}

std::string IconSet::Render(const std::string& name, const fs::path& scratch) const {
    const int SIZE = 256;
    // Named after the icon, so different icons can be drawn at the same time in one folder.
    fs::path drawing = scratch / (name + ".svg"), picture = scratch / (name + ".png");
    WriteFile(drawing, "<svg xmlns=\"http://www.w3.org/2000/svg\" color=\"white\" viewBox=\"0 0 " + std::to_string(_width) + " " +
                           std::to_string(_height) + "\">" + _bodies.at(name) + "</svg>");
    Run({"rsvg-convert", "-w", std::to_string(SIZE), "-h", std::to_string(SIZE), "-b", "black", "-o", picture, drawing});

    png_image image{.version = PNG_IMAGE_VERSION};
    std::vector<uint8_t> colors(SIZE * SIZE * 3), grey(SIZE * SIZE);
    // The buffers are already sized for 256 by 256, so another size is refused before any pixel is
    // read.
    bool read = png_image_begin_read_from_file(&image, picture.c_str()) && image.width == SIZE && image.height == SIZE;
    image.format = PNG_FORMAT_RGB;
    if (!read || !png_image_finish_read(&image, nullptr, colors.data(), 0, nullptr))
        throw std::runtime_error("can't read the picture of the icon " + name);
    // White on black has the same value in all three colours, so red is enough.
    for (size_t i = 0; i < grey.size(); i++)
        grey[i] = colors[i * 3];

    image = {.version = PNG_IMAGE_VERSION, .width = SIZE, .height = SIZE, .format = PNG_FORMAT_GRAY};
    // An upper bound; writing sets size to the bytes really used, and the string is cut to that.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, grey.data(), 0, nullptr))
        throw std::runtime_error("can't write the picture of the icon " + name);
    bytes.resize(size);
    fs::remove(drawing);
    fs::remove(picture);
    return bytes;
}
