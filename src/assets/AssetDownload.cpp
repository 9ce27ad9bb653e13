/*
 * Fetches the content that a set needs and the device lacks, one request at a time.
 * DownloadBundles marks the manager busy and starts Download, which measures the size, asks the
 * player unless told not to, fetches the locations chunk by chunk and reports a single result.
 * DownloadUntilDone puts a loop of retries around this. The byte counters are written along the
 * way and read by the progress methods, so they have to be set in step.
 */
#include "assets/AssetManager.h"
#include "assets/DownloadRequiredPanel.h"
#include "engine/canvas/LookFiles.h"
#include "engine/device/Device.h"
#include "services/AnalyticsManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Reopen.h"

static constexpr size_t CHUNK = 16;  // locations that are fetched together

/// The screen stays on as long as it lives.
struct AwakeGuard {
    AwakeGuard() { Device::SetKeepAwake(true); }
    ~AwakeGuard() { Device::SetKeepAwake(false); }
};

// Stays 0 while the size is measured and the player is asked, because _totalBytes is set only when
// the chunks begin. After that, 3,000,000 of 4,000,000 bytes give 0.75.
float AssetManager::PercentComplete() const {
    if (_totalBytes <= 0)
        return 0;
    return float(double(DownloadedBytes()) / double(_totalBytes));
}

// The right-hand figure is known as soon as the size is measured; the left one is capped by
// _totalBytes and so reads 0.00 until the chunks begin.
std::string AssetManager::ProgressText() const {
    return Format("{0:F2}MB /{1:F2} MB", float(DownloadedBytes()) / 1e6f, float(_updateSize) / 1e6f);
}

void AssetManager::TrackFirstTimeEvent(const char* name) const {
    if (_downloadSet == DownloadPreloadSet::WaterSerpent)
        ServiceLocator::Get<AnalyticsManager>()->TrackEvent(name);
}

std::vector<std::string> AssetManager::KeysOf(DownloadPreloadSet set) const {
    switch (set) {
    case DownloadPreloadSet::WaterSerpent: return {"first_time"};
    case DownloadPreloadSet::HomeScene: return {"home_scene"};
    case DownloadPreloadSet::FirstDungeon: return {"first_dungeon"};
    case DownloadPreloadSet::Custom: return _customKeys;
    default: break;
    }
    // Everything has no key of its own: it is the keys of all catalogues together.
    std::vector<std::string> all;
    for (auto& catalogue : Content::Locators())
        all.insert(all.end(), catalogue->Keys().begin(), catalogue->Keys().end());
    return all;
}

void AssetManager::DownloadBundles(DownloadPreloadSet set, std::function<void(bool)> callback, bool skipDownloadPrompt,
                                   std::vector<std::string> customKeys) {
    if (_isDownloading)
        return;
    _isDownloading = true;
    _downloadSet = set;
    // Hides the progress of the request before: with a total of 0 the percentage isn't valid, and
    // DownloadedBytes is capped to 0 even though _downloadedBytes still has its old value.
    _totalBytes = 0;
    _customKeys = set == DownloadPreloadSet::Custom ? std::move(customKeys) : std::vector<std::string>();
    Start(Download(std::move(callback), skipDownloadPrompt));
}

void AssetManager::UnpackAhead(DownloadPreloadSet set) const {
    for (const std::string& key : KeysOf(set))
        UnpackLookFilesFor(Content::Locate(key));
}

void AssetManager::DownloadUntilDone(DownloadPreloadSet set, Action onDone) {
    // Captures by value, since it runs long after this method has returned. A question that the
    // player closes without accepting also counts as a failure and leads here.
    auto again = [this, set, onDone] { Start(DownloadAgain(set, onDone)); };
    auto ended = [onDone, again](bool success) {
        if (success)
            onDone();
        else  // whatever the box says by the time it closes, this must go on
            MessageBoxPanel::ShowMessageBox("Error", "Something went wrong downloading assets. Press OK to try again.")
                ->OnPanelClose.AddListenerOneShot(again);
    };
    DownloadBundles(set, ended, false);
}

/// The server may have something newer by now, and no longer what was asked for.
Task<> AssetManager::DownloadAgain(DownloadPreloadSet set, Action onDone) {
    Content::Cache().Clear();
    co_await UpdateCatalogues();
    DownloadUntilDone(set, std::move(onDone));
}

Task<> AssetManager::UpdateCatalogues() {
    // Names the step under way, so that the one handler below logs the right one.
    const char* complaint = "Failed to check for catalog updates: ";
    try {
        std::vector<std::string> outdated = co_await Content::CheckForCatalogueUpdates();
        complaint = "Failed to update catalogs: ";
        if (!outdated.empty())
            co_await Content::UpdateCatalogues(std::move(outdated));
    } catch (const std::exception&) {
        Log::Error(complaint + Log::CurrentException());
    }
}

/// However it goes, the request ends: with one call of its callback and one signal.
Task<> AssetManager::Download(std::function<void(bool)> callback, bool skipDownloadPrompt) {
    bool success = false;
    try {
        _updateSize = co_await Content::GetDownloadSize(KeysOf(_downloadSet));
        // Nothing to fetch is a success without a question. Otherwise the order matters: the
        // prompt is skipped or accepted first, and a refusal means that DownloadSetNow never
        // starts.
        success = _updateSize <= 0 || ((skipDownloadPrompt || co_await AskPlayer()) && co_await DownloadSetNow());
    } catch (const std::exception& error) {
        Log::Error(error);
    }
    // Cleared before the callback, which may start the next request at once, as DownloadUntilDone
    // does by way of its message box; DownloadBundles would drop that one otherwise.
    _isDownloading = false;
    Signal<bool> ended;
    if (callback)
        ended.AddListener(std::move(callback));  // one that fails doesn't keep the others from hearing of it
    ended.Invoke(success);
    OnDownloadComplete.Invoke(success);
}

/// False when the question was taken away unanswered.
Task<bool> AssetManager::AskPlayer() {
    if (_downloadSet == DownloadPreloadSet::WaterSerpent && AskDuringIntro && co_await AskDuringIntro(_updateSize))
        co_return true;
    auto* panel = Reopen<DownloadRequiredPanel>();
    panel->Init(_updateSize);
    Later<bool> closed;
    // Shared with the listener, which stays on the panel if OK is never pressed and may outlive
    // this coroutine. The answer is read only after the panel has closed, whichever way it closed.
    auto accepted = std::make_shared<bool>(false);
    panel->OnDownloadOk.AddListenerOneShot([accepted] { *accepted = true; });
    panel->OnPanelClose.AddListenerOneShot([closed] { closed.Resolve(true); });
    co_await closed;
    co_return *accepted;
}

Task<bool> AssetManager::DownloadSetNow() {
    TrackFirstTimeEvent("FirstTime_DownloadStart");
    // Lives in the coroutine until it returns, so the screen is released after a failure as well.
    AwakeGuard awake;
    const char* complaint = "asset manager locatiosn load status failure: ";
    try {
        std::vector<Location> locations = co_await Content::LoadResourceLocations(KeysOf(_downloadSet));
        complaint = "asset manager asset download status failure: ";
        co_await DownloadInChunks(std::move(locations));
    } catch (const std::exception&) {
        TrackFirstTimeEvent("FirstTime_DownloadFailed");
        Log::Error(complaint + Log::CurrentException());
        co_return false;
    }
    TrackFirstTimeEvent("FirstTime_DownloadComplete");
    co_return true;
}

Task<> AssetManager::DownloadInChunks(std::vector<Location> locations) {
    _totalBytes = _updateSize;
    _downloadedBytes = 0;
    for (size_t index = 0; index < locations.size(); index += CHUNK) {
        auto begin = locations.begin() + ptrdiff_t(index);
        // The last chunk takes what is left: 40 locations are fetched as 16, 16 and 8.
        std::vector<Location> chunk(begin, begin + ptrdiff_t(std::min(CHUNK, locations.size() - index)));
        int64_t lastBytes = _downloadedBytes;
        Operation download = Content::DownloadDependencies(chunk);
        while (!download.IsDone()) {
            // The operation counts only its own chunk, so the bytes of the chunks before are
            // added: 5 MB done and 2 MB of this one show as 7 MB.
            _downloadedBytes = lastBytes + download.GetDownloadStatus().DownloadedBytes;
            co_await NextFrame();
        }
        if (download.Exception())
            std::rethrow_exception(download.Exception());
        // The loop may have last looked before the chunk was complete, so its full size is taken
        // as the base for the next one.
        _downloadedBytes = lastBytes + download.GetDownloadStatus().TotalBytes;
    }
}

void AssetManager::ShowDownloadErrorPanel() {
    // Sent whatever the set is, unlike the events that go through TrackFirstTimeEvent.
    ServiceLocator::Get<AnalyticsManager>()->TrackEvent("FirstTime_AssetDownloadErrorEvent");
    MessageBoxPanel::ShowMessageBox(
        "Download Failed", "Oops, the download didn't finish. Please check your connection, restart the game and try again.",
        true);
}
