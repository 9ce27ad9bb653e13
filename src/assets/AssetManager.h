#pragma once
#include "engine/content/Content.h"
#include "model/data/PreloadableUtility.h"
#include <unordered_set>

ENUM(DownloadPreloadSet, Everything, WaterSerpent, HomeScene, FirstDungeon, Custom)

/// Loads content ahead of its use and lets it go again, by the occasions that need it; and downloads what the device lacks.
class AssetManager {
public:
    static constexpr const char *TAG_BATTLE = "battle", *TAG_HOME = "home", *TAG_REWARDS = "rewards",
                                *TAG_PERMANENT = "permanent";
    /// With the section's number behind it.
    static constexpr const char* DUNGEON_SECTION = "dungeon_section";

    AssetManager();
    AssetManager(const AssetManager&) = delete;
    ~AssetManager();

    // Content by tag: any word will do. What several tags hold stays until the last of them is released.

    /// Answers the loads that it began. What is loaded or loading already only gets one more tag.
    std::vector<Operation> Preload(const AssetSet& assetReferences, const std::string& tag);
    Operation Preload(const AssetReference& reference, const std::string& tag);
    /// Throws an AggregateError when loads failed, after all have ended.
    Task<> PreloadAsync(AssetSet assetReferences, std::string tag);
    Task<> PreloadAsync(AssetReference reference, std::string tag);
    void ReleaseTag(const std::string& tag);
    void ReleaseAll();

    /// The sprite sheets of an occasion, and those sprites of the records that lie in them.
    Task<> PreloadSprites(std::vector<StaticData*> allData, SpritePreloadTag tag);
    void UnloadSpriteSheets(SpritePreloadTag tag);

    // For a developer.

    /// All that the first unit called "Wanderer" needs, under the tag "test".
    static void Debug_LoadTestAssets();
    static void Debug_UnloadTestAssets();
    /// Into the log: what is held, and by which tags.
    static void Debug_PrintLoaded();
    /// Every load that begins fails, as that of a broken file does.
    static inline bool Debug_ForceLoadingError = false;
    static void ToggleDebugForceLoadingError() { Debug_ForceLoadingError = !Debug_ForceLoadingError; }
    /// No load even begins: whoever preloads gets an exception.
    static inline bool Debug_ForcePreloadError = false;
    static void ToggleDebugForcePreloadError() { Debug_ForcePreloadError = !Debug_ForcePreloadError; }

    // Download: one at a time.

    /// Raised with its success at the end of every accepted request, after its callback.
    Signal<bool> OnDownloadComplete;

    /// Dropped, without a call of `callback`, while another request runs. `customKeys` count for the set `Custom` alone.
    void DownloadBundles(DownloadPreloadSet set, std::function<void(bool)> callback, bool skipDownloadPrompt,
                         std::vector<std::string> customKeys = {});
    /// After each failure the player is told, and it begins again with an empty cache and the server's latest catalogue.
    void DownloadUntilDone(DownloadPreloadSet set, Action onDone);
    /// Where that fails, the catalogue at hand goes on.
    static Task<> UpdateCatalogues();
    void ShowDownloadErrorPanel();
    /// So that the set's templates and meshes are there by the time that they are needed.
    void UnpackAhead(DownloadPreloadSet set) const;
    /// Asks a new player, who reads the intro meanwhile, for so many bytes. False when that is over, or ends without an answer.
    std::function<Task<bool>(int64_t)> AskDuringIntro;

    /// Also while the player is being asked.
    bool IsDownloading() const { return _isDownloading; }
    DownloadPreloadSet DownloadSet() const { return _downloadSet; }
    const std::vector<std::string>& CustomKeys() const { return _customKeys; }
    /// What the current set still needs, in bytes.
    int64_t UpdateSize() const { return _updateSize; }
    bool IsBundlePercentValid() const { return _totalBytes > 0; }
    /// Of the bytes, from 0 to 1.
    float PercentComplete() const;
    int64_t DownloadedBytes() const { return std::min(_downloadedBytes, _totalBytes); }
    /// "1.20MB /4.75 MB"
    std::string ProgressText() const;

private:
    struct TrackedAsset {
        Operation Load;
        std::unordered_set<std::string> Tags;
    };
    /// Nothing when it was tracked before.
    Operation Track(const AssetReference& reference, const std::string& tag);
    void OnSheetRequested(std::string sheet);

    std::vector<std::string> KeysOf(DownloadPreloadSet set) const;
    Task<> Download(std::function<void(bool)> callback, bool skipDownloadPrompt);
    Task<> DownloadAgain(DownloadPreloadSet set, Action onDone);
    Task<bool> AskPlayer();
    Task<bool> DownloadSetNow();
    Task<> DownloadInChunks(std::vector<Location> locations);
    void TrackFirstTimeEvent(const char* name) const;

    std::unordered_map<AssetReference, TrackedAsset> _loadedAssetToTags;
    std::unordered_map<SpritePreloadTag, std::vector<std::string>> _loadedSpriteSheets;
    std::unordered_map<std::string, Operation> _guidToSpriteSheet;

    bool _isDownloading = false;
    DownloadPreloadSet _downloadSet = DownloadPreloadSet::Everything;
    std::vector<std::string> _customKeys;
    int64_t _updateSize = 0, _downloadedBytes = 0, _totalBytes = 0;
};
