/*
 * Brings the content up to date for InitialLoadingState once the version check has let the client
 * pass. StartContent awaits the server's catalogues and clears old bundles; from there callbacks
 * lead through download, unpacking, static records and their sprites. The chain ends by setting
 * _dataReady, which together with _firstTimeCutsceneDone opens the way to the login. A failed
 * initialization stops with a message, while failed records go to
 * ContentCacheUtility::FailAndRestart.
 */
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "assets/AssetManager.h"
#include "assets/AudioManager.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/ContentCacheUtility.h"
#include "engine/device/Device.h"
#include "net/NetworkSettings.h"
#include "services/DebugUtility.h"
#include "services/GameStateManager.h"
#include "start/first_time/FirstTimeIntroPanel.h"
#include "start/InitialLoadingState.h"
#include "ui/boxes/MessageBoxPanel.h"

Task<> InitialLoadingState::StartContent() {
    try {
        // The address is read only now, because CheckVersion may have switched the environment or
        // the bundle path to staging.
        Content::UseServer({NetworkSettings::ContentUrl(), Device::DataFolder() + "/content", Http::Send});
        // Kept in a member because Update watches it to show "Initializing...".
        _initOp = Content::Initialize();
        co_await _initOp;
        co_await _audioManager->LoadAudio();
        co_await AssetManager::UpdateCatalogues();
        Track("FirstTime_ClearOldData");
        // Has to follow the catalogue update: bundles are judged by the catalogues, and outdated
        // ones would mark the wrong versions for removal.
        ClearOldData();
    } catch (const std::exception& error) {
        Log::Error(error);
        MessageBoxPanel::ShowMessageBox("Initialization Failed",
                                        "An error occured initializing, please restart the game and try again.", true);
        co_return;
    }
    _assetManager->AskDuringIntro = FirstTimeIntroPanel::AskForDownload;
    // A new player waits for a different set than a returning one, and can go on as soon as that
    // set is there.
    _assetManager->DownloadUntilDone(_isFirstTime ? DownloadPreloadSet::WaterSerpent : DownloadPreloadSet::Everything,
                                     [this] { OnBundlesDownloaded(); });
}

void InitialLoadingState::OnBundlesDownloaded() {
    Track("FirstTime_LoadAssetsFromAddressables");
    _assetManager->UnpackAhead(_isFirstTime ? DownloadPreloadSet::FirstDungeon : DownloadPreloadSet::HomeScene);
    _staticDataManager->LoadAssets([this] { Start(OnStaticDataLoadCompleteAsync()); }, [this] { OnStaticDataLoadFailed(); });
}

void InitialLoadingState::OnStaticDataLoadFailed() {
    // Only the first path is passed on. The test for an empty list keeps records[0] from reading
    // past its end.
    std::vector<std::string> records = Content::Paths(_gameStateManager->StaticDataCatalog.Path);
    Start(ContentCacheUtility::FailAndRestart(records.empty() ? "" : records[0]));
}

Task<> InitialLoadingState::OnStaticDataLoadCompleteAsync() {
    std::vector<StaticData*> records;
    _staticDataManager->GetAll(records);
    try {
        co_await _assetManager->PreloadSprites(std::move(records), SpritePreloadTag::Permanent);
    } catch (const std::exception& error) {
        Log::Error(error);  // a missing picture is no reason to keep the player out
    }
    // Whichever of data and intro ends last calls FinishAndExit. For a returning player the intro
    // counts as done from Enter, so he leaves here; a new player still reading leaves from
    // OnFirstTimePanelClose.
    _dataReady = true;
    if (_firstTimePanel)
        _firstTimePanel->SetDownloadComplete(true);
    if (_firstTimeCutsceneDone)
        FinishAndExit();
}

static std::vector<Location> CurrentBundles() {
    std::vector<Location> assets;
    for (auto& catalogue : Content::Locators())
        assets.insert(assets.end(), catalogue->Assets().begin(), catalogue->Assets().end());
    return ContentCacheUtility::GatherDependenciesFromLocations(assets);
}

void InitialLoadingState::ClearOldData() {
    const PrefsWrapper* prefs = ServiceLocator::Get<AccountManager>()->UserPrefs();
    if (!prefs)
        Log::Error("playerprefs have not be deserailized yet!!!");
    // ClearNone wins over ClearAll. Missing prefs count as neither, so the comparison below still
    // takes place.
    if ((prefs && prefs->AssetCaching_ClearNone) || Device::Platform() == Device::PlatformKind::Editor)
        return;
    BundleCache& cache = Content::Cache();
    if (prefs && prefs->AssetCaching_ClearAll)
        return cache.Clear();

    DebugUtility::PrintCacheSizes();
    std::vector<Location> current = CurrentBundles();
    // With an empty list none_of is true for every version, and the whole cache would go.
    if (current.empty())  // nothing tells the old from the new
        return;
    try {
        for (const std::string& folder : cache.BundleNames())
            for (const Hash128& version : cache.CachedVersions(folder))
                if (std::ranges::none_of(current, [&](const Location& bundle) {
                        // The folder need only be part of the bundle's name, but the hash must be
                        // equal. If folder "ui" holds versions A and B and the catalogue names
                        // "ui_main" with B, A is removed and B stays.
                        return bundle->Data->BundleName.find(folder) != std::string::npos && bundle->Data->Hash == version;
                    }))
                    cache.RemoveVersion(folder, version);
    } catch (const std::exception&) {
        Log::Error("Failed to get old bundles when trying to ClearOldData " + Log::CurrentException());
    }
    DebugUtility::PrintCacheSizes();
}
