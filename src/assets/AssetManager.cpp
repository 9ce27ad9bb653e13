/*
 * Keeps content loaded for as long as a tag holds it. Track stores one load for each reference
 * with the set of its tags, and ReleaseTag lets the load go with the last of them. Sprite sheets
 * are kept apart: PreloadSprites stores their loads by sheet and their names by occasion, and
 * UnloadSpriteSheets undoes that. Single sprites from PreloadSprites are ordinary tagged content,
 * so they go with ReleaseTag and not with their sheets.
 */
#include "assets/AssetManager.h"
#include "assets/AssetReferenceUtility.h"
#include "engine/base/MemberName.h"
#include "model/data/StaticDataManager.h"
#include "model/units/UnitData.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"

DEBUG_MEMBER(AssetManager::Debug_LoadTestAssets, DebugButtonAttribute("Asset Bundles/zz_Load test assets"))
DEBUG_MEMBER(AssetManager::Debug_UnloadTestAssets, DebugButtonAttribute("Asset Bundles/zz_UNload test assets"))
DEBUG_MEMBER(AssetManager::Debug_PrintLoaded, DebugButtonAttribute("Asset Bundles/Print Loaded"))
DEBUG_MEMBER(AssetManager::Debug_ForceLoadingError, DebugToggleAttribute("Debug/Force Asset Loading Error"))
DEBUG_MEMBER(AssetManager::Debug_ForcePreloadError, DebugToggleAttribute("Debug/Force Asset Preload Error"))
DEBUG_MEMBER(AssetManager::ToggleDebugForceLoadingError, DebugKeyPressAttribute{Key::U})
DEBUG_MEMBER(AssetManager::ToggleDebugForcePreloadError, DebugKeyPressAttribute{Key::Y})

AssetManager::AssetManager() { Content::SheetRequested().AddListener(this, &AssetManager::OnSheetRequested); }
AssetManager::~AssetManager() {
    // The signal belongs to Content, and its listener points to this object.
    Content::SheetRequested().RemoveListener(this, &AssetManager::OnSheetRequested);
    for (auto& [sheet, load] : _guidToSpriteSheet)
        load.Release();
}

void AssetManager::OnSheetRequested(std::string sheet) { Log::Debug("spriteAtlas  requested: " + sheet); }

Operation AssetManager::Track(const AssetReference& reference, const std::string& tag) {
    // Thrown before anything is stored, so a forced failure leaves no entry or tag behind.
    if (Debug_ForcePreloadError)
        throw std::runtime_error("preloading was made to fail");
    auto [tracked, isNew] = _loadedAssetToTags.try_emplace(reference);
    tracked->second.Tags.insert(tag);
    // An empty operation says only that the load was begun earlier, not that it has ended:
    // PreloadAsync doesn't wait for it.
    if (!isNew)
        return {};
    // The entry is stored under the real reference even when the load is made to fail, so
    // releasing its tags works as usual.
    return tracked->second.Load = Content::Load(Debug_ForceLoadingError ? AssetReference{"made to fail"} : reference);
}

std::vector<Operation> AssetManager::Preload(const AssetSet& assetReferences, const std::string& tag) {
    std::vector<Operation> started;
    // An invalid reference is logged and passed over; the others still load.
    for (const AssetReference& reference : assetReferences)
        if (!AssetReferenceUtility::IsValidKey(reference))
            Log::Error("asset reference " + reference.Path + " is not in asset database (not marked addressable or not on disk)");
        else if (Operation load = Track(reference, tag))
            started.push_back(std::move(load));
    return started;
}

Operation AssetManager::Preload(const AssetReference& reference, const std::string& tag) {
    if (AssetReferenceUtility::IsValidKey(reference))
        return Track(reference, tag);
    Log::Error("Can't preload asset is null or invalid");
    return {};
}

Task<> AssetManager::PreloadAsync(AssetSet assetReferences, std::string tag) { co_await All(Preload(assetReferences, tag)); }

Task<> AssetManager::PreloadAsync(AssetReference reference, std::string tag) {
    if (Operation load = Preload(reference, tag))
        co_await load;
}

void AssetManager::ReleaseTag(const std::string& tag) {
    for (auto entry = _loadedAssetToTags.begin(); entry != _loadedAssetToTags.end();) {
        TrackedAsset& tracked = entry->second;
        // Content tagged "home" and "battle" survives the release of "battle" and goes with
        // "home". Content without the tag isn't touched, as erase answers 0 for it.
        if (tracked.Tags.erase(tag) && tracked.Tags.empty()) {
            tracked.Load.Release();
            entry = _loadedAssetToTags.erase(entry);
        } else
            ++entry;
    }
}

// Takes no account of tags, and leaves the sprite sheets loaded.
void AssetManager::ReleaseAll() {
    for (auto& [reference, tracked] : _loadedAssetToTags)
        tracked.Load.Release();
    _loadedAssetToTags.clear();
}

static std::string TagOf(SpritePreloadTag occasion) {
    switch (occasion) {
    case SpritePreloadTag::Permanent: return AssetManager::TAG_PERMANENT;
    case SpritePreloadTag::Home: return AssetManager::TAG_HOME;
    case SpritePreloadTag::Rewards: return AssetManager::TAG_REWARDS;
    case SpritePreloadTag::Combat: return AssetManager::TAG_BATTLE;
    }
    // A new occasion needs a case above. PreloadSprites calls this inside its first try block, so
    // without one the single sprites are logged as failed while the sheets still load.
    throw std::logic_error("asset manager tag not defined for sprite loading tag " + std::to_string(int(occasion)));
}

Task<> AssetManager::PreloadSprites(std::vector<StaticData*> allData, SpritePreloadTag tag) {
    auto sheets = PreloadableUtility::GetSpriteSheets(tag);
    AssetSet sprites;
    for (StaticData* record : allData)
        if (auto* preloadable = dynamic_cast<const ISpritePreloadable*>(record))
            preloadable->PopulateSpriteAssets(sprites);
    // Drops the sprites whose id isn't among the occasion's sheets.
    std::erase_if(sprites, [&](const AssetReference& sprite) {
        return std::find(sheets.begin(), sheets.end(), Content::IdOf(sprite)) == sheets.end();
    });
    // Failures differ in weight: one among the single sprites is only logged, but a sheet that
    // fails below ends the whole task with its exception. Sheets loaded before it stay recorded
    // and can be unloaded.
    try {
        co_await PreloadAsync(std::move(sprites), TagOf(tag));
    } catch (const std::exception&) {
        Log::Error("failed to preload sprites: " + Log::CurrentException());
    }
    for (std::string_view key : sheets) {
        std::string sheet(key);
        // A sheet belongs to the occasion that stored it first. Others that need it don't list it,
        // and it goes when the first is unloaded.
        if (_guidToSpriteSheet.contains(sheet))
            continue;
        if (Content::StateOf(AssetReference{sheet}) == AssetState::Invalid) {
            _loadedSpriteSheets.try_emplace(tag);  // this content has its icons one by one: nothing to load, or to miss later
            continue;
        }
        Operation load = Content::Load(AssetReference{sheet});
        try {
            co_await load;
        } catch (const std::exception&) {
            // Not stored anywhere yet, so nobody else could release it.
            load.Release();
            throw;
        }
        // The check above was made before the wait, during which another call may have stored the
        // same sheet. Then two loads exist, and this one is given back.
        if (!_guidToSpriteSheet.try_emplace(sheet, load).second)
            load.Release();  // another occasion was quicker
        else
            _loadedSpriteSheets[tag].push_back(sheet);
    }
}

void AssetManager::UnloadSpriteSheets(SpritePreloadTag tag) {
    auto loaded = _loadedSpriteSheets.find(tag);
    if (loaded == _loadedSpriteSheets.end()) {
        Log::Error("no sprite sheets to unload for " + MemberName(tag));
        return;
    }
    for (const std::string& sheet : loaded->second) {
        // Relies on each listed name having its load in _guidToSpriteSheet: PreloadSprites adds
        // the two together, and they are removed together here.
        _guidToSpriteSheet.at(sheet).Release();
        _guidToSpriteSheet.erase(sheet);
    }
    // Without the entry, unloading the same occasion again only logs an error.
    _loadedSpriteSheets.erase(loaded);
}

static constexpr const char* TAG_TEST = "test";

void AssetManager::Debug_LoadTestAssets() {
    std::vector<UnitData*> units;
    ServiceLocator::Get<StaticDataManager>()->Get(units);
    auto wanderer =
        std::ranges::find_if(units, [](const UnitData* unit) { return unit->_name.find("Wanderer") != std::string::npos; });
    if (wanderer == units.end())
        return Log::Error("There is no unit called Wanderer");
    AssetSet assets;
    for (const IPreloadable* preloadable : AssetReferenceUtility::GatherPreloadables({*wanderer}))
        preloadable->PopulateAssets(assets);
    // The loads are started and not waited for.
    ServiceLocator::Get<AssetManager>()->Preload(assets, TAG_TEST);
}

void AssetManager::Debug_UnloadTestAssets() { ServiceLocator::Get<AssetManager>()->ReleaseTag(TAG_TEST); }

void AssetManager::Debug_PrintLoaded() {
    std::vector<std::string> lines;
    for (const auto& [asset, tracked] : ServiceLocator::Get<AssetManager>()->_loadedAssetToTags) {
        std::string& line = lines.emplace_back(asset.Path + ":");
        for (const std::string& tag : tracked.Tags)
            line += " " + tag;
    }
    // The map has no order of its own; sorting makes two printouts easy to compare.
    std::ranges::sort(lines);
    for (const std::string& line : lines)
        Log::Debug(line);
}
