/*
 * Builds the index that leads from keys, paths, ids and labels to locations, either out of a
 * catalogue's XML or by walking a built folder. Parse reads all bundles first and their assets
 * second, since a bundle may need one that stands further down. Both ways hand each asset to Add,
 * which fills the lookup table, and the finished catalogue is shared as const. WriteCatalogue
 * produces the text that Parse reads, and ReadIds supplies the ids for a folder.
 */
#include "engine/content/Catalogue.h"
#include "engine/base/Files.h"
#include "engine/base/Words.h"
#include "engine/content/ContentError.h"
#include <algorithm>
#include <map>
#include <pugixml.hpp>
#include <sstream>

namespace fs = std::filesystem;

static const int64_t LARGEST_BUNDLE = int64_t(1) << 31;
static const char IDS[] = "ids.xml";

/// An XML text whose faults can be told with their line.
struct ContentText {
    // Keeps its own copy of the text, so that Fail can count lines later and the caller may pass a
    // temporary.
    ContentText(std::string name, std::string_view from)
        : name(std::move(name))
        , text(from) {
        if (auto result = document.load_buffer(text.data(), text.size()); !result)
            Fail(result.offset, result.description());
    }
    [[noreturn]] void Fail(ptrdiff_t offset, const std::string& message) const {
        auto end = text.begin() + std::clamp<ptrdiff_t>(offset, 0, ptrdiff_t(text.size()));
        throw ContentError(name + ":" + std::to_string(1 + std::count(text.begin(), end, '\n')) + ": " + message);
    }
    [[noreturn]] void Fail(pugi::xml_node at, const std::string& message) const { Fail(at.offset_debug(), message); }

    std::string name, text;
    pugi::xml_document document;
};

// Cuts at the first dot after the last slash: "v1.2/castle.en.png" gives "v1.2/castle". Without a
// slash, npos + 1 wraps to 0 and the search starts at the beginning.
std::string_view Catalogue::KeyOf(std::string_view path) { return path.substr(0, path.find('.', path.rfind('/') + 1)); }

bool Catalogue::IsInside(std::string_view path) {
    // The length is given because the list ends in a null character, which would otherwise be
    // lost.
    if (path.empty() || path.find_first_of(std::string_view("\\:\0", 3)) != std::string_view::npos)
        return false;
    // Running up to and including the size lets a trailing slash yield an empty part: "icons/" has
    // a last round with at = 6 and is refused, as are "/icons" and "a//b".
    for (size_t at = 0, end; at <= path.size(); at = end + 1) {
        end = std::min(path.find('/', at), path.size());
        std::string_view part = path.substr(at, end - at);
        if (part.empty() || part == "." || part == "..")
            return false;
    }
    return true;
}

// The name becomes a folder on the device and part of a file name, so slashes and dots are
// refused.
bool Catalogue::IsBundleName(std::string_view name) {
    const char* const CHARACTERS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-";
    return !name.empty() && name.find_first_not_of(CHARACTERS) == std::string_view::npos;
}

static BundleOptions ReadBundle(const ContentText& text, pugi::xml_node node) {
    // A missing size becomes -1, which the range check below refuses.
    BundleOptions options{.BundleName = node.attribute("name").value(), .Size = node.attribute("size").as_llong(-1)};
    if (std::string_view(node.name()) != "bundle")
        text.Fail(node, "<" + std::string(node.name()) + "> is no bundle");
    if (!Catalogue::IsBundleName(options.BundleName))
        text.Fail(node, "\"" + options.BundleName + "\" can't be a bundle's name");
    if (!Hash128::Parse(node.attribute("hash").value(), options.Hash))
        text.Fail(node, "the bundle " + options.BundleName + " has no hash of 32 digits");
    if (options.Size < 0 || options.Size > LARGEST_BUNDLE)
        text.Fail(node, "the bundle " + options.BundleName + " has no possible size");
    return options;
}

std::shared_ptr<const Catalogue> Catalogue::Parse(const std::string& name, std::string_view from) {
    ContentText text(name, from);
    auto catalogue = std::make_shared<Catalogue>();
    catalogue->_name = name;
    pugi::xml_node root = text.document.child("catalogue");
    if (!root)
        text.Fail(ptrdiff_t(0), "there is no <catalogue>");

    std::map<std::string, Location, std::less<>> bundles;
    for (pugi::xml_node node : root.children()) {
        BundleEntry entry{.Options = ReadBundle(text, node)};
        const std::string& called = entry.Options.BundleName;
        bundles[called] = std::make_shared<ResourceLocation>(
            ResourceLocation{ResourceType::Bundle, entry.FileName(), called, called, entry.Options, {}});
    }
    std::vector<std::string> labels;
    for (pugi::xml_node node : root.children()) {
        // The asset's own bundle must come first, as SourceOf reads from Dependencies[0].
        std::vector<Location> needed{bundles[node.attribute("name").value()]};
        const pugi::xml_attribute needs = node.attribute("needs");
        if (!needs)  // one that an earlier version has saved doesn't tell
            for (auto& [other, bundle] : bundles)
                if (bundle != needed[0])
                    needed.push_back(bundle);
        for (std::string_view other : Words(needs.value())) {
            auto bundle = bundles.find(other);
            if (bundle == bundles.end())
                text.Fail(node, "there is no bundle " + std::string(other));
            needed.push_back(bundle->second);
        }
        std::vector<Location> assets;
        for (pugi::xml_node child : node.children("asset")) {
            std::string path = child.attribute("path").value();
            if (!IsInside(path))
                text.Fail(child, "\"" + path + "\" is no path in the content");
            // Taken before path is moved away; it also stands in for a missing id.
            std::string key(KeyOf(path));
            assets.push_back(std::make_shared<ResourceLocation>(ResourceLocation{
                ResourceType::Asset, std::move(path), key, child.attribute("id").as_string(key.c_str()), {}, needed}));
            catalogue->Add(assets.back());
        }
        for (std::string_view label : Words(node.attribute("labels").value())) {
            // A label leads to all assets of each bundle that carries it, in the same table as the
            // keys.
            std::vector<Location>& labelled = catalogue->_byKey[std::string(label)];
            labelled.insert(labelled.end(), assets.begin(), assets.end());
            if (std::find(labels.begin(), labels.end(), label) == labels.end())
                labels.emplace_back(label);
        }
    }
    auto byPath = [](const Location& a, const Location& b) { return a->InternalId < b->InternalId; };
    std::sort(catalogue->_assets.begin(), catalogue->_assets.end(), byPath);
    // Labels are collected apart so that they follow the asset keys.
    catalogue->_keys.insert(catalogue->_keys.end(), labels.begin(), labels.end());
    return catalogue;
}

std::shared_ptr<const Catalogue> Catalogue::OfFolder(const fs::path& built) {
    auto catalogue = std::make_shared<Catalogue>();
    catalogue->_name = built.string();
    auto ids = ReadIds(built);
    std::vector<std::string> paths;
    for (auto walk = fs::recursive_directory_iterator(built); walk != fs::end(walk); ++walk)
        if (walk->path().filename().string().starts_with("."))
            walk.disable_recursion_pending();
        else if (walk->is_regular_file() && walk->path() != built / IDS)
            paths.push_back(walk->path().lexically_relative(built));
    // The walk has no fixed order; sorting here gives Assets() its order by path, as Add appends.
    std::sort(paths.begin(), paths.end());
    for (std::string& path : paths) {
        std::string key(KeyOf(path));
        auto id = ids.find(key);
        // Empty dependencies mark an asset that SourceOf reads straight from the folder.
        catalogue->Add(std::make_shared<ResourceLocation>(
            ResourceLocation{ResourceType::Asset, std::move(path), key, id == ids.end() ? key : id->second, {}, {}}));
    }
    return catalogue;
}

void Catalogue::Add(Location asset) {
    std::vector<Location>& sameKey = _byKey[asset->Key];
    // "icons/castle.png" and "icons/castle.xml" share the key "icons/castle": it is listed once
    // but leads to both.
    if (sameKey.empty())
        _keys.push_back(asset->Key);
    sameKey.push_back(asset);
    // A path without an ending equals its key, and an asset without an id of its own has the key
    // as its id. These tests keep it from being entered twice under that key.
    if (asset->InternalId != asset->Key)
        _byKey[asset->InternalId].push_back(asset);
    if (asset->Id != asset->Key)
        _byKey[asset->Id].push_back(asset);
    _assets.push_back(std::move(asset));
}

const std::vector<Location>& Catalogue::Locate(std::string_view key) const {
    // Lets an unknown key return a reference that stays valid.
    static const std::vector<Location> none;
    auto found = _byKey.find(key);
    return found == _byKey.end() ? none : found->second;
}

std::string WriteCatalogue(const std::vector<BundleEntry>& bundles) {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("catalogue");
    for (const BundleEntry& bundle : bundles) {
        pugi::xml_node node = root.append_child("bundle");
        node.append_attribute("name") = bundle.Options.BundleName.c_str();
        node.append_attribute("hash") = bundle.Options.Hash.ToText().c_str();
        node.append_attribute("size") = static_cast<long long>(bundle.Options.Size);
        if (!bundle.Labels.empty())
            node.append_attribute("labels") = bundle.Labels.c_str();
        // Written even when empty, since Parse takes a missing attribute to mean every other
        // bundle.
        node.append_attribute("needs") = bundle.Needs.c_str();
        for (const BundleEntry::Asset& asset : bundle.Assets) {
            pugi::xml_node child = node.append_child("asset");
            child.append_attribute("path") = asset.Path.c_str();
            if (!asset.Id.empty())
                child.append_attribute("id") = asset.Id.c_str();
        }
    }
    std::ostringstream out;
    document.save(out, "", pugi::format_default | pugi::format_no_declaration);
    return out.str();
}

std::unordered_map<std::string, std::string> ReadIds(const fs::path& content) {
    std::unordered_map<std::string, std::string> ids;
    if (!fs::exists(content / IDS))
        return ids;
    ContentText text(IDS, ReadFile(content / IDS));
    for (pugi::xml_node node : text.document.child("ids").children()) {
        std::string asset = node.attribute("of").value(), id = node.attribute("is").value();
        Hash128 digits;
        if (asset.empty() || !Hash128::Parse(id, digits))
            text.Fail(node, "an id needs an asset (of) and 32 lower-case digits (is)");
        // The asset must be named by its key, without an ending, because OfFolder looks it up so.
        // A later entry replaces an earlier one.
        ids[asset] = id;
    }
    return ids;
}
