#include "meta/home/HomeState.h"
#include "account/AccountManager.h"
#include "alliance/hall/AllianceHallSceneScript.h"
#include "alliance/raid_map/AllianceRaidSceneScript.h"
#include "assets/AssetManager.h"
#include "assets/AudioManager.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/ContentCacheUtility.h"
#include "battle/session/KeptFight.h"
#include "battle_setup/arena/PvpSetupPanel.h"
#include "battle_setup/squads/RaidConfigPanel.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "characters/roster/HomeStateUICharacterRenderer.h"
#include "characters/roster/ManageCharactersPanel.h"
#include "engine/render/World.h"
#include "meta/home/HomePanel.h"
#include "meta/home/HomePanel_MQBubble.h"
#include "meta/yard/HomeStateSceneScript.h"
#include "meta/yard/MacroInputManager.h"
#include "meta/yard/NametagPanel.h"
#include "model/account/UserAccount.h"
#include "model/account/UserAllianceInfo.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/data/ListUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "modes/expeditions/ExpeditionPanel.h"
#include "modes/tower/CloneTowerPanel.h"
#include "modes/tower/CloneTowerSceneScript.h"
#include "net/NetworkRetryPanel.h"
#include "realtime/SessionManager.h"
#include "services/AnalyticsManager.h"
#include "services/DebugMember.h"
#include "services/DebugUtility.h"
#include "services/GameStateManager.h"
#include "services/SceneLoadingManager.h"
#include "services/SceneUtility.h"
#include "services/Settings.h"
#include "store/recruiting/GachaShopSceneScript.h"
#include "tutorials/TutorialManager.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"
#include "ui/toasts/ToastPanel.h"

DEBUG_MEMBER(HomeState::Debug_ForceHomesceneLoadFailure, DebugToggleAttribute("Debug/Force Home scene failure"))
DEBUG_MEMBER(HomeState::Debug_TestBackgroundloading, DebugToggleAttribute("Debug/Test Background downloading"))

static constexpr double SECONDS_BETWEEN_REFRESHES = 20;  // longer than a request may take
static constexpr double SECONDS_FOR_FIGURES = 0.3;       // to come onto the tower or the map, behind the loading screen
static constexpr float MOST_SECONDS_FOR_YARD = 1;        // until those who are there from the start have come
static constexpr float GUILD_HALL_SHADOW_DISTANCE = 40, INDOORS_SHADOW_DISTANCE = 20, RAID_MAP_SHADOW_DISTANCE = 200;

HomeState* HomeState::Current() {
    auto* manager = ServiceLocator::Get<GameStateManager>();
    return manager ? dynamic_cast<HomeState*>(manager->CurrentState()) : nullptr;
}

void HomeState::EnterStateWithAction(Action action) {
    auto* manager = ServiceLocator::Get<GameStateManager>();
    manager->GetState<HomeState>()->PostLoadAction = std::move(action);
    manager->ChangeState<HomeState>();
}

void HomeState::Enter() {
    _loading = true;
    _analyticsManager->TrackEvent("EnterHomeState");
    _subState = SubState::Loading;
    ServiceLocator::Populate(_inputManager);
    auto* loadingPanel = _uiManager->Open<GameStateLoadingPanel>();
    loadingPanel->SetLoadingText("Loading...");
    loadingPanel->SetProgress(0);
    Start(EnterHome());
}

/// What fails here is logged, and the player gets home without it.
static bool Attempt(const Action& step) {
    try {
        step();
        return true;
    } catch (const std::exception& error) {
        Log::Error(error);
        return false;
    }
}

Task<> HomeState::EnterHome() {
    const int exits = _exits;
    auto* loadingPanel = _uiManager->Get<GameStateLoadingPanel>();
    co_await PreloadSprites();
    if (exits != _exits)
        co_return;
    loadingPanel->SetProgress(1 / 3.f);
    Scene* scene = co_await LoadScene();
    if (exits != _exits)
        co_return;
    loadingPanel->SetProgress(2 / 3.f);
    if (scene)
        Attempt([&] { SetUpScene(scene); });
    else {
        _analyticsManager->TrackEvent("LoadGuildHallFailed");
        Log::Error("Failed to load home scene");
        co_await ContentCacheUtility::FailAndRestart(_staticDataManager->Globals()->_homeScene.Path);
    }
    co_await ClaimLastFight();  // first: it may have changed the raid
    // Another message may take the place of the box that quits. Whoever closes that one would wait here for ever.
    while (exits == _exits && !co_await RefreshAlliance())
        co_await Until([box = _uiManager->Get<MessageBoxPanel>()] { return box->State() == PanelState::Closed; });
    if (exits != _exits)
        co_return;
    Start(_sessionManager->Connect());
    _uiManager->Get<RaidConfigPanel>()->MakeCardsAhead();
    _uiManager->Get<PvpSetupPanel>()->MakeCardsAhead();
    _uiManager->Get<ManageCharactersPanel>()->MakeCardsAhead();
    _uiManager->Get<ExpeditionPanel>()->MakeCardsAhead();
    _uiManager->Get<ModInventoryPanel>()->MakeIconsAhead();
    co_await Until([this, latest = Time::Now() + MOST_SECONDS_FOR_YARD] {
        return !HomeStateSceneScript || !HomeStateSceneScript->IsFilling() || Time::Now() > latest;
    });
    if (exits != _exits)
        co_return;

    if (Action action = std::exchange(PostLoadAction, {}))
        Attempt(action);
    if (exits != _exits)
        co_return;
    RestoreView();
    if (_subState == SubState::CloneTower || _subState == SubState::AllianceRaidMap)
        co_await Seconds(SECONDS_FOR_FIGURES);
    if (exits != _exits)
        co_return;
    _tutorialManager->SetEnableTutorialUpdate(true);
    _loading = false;
    _uiManager->Close<GameStateLoadingPanel>(true);
    OnEnterComplete.Invoke();
    loadingPanel->StayUntilPicturesCome();
    _assetManager->UnpackAhead(DownloadPreloadSet::FirstDungeon);
}

/// Quietly. If it fails, again after a while.
Task<> HomeState::ClaimLastFight() {
    _isFightCounted = true;  // or the next try would begin while he is asked about this one
    _isFightCounted = co_await KeptFight::Claim();
}

void HomeState::RestoreView() {
    auto* heroes = _uiManager->Get<ManageCharactersPanel>();
    auto* tower = _uiManager->Get<CloneTowerPanel>();
    if (heroes->State() == PanelState::Open) {
        ChangeToManageState();
        if (const Shared<Character> selected = heroes->SelectedCharacter())
            heroes->SelectCharacter(selected->UnitDataID);
    } else if (tower->State() == PanelState::Open) {
        ChangeToCloneTowerState();
        tower->FocusCurrentFloor();
    }
}

Task<> HomeState::PreloadSprites() {
    std::vector<StaticData*> records;
    _staticDataManager->GetAll(records);
    for (SpritePreloadTag tag : {SpritePreloadTag::Home, SpritePreloadTag::Rewards})
        try {
            co_await _assetManager->PreloadSprites(records, tag);
            _preloadedSprites.insert(tag);
        } catch (const std::exception& error) {
            Log::Error(error);
        }
}

/// Nothing when it fails.
Task<Scene*> HomeState::LoadScene() {
    try {
        Scene* scene = co_await _sceneManager->LoadScene(_staticDataManager->Globals()->_homeScene);
        co_return Debug_ForceHomesceneLoadFailure ? nullptr : scene;
    } catch (const std::exception& error) {
        Log::Error(error);
        co_return nullptr;
    }
}

/// The scene's other views are set up here too, once they are built.
void HomeState::SetUpScene(const Scene* scene) {
    HomeStateSceneScript = SceneUtility::GetRootComponent<::HomeStateSceneScript>(scene);
    ManageCharacterRenderer = SceneUtility::GetRootComponent<HomeStateUICharacterRenderer>(scene);
    GachaShopSceneScript = SceneUtility::GetRootComponent<::GachaShopSceneScript>(scene);
    CloneTowerSceneScript = SceneUtility::GetRootComponent<::CloneTowerSceneScript>(scene);
    AllianceRaidSceneScript = SceneUtility::GetRootComponent<::AllianceRaidSceneScript>(scene);
    AllianceHallSceneScript = SceneUtility::GetRootComponent<::AllianceHallSceneScript>(scene);
    Ref<Camera> camera = scene->Find<Camera>();
    camera->_transparencySort = TransparencySort::Orthographic;
    _inputManager->Initialize(camera.Get());
    _inputManager->OnClick.AddListener(this, &HomeState::OnWorldTap);
    Start(_audioManager->PlayMusic(ListUtility::GetRandom(_staticDataManager->Globals()->_homeStateMusic)));
    Attempt([this] { AllianceHallSceneScript->Init(); });  // first: until then its ground is the one that is walked on
    Attempt([this] { HomeStateSceneScript->Init(); });
    Attempt([this] { GachaShopSceneScript->Init(); });
    Attempt([this] { CloneTowerSceneScript->Init(); });
    Attempt([this] { AllianceRaidSceneScript->Init(); });
    ChangeToGuildHallState();
    if (Debug_TestBackgroundloading)
        StartBackgroundDownload();
}

/// When it fails, the player is left with a box that quits.
Task<bool> HomeState::RefreshAlliance() {
    try {
        auto* question = _uiManager->Get<NetworkRetryPanel>();
        auto hasAlliance = [this] { return !_accountManager->UserAccount()->AllianceInfo->AllianceId.empty(); };
        auto alliance = co_await _accountManager->GetAlliance(true);
        while (!alliance && hasAlliance() && question->IsNeeded()) {  // he was asked about another call, and not about this one
            co_await Until([question] { return !question->IsNeeded(); });
            alliance = co_await _accountManager->GetAlliance(true);
        }
        if (!alliance && hasAlliance())
            throw std::runtime_error(
                "In an alliance but no alliance info was retrieved from the server. Please restart the game. "
                "If this happens again, please contact " +
                Settings::Get("supportContact") + ".");
        co_return true;
    } catch (const std::exception& error) {
        Log::Error(error);
        MessageBoxPanel::ShowMessageBox("Server Error", error.what(), true);
        co_return false;
    }
}

/// A new player gets what comes next while he looks around.
void HomeState::StartBackgroundDownload() {
    static constexpr DownloadPreloadSet BY_BATTLE[] = {DownloadPreloadSet::FirstDungeon, DownloadPreloadSet::Everything};
    const BattleData* highest = CampaignUtility::GetHighestAvailableBattle(*_accountManager->UserAccount());
    const auto& battles = _staticDataManager->Globals()->_mainCampaign->_worlds.at(0)->_battles;
    for (size_t i = 0; i < std::min(battles.size(), std::size(BY_BATTLE)); i++)
        if (battles[i].Data() == highest)
            _assetManager->DownloadBundles(BY_BATTLE[i], [](bool) {}, true);
}

void HomeState::LeaveYard() {
    _uiManager->Close<HomePanel>(true);
    _uiManager->Close<HomePanel_MQBubble>(true);
    Screens::MainQuest.Close(true);  // the quests' windows would stand between the player and his hero
    Screens::Achievements.Close(true);
    HomeStateSceneScript->DisableScript();
}

/// A new view adds how it is switched off here, and a ChangeTo... that switches it on. One that fails keeps no other from either,
/// and nobody before an empty screen.
void HomeState::ShowOnly(SubState view, float shadowDistance, const Action& switchOn) {
    World::SetShadowDistance(shadowDistance);
    _subState = view;
    const std::pair<SubState, Action> ways[] = {
        {SubState::GuildHall, [this] { LeaveYard(); }},
        {SubState::ManageCharacters, [this] { ManageCharacterRenderer->TurnOff(); }},
        {SubState::RecruitHall, [this] { GachaShopSceneScript->DisableGachaShop(); }},
        {SubState::CloneTower, [&] { CloneTowerSceneScript->TurnOff(view != SubState::GuildHall); }},
        {SubState::AllianceRaidMap, [this] { AllianceRaidSceneScript->DisableAllianceRaidMap(); }},
        {SubState::AllianceHall, [this] { AllianceHallSceneScript->DisableScript(); }},
    };
    for (const auto& [other, switchOff] : ways)
        if (other != view)
            Attempt(switchOff);
    if (!Attempt(switchOn) && view != SubState::GuildHall)
        LeaveView(view);
}

void HomeState::ChangeToGuildHallState() {
    if (!HomeStateSceneScript)
        return;
    ShowOnly(SubState::GuildHall, GUILD_HALL_SHADOW_DISTANCE, [this] { HomeStateSceneScript->EnableScript(); });
    Reopen<ToastPanel>();
    Reopen<HomePanel>();
    if (_accountManager->IsFeatureUnlocked(_staticDataManager->Get<FeatureUnlockGlobalsData>()->_achievements))
        Reopen<HomePanel_MQBubble>();
    _analyticsManager->TrackEvent("LoadGuildHall");
}

void HomeState::ChangeToManageState() {
    if (!HomeStateSceneScript || _subState == SubState::ManageCharacters)
        return;
    ShowOnly(SubState::ManageCharacters, INDOORS_SHADOW_DISTANCE, [this] { ManageCharacterRenderer->TurnOn(); });
}

HomeStateUICharacterRenderer* HomeState::TakeHall(const Panel* screen) {
    _hallsScreen = screen;
    ChangeToManageState();
    if (ManageCharacterRenderer) {
        ManageCharacterRenderer->ClearCharacter();
        ManageCharacterRenderer->ResetCameraToBasic();
    }
    return ManageCharacterRenderer.Get();
}

void HomeState::LeaveHall(const Panel* screen) {
    if (_hallsScreen != screen)
        return;
    _hallsScreen = nullptr;
    if (ManageCharacterRenderer)
        ManageCharacterRenderer->ClearCharacter();
    LeaveView(SubState::ManageCharacters);
}

void HomeState::ChangeToRecruitState(const StoreEntryData* selectCard) {
    if (!HomeStateSceneScript)
        return;
    ShowOnly(SubState::RecruitHall, INDOORS_SHADOW_DISTANCE, [&] { GachaShopSceneScript->EnableGachaShop(selectCard); });
}

void HomeState::ChangeToCloneTowerState() {
    if (!HomeStateSceneScript || _subState == SubState::CloneTower)
        return;
    ShowOnly(SubState::CloneTower, INDOORS_SHADOW_DISTANCE, [this] { CloneTowerSceneScript->TurnOn(); });
}

void HomeState::ChangeToAllianceRaidState() {
    if (!HomeStateSceneScript || _subState == SubState::AllianceRaidMap)
        return;
    for (Panel* screen : _uiManager->FullScreens())  // a box may still have to say why he is here again
        screen->Close(false);
    ShowOnly(SubState::AllianceRaidMap, RAID_MAP_SHADOW_DISTANCE,
             [this] { Start(AllianceRaidSceneScript->EnableAllianceRaidMap()); });
}

void HomeState::ChangeToAllainceHallState() {
    if (!HomeStateSceneScript || _subState == SubState::AllianceHall)
        return;
    if (!_accountManager->IsInAlliance())
        return ChangeToGuildHallState();
    ShowOnly(SubState::AllianceHall, INDOORS_SHADOW_DISTANCE, [this] { AllianceHallSceneScript->EnableScript(); });
}

void HomeState::LeaveView(SubState view) {
    if (_subState == view)
        ChangeToGuildHallState();
}

void HomeState::RespawnCharacter(Shared<Character> character) {
    if (HomeStateSceneScript)
        Start(HomeStateSceneScript->RespawnCharacter(std::move(character)));
}

void HomeState::OnWorldTap(Vec2 position) {
    Unit* unit = nullptr;
    if (_subState == SubState::GuildHall && _inputManager->TryGetUnit(position, unit))
        if (auto* character = unit->Owner().Get<MacroUnitAI>())
            character->OnTap();
}

/// At midnight, or once he is back from the battle in which it passed. Also while an answer is missing.
void HomeState::Update() {
    const bool needsRefresh = _accountManager->NeedsRefresh();
    if ((!needsRefresh && _isFightCounted) || Time::Unscaled() < _nextRefresh || DebugUtility::ClientOnly)
        return;
    _nextRefresh = Time::Unscaled() + SECONDS_BETWEEN_REFRESHES;
    if (!_isFightCounted)
        Start(ClaimLastFight());
    if (needsRefresh)
        Start(_accountManager->RefreshAccount());
}

void HomeState::Exit() {
    _exits++;
    _loading = false;
    if (Ref<::HomeStateSceneScript> yard = std::exchange(HomeStateSceneScript, {}))
        yard->OnExit();
    if (Ref<::GachaShopSceneScript> tavern = std::exchange(GachaShopSceneScript, {}))
        tavern->OnExit();
    if (Ref<::CloneTowerSceneScript> tower = std::exchange(CloneTowerSceneScript, {}))
        tower->TurnOff(true);
    if (Ref<::AllianceRaidSceneScript> map = std::exchange(AllianceRaidSceneScript, {}))
        map->DisableAllianceRaidMap();
    if (Ref<::AllianceHallSceneScript> hall = std::exchange(AllianceHallSceneScript, {}))
        hall->OnExit();
    ManageCharacterRenderer = nullptr;
    _inputManager->OnClick.RemoveListener(this, &HomeState::OnWorldTap);
    _inputManager->Unitialize();

    _uiManager->Get<NametagPanel>()->ClearAll();
    _uiManager->Close<HomePanel>(true);
    _uiManager->Close<HomePanel_MQBubble>(true);
    _uiManager->Close<NametagPanel>(true);
    _uiManager->Close<GameStateLoadingPanel>(true);
    _assetManager->ReleaseTag(AssetManager::TAG_HOME);
    _assetManager->ReleaseTag(AssetManager::TAG_REWARDS);
    for (SpritePreloadTag tag : std::exchange(_preloadedSprites, {}))
        _assetManager->UnloadSpriteSheets(tag);
}
