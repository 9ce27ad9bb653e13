#include "Packer.h"
#include "engine/base/Files.h"
#include "engine/base/Words.h"
#include "engine/content/Bundle.h"
#include "engine/content/Catalogue.h"
#include "Stamp.h"
#include <algorithm>
#include <fstream>
#include <functional>
#include <map>
#include <pugixml.hpp>
#include <set>

namespace fs = std::filesystem;

struct BundleRule {
    BundleEntry Entry;
    std::vector<std::string> Takes;
};

struct Rules {
    std::vector<std::string> Shipped, Kept;
    std::vector<BundleRule> Bundles;
};

static std::vector<std::string> PathsIn(pugi::xml_attribute attribute) {
    const std::vector<std::string_view> words = Words(attribute.value());
    return {words.begin(), words.end()};
}

static bool BeginsWithAny(const std::string& path, const std::vector<std::string>& beginnings) {
    return std::any_of(beginnings.begin(), beginnings.end(), [&](auto& beginning) { return path.starts_with(beginning); });
}

static Rules ReadRules(const fs::path& file) {
    std::string shown = file.parent_path().filename() / file.filename(), text = ReadFile(file);
    auto fail = [&](ptrdiff_t offset, const std::string& message) {
        throw ContentError(shown + ":" + std::to_string(1 + std::count(text.begin(), text.begin() + offset, '\n')) + ": " +
                           message);
    };
    pugi::xml_document document;
    if (auto result = document.load_buffer(text.data(), text.size()); !result)
        fail(result.offset, result.description());
    Rules rules{.Shipped = PathsIn(document.document_element().attribute("shipped")),
                .Kept = PathsIn(document.document_element().attribute("kept"))};
    for (pugi::xml_node node : document.document_element().children()) {
        BundleRule rule{
            .Entry = {.Options = {.BundleName = node.attribute("name").value()}, .Labels = node.attribute("labels").value()}};
        rule.Takes = PathsIn(node.attribute("takes"));
        if (!Catalogue::IsBundleName(rule.Entry.Options.BundleName) || rule.Takes.empty())
            fail(node.offset_debug(), "a bundle needs a name of letters and digits, and paths that it takes");
        rules.Bundles.push_back(std::move(rule));
    }
    return rules;
}

static std::vector<BundleEntry> Share(Rules rules, const std::vector<Location>& assets) {
    for (const Location& asset : assets) {
        if (BeginsWithAny(asset->InternalId, rules.Kept))
            continue;
        auto rule = std::find_if(rules.Bundles.begin(), rules.Bundles.end(),
                                 [&](const BundleRule& rule) { return BeginsWithAny(asset->InternalId, rule.Takes); });
        if (rule != rules.Bundles.end())
            rule->Entry.Assets.push_back({asset->InternalId, asset->Id == asset->Key ? "" : asset->Id});
        else if (!BeginsWithAny(asset->InternalId, rules.Shipped))
            throw ContentError("content/bundles.xml: no bundle takes " + asset->InternalId);
    }
    std::vector<BundleEntry> bundles;
    for (BundleRule& rule : rules.Bundles)
        if (rule.Entry.Assets.empty())
            throw ContentError("content/bundles.xml: the bundle " + rule.Entry.Options.BundleName + " takes nothing");
        else
            bundles.push_back(std::move(rule.Entry));
    return bundles;
}

static void CollectTags(pugi::xml_node node, std::set<std::string>& tags) {
    tags.insert(node.name());
    for (pugi::xml_node child : node.children())
        CollectTags(child, tags);
}

/// A template isn't complete without the others that it uses, wherever they lie.
static void FindNeeds(std::vector<BundleEntry>& bundles, const fs::path& built) {
    std::map<std::string, std::string> bundleOf;          // by the template's name
    std::map<std::string, std::set<std::string>> usedIn;  // by the bundle's
    for (const BundleEntry& bundle : bundles)
        for (const BundleEntry::Asset& asset : bundle.Assets)
            if (const fs::path path = asset.Path; path.extension() == ".xml") {
                bundleOf[path.stem()] = bundle.Options.BundleName;
                pugi::xml_document document;
                document.load_file((built / path).c_str());
                CollectTags(document, usedIn[bundle.Options.BundleName]);
            }
    std::function<void(std::set<std::string>&, const std::string&)> add = [&](auto& found, const std::string& bundle) {
        for (const std::string& tag : usedIn[bundle])
            if (auto used = bundleOf.find(tag); used != bundleOf.end() && found.insert(used->second).second)
                add(found, used->second);  // and what that one needs
    };
    for (BundleEntry& bundle : bundles) {
        std::set<std::string> found{bundle.Options.BundleName};
        add(found, bundle.Options.BundleName);
        found.erase(bundle.Options.BundleName);
        for (const std::string& other : found)
            bundle.Needs += (bundle.Needs.empty() ? "" : " ") + other;
    }
}

static void WriteBundle(BundleEntry& bundle, const fs::path& built, const fs::path& packed) {
    std::vector<std::string> paths;
    for (const BundleEntry::Asset& asset : bundle.Assets)
        paths.push_back(asset.Path);
    fs::path unfinished = packed / (bundle.Options.BundleName + ".new");
    Bundle::Write(unfinished, built, paths);
    bundle.Options.Hash = Hash128::OfFile(unfinished);
    fs::rename(unfinished, packed / bundle.FileName());
}

int PackContent(const fs::path& content, const fs::path& built, const fs::path& packed) {
    const fs::path STATE = packed / ".packed", CATALOGUE = packed / "catalogue.xml";
    std::vector<Location> assets = Catalogue::OfFolder(built)->Assets();
    const uint64_t FORMAT = 3;  // of the catalogue
    uint64_t stamp = Mix(StampOf(content / "bundles.xml"), FORMAT);
    for (const Location& asset : assets)
        stamp = Mix(Mix(Mix(stamp, asset->InternalId), asset->Id), StampOf(built / asset->InternalId));
    std::ifstream state(STATE);
    if (uint64_t last; state >> last && last == stamp)
        return 0;
    std::map<uint64_t, std::string> there;  // the bundles' hashes, by the stamps of what they hold
    for (uint64_t held; state >> held;)
        state >> there[held];

    std::vector<BundleEntry> bundles = Share(ReadRules(content / "bundles.xml"), assets);
    FindNeeds(bundles, built);
    fs::create_directories(packed);
    std::string old = fs::exists(CATALOGUE) ? ReadFile(CATALOGUE) : "", newState = std::to_string(stamp) + "\n";
    int written = 0;
    for (BundleEntry& bundle : bundles) {
        uint64_t held = 0;
        for (const BundleEntry::Asset& asset : bundle.Assets)
            held = Mix(Mix(held, asset.Path), StampOf(built / asset.Path));
        if (!Hash128::Parse(there[held], bundle.Options.Hash) || !fs::exists(packed / bundle.FileName())) {
            WriteBundle(bundle, built, packed);
            written++;
        }
        bundle.Options.Size = int64_t(fs::file_size(packed / bundle.FileName()));
        newState += std::to_string(held) + " " + bundle.Options.Hash.ToText() + "\n";
    }
    std::string catalogue = WriteCatalogue(bundles);
    WriteFile(CATALOGUE, catalogue);
    WriteFile(packed / "catalogue.hash", Hash128::Of(catalogue).ToText());
    for (auto& entry : fs::directory_iterator(packed)) {
        std::string name = entry.path().stem();
        if (entry.path().extension() == ".bundle" && old.find(name.substr(name.rfind('_') + 1)) == std::string::npos &&
            catalogue.find(name.substr(name.rfind('_') + 1)) == std::string::npos)
            fs::remove(entry.path());
    }
    WriteFile(STATE, newState);
    return written;
}

void ShipContent(const fs::path& content, const fs::path& built, const fs::path& shipped) {
    const Rules rules = ReadRules(content / "bundles.xml");
    auto catalogue = Catalogue::OfFolder(built);
    std::set<fs::path> wanted;
    for (const Location& asset : catalogue->Assets()) {
        if (!BeginsWithAny(asset->InternalId, rules.Shipped) || BeginsWithAny(asset->InternalId, rules.Kept))
            continue;
        fs::path copy = *wanted.insert(shipped / asset->InternalId).first;
        fs::create_directories(copy.parent_path());
        fs::copy_file(built / asset->InternalId, copy, fs::copy_options::update_existing);
    }
    std::vector<fs::path> there(fs::recursive_directory_iterator(shipped), {});
    for (const fs::path& path : there)
        if (fs::is_regular_file(path) && !wanted.contains(path))
            fs::remove(path);
}
