/*
 * Builds the game's services and takes them down again. Start sets up the device, then a task
 * loads the first scene and runs Init, which binds the providers, picks the network environment
 * and enters the initial loading state. SoftReset takes the same path without the device setup:
 * between frames it ends the services and loads the first scene again. Error reports get their
 * text about account, game state and battle from here as well.
 */
#include "services/ClientBootstrap.h"
#include "account/AccountManager.h"
#include "account/AppleSignInManager.h"
#include "account/LPSKManager.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "assets/AssetManager.h"
#include "assets/AudioManager.h"
#include "assets/ClientStaticDataManager.h"
#include "assets/TemplatePoolManager.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleClock.h"
#include "battle/session/BattleState.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "combat/abilities/HazardManager.h"
#include "combat/abilities/ProjectileManager.h"
#include "combat/movement/BattleRedZoneManager.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/CombatFeedback.h"
#include "combat/visuals/UnitPostRender.h"
#include "debug/DebugInit.h"
#include "debug/ScopeDebugger.h"
#include "engine/base/MemberName.h"
#include "engine/device/CrashService.h"
#include "engine/device/Device.h"
#include "meta/home/GravemoorNotificationManager.h"
#include "meta/home/HomeState.h"
#include "meta/home/PopupManager.h"
#include "meta/yard/MacroInputManager.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/battle/BattleData.h"
#include "model/battle/RandomManager.h"
#include "net/HttpManager.h"
#include "net/NetworkSettings.h"
#include "realtime/SessionManager.h"
#include "services/AnalyticsManager.h"
#include "services/DebugMember.h"
#include "services/DynamicResolutionManager.h"
#include "services/GameStateManager.h"
#include "services/SceneLoadingManager.h"
#include "start/InitialLoadingState.h"
#include "store/IAPPurchasingManager.h"
#include "tutorials/TutorialManager.h"
#include "ui/boxes/GameStateLoadingPanel.h"
#include "ui/BreadcrumbManager.h"
#include "ui/UIManager.h"

DEBUG_MEMBER(ClientBootstrap::SoftReset, DebugButtonAttribute("Debug/Soft Reset"))

static constexpr const char* FIRST_SCENE = "StartScene";

void ClientBootstrap::Start() {
    FirstTimeInit();
    LoadFirstScene();
}

// Units go by their owner's name and destroyed ones are left out. With owners Ann and Bob, and
// Bob's unit dead, the last line reads "Ann, Bob (dead), ".
static std::string DescribeBattle(const BattleState& battle) {
    std::string text = Format("sub state: {0}\ninitializing: {1}\nunits: ", battle.CurrentStateName(), battle.Initializing());
    for (const Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
        if (!unit->IsDestroyed())
            text += unit->Owner().Name() + (unit->IsAlive() ? ", " : " (dead), ");
    return text + "\n";
}

/// What the client was doing, for the report of an error.
static std::vector<ErrorAttachment> DescribeGameState(const ErrorReport& report) {
    // Leaves before any service is looked up: these reports get no attachment.
    if (report.IsCrash || report.IsAppKill)
        return {};
    std::string text;
    // Without an account the ID and name are left out, and the report still tells the game state.
    if (const UserAccount* account = ServiceLocator::Get<AccountManager>()->UserAccount())
        text += "ID: " + account->Id + "\nName: " + account->UserInfo->GuildName + "\n";
    if (auto* manager = ServiceLocator::Get<GameStateManager>()) {
        text += "game state: " + std::string(manager->CurrentStateName()) + "\n";
        // Fetched even while another state is current, because the guid of the last battle is
        // wanted after that battle is over.
        const auto* battle = manager->GetState<BattleState>();
        if (battle->Active())
            text += DescribeBattle(*battle);
        else if (auto* home = dynamic_cast<HomeState*>(manager->CurrentState()))
            text += "sub state: " + MemberName(home->CurrentState()) + "\n";
        text += "last battle: " + (battle->BattleData() ? battle->BattleData()->_guid : "") + "\n";
    }
    return {{text, "GameState"}};
}

// Reached from Start but not from SoftReset, so these settings are made once per start and outlast
// a soft reset.
void ClientBootstrap::FirstTimeInit() {
    // The settings wait in a callback until the crash service has started.
    CrashService::WhenStarted([] {
        CrashService::ReportUnhandledExceptions(true);
        CrashService::SetAttachments(DescribeGameState);
    });
    Device::SetVSync(false);
    // Client::RunFrame derives its loading time from this rate: 1,000,000 / 30 gives 33,333
    // microseconds from one frame's beginning to the next.
    Device::SetFrameRate(30);
    // RunFrame drops a paused frame unless the device runs in the background, so the editor goes
    // on when it loses the focus.
    if (Device::Platform() == Device::PlatformKind::Editor)
        Device::SetRunInBackground(true);
}

// The scene has to be loaded before init runs, because many services are bound through
// HierarchyProvider and looked up by Init straight away.
static Task<> LoadAndThen(void (*init)()) {
    co_await Scenes::Load(FIRST_SCENE);
    init();
}

void ClientBootstrap::LoadFirstScene() { ::Start(LoadAndThen(Init)); }

// The fold makes one Bind call per type, in the order written. A new service has to be added to
// one of the lists below before ServiceLocator can find it.
template <class... T> static void BindSingletons() { (ServiceLocator::Bind<T>(std::make_shared<SingletonProvider<T>>()), ...); }
template <class... T> static void BindSceneServices() {
    (ServiceLocator::Bind<T>(std::make_shared<HierarchyProvider<T>>()), ...);
}

void ClientBootstrap::BindServiceProviders() {
    // Hands on the address of the locator's own provider, so both ways of asking lead to the same
    // one.
    CommonServiceProvider::Provider = &ServiceLocator::Provider();
    BindSingletons<AssetManager, SceneLoadingManager>();
    // Bound under two types with a single provider, so code that knows only StaticDataManager gets
    // the client's manager too.
    ServiceLocator::Bind<ClientStaticDataManager, StaticDataManager>(
        std::make_shared<SingletonProvider<ClientStaticDataManager>>());
    BindSingletons<AccountManager, EncounterManager, RandomManager, ScopeDebugger>();
    BindSingletons<BreadcrumbManager, SessionManager>();
    BindSingletons<IAPPurchasingManager>();
    BindSingletons<BattleRedZoneManager, CombatFeedback>();

    BindSceneServices<GameStateManager, UIManager, TemplatePoolManager, UnitManager>();
    BindSceneServices<HazardManager, ProjectileManager, UnitPostRender, BattleInputManager, BattleClock>();
    BindSceneServices<MacroInputManager, HttpManager, SpeechBubbleManager, TutorialManager, PopupManager>();
    BindSceneServices<GravemoorNotificationManager, AudioManager, DynamicResolutionManager, GravemoorEmblemManager>();
    BindSceneServices<AnalyticsManager, LPSKManager, AppleSignInManager>();
}

// Binding comes first because every later step may ask the ServiceLocator. It runs again after
// each soft reset.
void ClientBootstrap::Init() {
    BindServiceProviders();
    DebugMenuInit::InitDebugMenu();
    DebugKeyPressManagerInit::InitDebugKeyPresses();
    // Must precede the loading state, whose version check and content address depend on the
    // environment. That check may still switch to staging later.
    NetworkSettings::SetDefaultEnvironment();
    if (auto* manager = ServiceLocator::Get<GameStateManager>())
        manager->ChangeState<InitialLoadingState>();
    else
        Log::Error("Failed to find Game State Manager");
    ServiceLocator::Get<AnalyticsManager>()->Setup();
    ServiceLocator::Get<AppleSignInManager>()->Initialize();
}

// Serves both Client::Stop and SoftReset. Either may come while the first scene is still loading
// and nothing is bound, hence the tests before each lookup.
void ClientBootstrap::EndServices() {
    if (ServiceLocator::IsBound<SessionManager>())
        ServiceLocator::Get<SessionManager>()->Disconnect();
    if (ServiceLocator::IsBound<AssetManager>())
        ServiceLocator::Get<AssetManager>()->ReleaseAll();
    // Comes last, since the lookups above still need the bindings.
    ServiceLocator::SoftReset();
}

void ClientBootstrap::SoftReset() {
    // Services may be in use until the frame is over and all tasks have ended.
    Frame::RequestReset([] {
        // The old services must be gone before the scene is loaded again, because Init then binds
        // new providers for the same types.
        EndServices();
        LoadFirstScene();
    });
    // Runs at once, ahead of the reset requested above, so the loading panel is opened before the
    // services end.
    if (ServiceLocator::IsBound<UIManager>())  // or it is starting already
        if (auto* uiManager = ServiceLocator::Get<UIManager>())
            uiManager->Open<GameStateLoadingPanel>();
}
