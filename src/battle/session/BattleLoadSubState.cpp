/*
 * Loads what a battle or its next phase needs and then lets it begin. EnterLoadState stores the
 * parameters and changes to this state; Enter opens the loading panel and starts LoadBattleAsync,
 * which runs LoadPhase and then HandOver. LoadPhase clears the last phase, loads scene, music and
 * assets, and spawns the units, in that order. Meanwhile Update reads the progress from the fields
 * those steps fill. Exit stops the loading and drops what points into the scene.
 */
#include "battle/session/BattleLoadSubState.h"
#include "assets/AssetManager.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/TemplatePoolManager.h"
#include "battle/dungeons/DungeonMapper.h"
#include "battle/session/BattleIntroSubState.h"
#include "battle/session/BattleState.h"
#include "battle/session/BattleStateMachine.h"
#include "combat/units/SquadSpawnLocators.h"
#include "combat/units/UnitManager.h"
#include "engine/render/World.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/battle/RandomManager.h"
#include "model/campaign/WorldData.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/units/UnitData.h"
#include "services/SceneUtility.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

static constexpr float DUNGEON_SHADOW_DISTANCE = 60, RAID_SHADOW_DISTANCE = 100;
// The bar stops just short of full until the panel closes.
static constexpr float MOST_PROGRESS = 0.99f;

void BattleLoadSubState::EnterLoadState(std::shared_ptr<BattleStartParameters> battleParams) {
    _battleParams = std::move(battleParams);
    // Emptied first, so that a battle without a match doesn't keep the last opponent's data.
    _pvpOpponentdata.clear();
    if (_battleParams->PvPMatchInfo && _battleParams->PvPMatchInfo->BattleResult)
        _pvpOpponentdata = GetPvpOpponentData(*_battleParams);
    // Comes last, because Enter already reads the parameters.
    _stateMachine->ChangeState(this);
}

void BattleLoadSubState::Enter() {
    _waitingForDailyDungeonSelection = _finishedSceneLoad = false;
    _uiManager->CloseAll(false);
    _isLoading = true;
    _loadingPanel = _uiManager->Open<GameStateLoadingPanel>();
    _loadingPanel->SetLoadingText("Loading...");
    // Taken from the battle's data, as it is needed before there is a scene to look at.
    _expectLoadDungeon = BattleUtility::GetBattleFormat(_battleParams->BattleData) == BattleFormatType::Dungeon;
    _loading = Routine(LoadBattleAsync());
}

void BattleLoadSubState::Exit() {
    // Stopped before the fields are cleared, so that the loading can't fill them again.
    _loading.Stop();
    _sceneLoad = {};
    _loadOperations.clear();
    if (_waitingForDailyDungeonSelection)
        Screens::DailyDungeonBuffs.Close(false);
    _doUpdateLoadingPanel = _waitingForDailyDungeonSelection = false;
    // These point into a scene that may be unloaded. PrepareScene also fills a side only while it
    // is null, so an old pointer would keep out the new scene's locators.
    _enemyLocators = _playerLocators = nullptr;
    _dungeonMapper = nullptr;
}

bool BattleLoadSubState::IsFollowingPhase() const { return _battleState->PhaseState == BattlePhaseState::InProgress; }

void BattleLoadSubState::ShowLoadFailure() {
    // One that quits too has already given the real reason: an expired session, or content that is broken.
    if (!ServiceLocator::Get<UIManager>()->Get<MessageBoxPanel>()->EndsGame())
        MessageBoxPanel::ShowMessageBox("Error", "Failed to load combat", true);
}

Task<> BattleLoadSubState::LoadBattleAsync() {
    // Keeps the state machine alive for as long as the loading runs.
    const auto keep = _stateMachine->shared_from_this();
    try {
        co_await LoadPhase();
        // Inside the try, so an exception from a listener of OnLoadComplete is reported as a
        // failed load too.
        HandOver();
    } catch (const std::exception&) {
        Log::Error("Failed loading assets for combat {0}: {1}", _battleParams->BattleData->_name, Log::CurrentException());
        ShowLoadFailure();
    }
}

/// By the id of the unit's record.
using Trackers = OrderedMap<std::string, std::shared_ptr<UnitDataTracker>>;

static Trackers TrackersOfPlayer(const UnitManager& units) {
    Trackers trackers;
    // The first unit with a given record decides; units without a record or tracker are passed
    // over.
    for (const Unit* unit : units.PlayerUnits())
        if (unit->UnitData && unit->DataTracker && !trackers.Contains(unit->UnitData->_guid))
            trackers[unit->UnitData->_guid] = unit->DataTracker;
    return trackers;
}

// Lets the units of a new phase go on with the trackers of the last one. Those whose record wasn't
// there before keep their own.
static void ApplyTrackers(const Trackers& trackers, const UnitManager& units) {
    for (Unit* unit : units.PlayerUnits())
        if (const auto* tracker = trackers.Find(unit->UnitData->_guid))
            unit->DataTracker = *tracker;
}

Task<> BattleLoadSubState::LoadPhase() {
    const BattleData* data = _battleParams->BattleData;
    const bool isDailyDungeon = _battleState->BattleType() == BattleType::DailyDungeon, isFirstPhase = !IsFollowingPhase();
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    if (isFirstPhase)
        BeginFirstPhase();
    else if (isDailyDungeon)
        OfferDailyDungeonBuffs();
    _dailyDungeonTileSetWorld = isDailyDungeon ? DrawTileSetWorld() : nullptr;

    Trackers trackers;
    if (!isFirstPhase) {
        // Read before Clear takes the old units away.
        trackers = TrackersOfPlayer(*_unitManager);
        // The old units stay until the player has chosen.
        co_await WaitForDailyDungeonEndPhaseSelection();
        _unitManager->Clear(false);
        pools->ClearAllPools();
    }
    // A daily dungeon fights in the scene of the tile set that was drawn, not in the one of its
    // data.
    _battleState->BattleScene = isDailyDungeon ? _dailyDungeonTileSetWorld->_dungeonScene : data->_scene;
    // A scene that is there wouldn't be loaded again, and has been fought in.
    if (Scene* used = nullptr; !isFirstPhase || _sceneManager->TryGetLoadedScene(_battleState->BattleScene, used))
        co_await SceneUtility::LoadEmptyScene("Failed to load empty scene 1 ");
    // Until now Update has held the bar at 0.
    _doUpdateLoadingPanel = true;

    co_await DownloadDependencies();
    const Scene* scene = co_await LoadSceneAsync(data);
    co_await LoadMusicAsync(data);
    co_await PreloadAssets();
    pools->InitializePoolParent();
    // Comes before Spawn, as it looks up the scene's spawn locators.
    PrepareScene(scene, *data);
    Spawn(*_battleParams, isFirstPhase);
    // Only now do the new units exist. In a first phase the trackers are empty and this does
    // nothing.
    ApplyTrackers(trackers, *_unitManager);
    co_await WaitForDungeonMapper();
}

void BattleLoadSubState::BeginFirstPhase() {
    _battleState->PhaseState = BattlePhaseState::NotStarted;
    // Both generators get the battle's seed, and only in the first phase, so that later phases
    // carry on with the same sequence instead of repeating it.
    _random->Initialize(_battleParams->RandomSeed);
    Random::Default() = Random(_battleParams->RandomSeed);  // some choices of a fight draw from it
    if (_battleState->BattleType() == BattleType::DailyDungeon)
        GrantDailyBuffs();
    // Done once for a battle; in each phase it would add the same formations again.
    for (FormationData* formation : _battleParams->SquadFormations)
        _battleState->BattleResult->Formations.emplace_back(formation);
}

void BattleLoadSubState::PrepareScene(const Scene* loadedScene, const BattleData& data) {
    World::SetShadowDistance(_expectLoadDungeon ? DUNGEON_SHADOW_DISTANCE : RAID_SHADOW_DISTANCE);
    // The extra locators are optional. If they can't be had, that is logged and the loading goes
    // on.
    if (AssetReferenceUtility::IsValidKey(data._additionalSceneLocators)) {
        if (const Pattern* locators = AssetReferenceUtility::LoadedTemplate(data._additionalSceneLocators))
            locators->Instantiate(nullptr);
        else
            Log::Error("failed to load additiona scene loctors for combat " + data._name);
    }
    // The first locators found for a side are kept. Whatever isn't marked as the enemy's counts as
    // the player's.
    for (SquadSpawnLocators* locators : SceneUtility::GetRootComponentsInChidren<SquadSpawnLocators>(loadedScene))
        if (auto& side = locators->LocatorType() == SquadSpawnLocatorType::EnemySquad ? _enemyLocators : _playerLocators; !side)
            side = locators;
    _dungeonMapper = loadedScene->Find<DungeonMapper>();
}

void BattleLoadSubState::HandOver() {
    // Cleared before the listeners run and the panel closes, so that Update doesn't touch it any
    // more.
    _loadingPanel = nullptr;
    _isLoading = false;
    OnLoadComplete.Invoke();
    _uiManager->Close<GameStateLoadingPanel>(false);
    if (_battleState->CinematicSequence(CinematicBattleSequenceType::Intro))
        _stateMachine->ChangeState<BattleIntroSubState>();
    else
        _battleState->StartBattle();
}

float BattleLoadSubState::SceneProgress() const {
    // Gives 1 once the scene is finished and 0 before its loading has begun.
    if (_finishedSceneLoad || !_sceneLoad)
        return _finishedSceneLoad;
    // An operation that is done counts as half while the scene itself isn't finished yet.
    return _sceneLoad.IsDone() ? 0.5f : _sceneLoad.PercentComplete();
}

float BattleLoadSubState::PreloadProgress() const {
    float sum = 0;
    for (const Operation& load : _loadOperations)
        sum += load.PercentComplete();
    // The average of the operations; without any it is 0, which also avoids dividing by zero.
    return _loadOperations.empty() ? 0 : sum / float(_loadOperations.size());
}

void BattleLoadSubState::Update() {
    if (!_isLoading || !_loadingPanel)
        return;
    if (!_doUpdateLoadingPanel)
        return _loadingPanel->SetProgress(0);
    // Only the download of the custom set counts; with none running, this part is taken as
    // complete.
    const bool isDownloading = _assetManager->IsDownloading() && _assetManager->DownloadSet() == DownloadPreloadSet::Custom;
    const float download = isDownloading ? _assetManager->PercentComplete() : 1;
    // The weights add up to 1. With the scene finished, half of the assets, no dungeon progress
    // and no download it is 0.3 + 0.15 + 0 + 0.1 = 0.55, shown as 0.5445.
    const float total = 0.3f * SceneProgress() + 0.3f * PreloadProgress() + 0.3f * DungeonProgress() + 0.1f * download;
    _loadingPanel->SetProgress(std::min(total, 1.f) * MOST_PROGRESS);
    _loadingPanel->SetLoadingText(total >= 1     ? "Waking up baddies..."
                                  : download < 1 ? "Downloading " + _assetManager->ProgressText()
                                                 : "Loading...");
}
