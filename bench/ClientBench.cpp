#include "account/AccountManager.h"
#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "alliance/emblems/EmblemEditorPanel.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "battle/session/BattleState.h"
#include "bench/realtime/HeardMessages.h"
#include "bench/Screen.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Controls.h"
#include "engine/canvas/Robot.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "meta/home/HomeState.h"
#include "model/abilities/BuffUtility.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/battle/BattleBuffRandomizerData.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/Character.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/net/BattleResult.h"
#include "model/store/StoreGlobalsData.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "modes/tower/CloneTowerSceneScript.h"
#include "realtime/ChatHUD.h"
#include "rewards/RewardState.h"
#include "server/GameServer.h"
#include "services/DynamicResolutionManager.h"
#include "services/GameStateManager.h"
#include "start/Client.h"
#include "store/recruiting/GachaShopPanel.h"
#include "store/recruiting/GachaShopSceneScript.h"
#include "tests/content/ScratchDataFolder.h"
#include "tools/autoplay/AdvancedGame.h"
#include "tools/autoplay/Player.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"
#include <benchmark/benchmark.h>
#include <ctime>
#include <epoxy/gl.h>

// What a player gets: the whole client in a window, in real time, with the driver's work and without a limit to its
// rate. "all" is milliseconds of all threads a frame and "fps" frames a second, both in the busiest second; "longest" is the
// longest frame by the clock. With DRAWING_PICTURES=FOLDER the last frame of each is kept there, and LOWEST_QUALITY=yes
// measures what a player of a slow machine chooses.

using Watch = std::chrono::steady_clock;

static double MillisecondsSince(Watch::time_point start) {
    return std::chrono::duration<double, std::milli>(Watch::now() - start).count();
}

/// Showing a frame waits for its pixels. Without a display nothing does: the driver queues dozens of frames, and then stalls.
static void ShowFrame() {
    Client::RunFrame();
    glFinish();
}

static void PlayUntil(const std::function<bool()>& isThere) {
    Player player;
    for (const auto start = Watch::now(); !isThere(); Client::RunFrame()) {
        if (MillisecondsSince(start) > 60'000)
            throw std::runtime_error("The game doesn't get there; " + Player::Sees());
        player.Act();
    }
}

static void Tap(std::string_view place) {
    PlayUntil([&] { return Robot::CanTap(place); });
    Robot::Tap(place);
}

static BattleState& Battle() { return *ServiceLocator::Get<GameStateManager>()->GetState<BattleState>(); }
static bool IsFighting() { return Battle().Active() && Battle().CurrentStateName() == "BattleInProgressState"; }

static void Measure(benchmark::State& state, double seconds, const std::function<bool()>& goesOn, const Action& eachSecond) {
    Device::SetFrameRate(0);
    double all = 0, fps = 1e9, longest = 0;
    for (auto _ : state)
        for (const auto start = Watch::now(); MillisecondsSince(start) < seconds * 1000 && goesOn(); eachSecond()) {
            const auto second = Watch::now();
            const std::clock_t processor = std::clock();
            int frames = 0;
            for (; MillisecondsSince(second) < 1000 && goesOn(); frames++) {
                const auto frame = Watch::now();
                ShowFrame();
                longest = std::max(longest, MillisecondsSince(frame));
            }
            if (MillisecondsSince(second) < 1000)
                break;
            all = std::max(all, 1e3 * double(std::clock() - processor) / CLOCKS_PER_SEC / frames);
            fps = std::min(fps, 1e3 * frames / MillisecondsSince(second));
        }
    state.counters = {{"all", all}, {"fps", fps}, {"longest", longest}};
}

static void InAWindow(benchmark::State& state, const std::string& name, const std::function<void(AdvancedGame&)>& play) {
    if (!Window::IsOpen())
        return state.SkipWithError("no graphics");
    {
        const ScratchDataFolder device;  // each begins as a new player
        AdvancedGame game(1);
        Device::SetScreen({.Width = WIDTH, .Height = HEIGHT});
        if (std::getenv("LOWEST_QUALITY")) {
            auto* account = ServiceLocator::Get<AccountManager>();
            account->UserPrefs()->GraphicsQuality = PlayerPrefsGraphicsQuality::Low;  // which the next login applies too
            account->SaveUserPrefs();
            ServiceLocator::Get<DynamicResolutionManager>()->SetScreenRes(PlayerPrefsGraphicsQuality::Low);
        }
        Client::RunFrame();
        try {
            play(game);
            if (const char* folder = std::getenv("DRAWING_PICTURES"))
                Robot::Look(WIDTH, HEIGHT).Save(Format("{0}/{1}.png", folder, name));
        } catch (const std::exception& error) {  // the others are still to be measured
            state.SkipWithError(error.what());
        }
    }
    Device::Reset();
}

static void OnScreen(benchmark::State& state, const std::string& name, const Action& open) {
    InAWindow(state, name, [&](AdvancedGame&) {
        open();
        for (const auto start = Watch::now(); MillisecondsSince(start) < 2000;)  // it opens
            ShowFrame();
        Measure(state, 4, [] { return true; }, [] {});
    });
}

/// All his heroes are at hand and fit for the battle. What comes before it is won already.
static void Prepare(UserAccount& account, const BattleData& battle) {
    for (Shared<Character>& hero : account.Characters.Edit()) {
        auto fit = std::make_shared<Character>(Cloned(*hero));
        fit->ExpeditionId.clear();
        fit->CurrentLevel = std::max(hero->CurrentLevel, battle._recommendedCharacterLevel + 2);
        hero = std::move(fit);
    }
}

/// As a player fights it, from the map until he leaves for home: with the victory, and with what it brought.
static void InBattle(benchmark::State& state, const std::string& name, const std::function<const BattleData*()>& find) {
    InAWindow(state, name, [&](AdvancedGame& game) {
        if (!find())
            return state.SkipWithError("there is no such battle yet");
        game.Change([&](UserAccount& account) { Prepare(account, *find()); });
        Device::SetScreen({.Width = WIDTH, .Height = HEIGHT});
        Screens::CampaignBattle(find());
        Tap("CampaignPanelCombo/_fightButton");
        Tap("RaidConfigPanel/_autoslotBtn");
        Tap("RaidConfigPanel/_goBtn");
        PlayUntil(IsFighting);
        Robot::At<Toggle>("CombatHudPanel/_autoButton").SetIsOn(true);
        Player player;
        Measure(
            state, 600, [] { return !HomeState::Current(); },
            [&] {
                if (!IsFighting())
                    player.Act();
            });
    });
}

/// Eight heroes with all their bars, on auto-play.
static void InArena(benchmark::State& state) {
    InAWindow(state, "Arena", [&](AdvancedGame&) {
        Screens::PvP();
        Tap("PVPPanel/_fightButton");
        Tap("PvpSetupPanel/_autoSlotButton");
        Tap("PvpSetupPanel/_goButton");
        PlayUntil(IsFighting);
        Robot::At<Toggle>("CombatHudPanel/_autoButton").SetIsOn(true);
        Measure(state, 600, IsFighting, [] {});
    });
}

static const BattleData* FindRaid() {
    for (const BattleData* battle : AllRecords<BattleData>())
        if (battle->_squadSizes.size() == 2 && CampaignUtility::GetWorldForBattle(battle))
            return battle;
    return nullptr;
}

static void ToMap() { Screens::CampaignBattle(Records().Get<BattleData>("toll-bridge")); }

static void ToSquads() {
    ToMap();
    Tap("CampaignPanelCombo/_fightButton");
    Tap("RaidConfigPanel/_autoslotBtn");
}

static void ToRewards() {
    const auto loot = LootUtility::OpenLootBox(Records().Get<LootBoxData>("days-wage"), PlayerAccount());
    ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(loot, {}, nullptr, false);
}

static void ToLadder() {
    Screens::PvP();
    Tap("PVPPanel/_leaderBoardButton");
}

static void ToWares() { Screens::StoreTab(&Records().Get<StoreGlobalsData>()->_rotatingItemShop); }

/// Home with the large chat open, while others write ten messages a second.
static void InChat(benchmark::State& state) {
    InAWindow(state, "Chat", [&](AdvancedGame&) {
        Tap("_maximizeChatButton");
        const auto start = Watch::now();
        int heard = 0;
        auto hear = [&] {
            const int due = int(MillisecondsSince(start) / 100);
            HearMessages(due - std::exchange(heard, due));
            return true;
        };
        while (MillisecondsSince(start) < 2000 && hear())
            ShowFrame();
        Measure(state, 4, hear, [] {});
    });
}

/// A chat that keeps 2,000 lines is scrolled up and down.
static void InLongChat(benchmark::State& state) {
    InAWindow(state, "LongChat", [&](AdvancedGame&) {
        Templates::Add("LongChat.xml", R"(<Box size="fill"><ChatHUD _maximizedListCount="2000"/></Box>)");
        Object* chat = Templates::Instantiate("LongChat", &ServiceLocator::Get<UIManager>()->RootCanvas().Owner());
        chat->GetInChildren<ChatHUD>()->Init();
        Tap("LongChat/_maximizeChatButton");
        HearMessages(2000);
        for (const auto start = Watch::now(); MillisecondsSince(start) < 2000;)
            ShowFrame();
        int frame = 0;
        auto scroll = [&] {
            Robot::At<Scroll>("LongChat/_maximizeScrollRect").OnWheel(frame++ % 200 < 100 ? 1 : -1);
            return true;
        };
        Measure(state, 4, scroll, [] {});
    });
}

/// The dearest one that there is: somebody epic joins, with more shards than usual.
static void OfReveal(benchmark::State& state) {
    InAWindow(state, "Reveal", [&](AdvancedGame&) {
        using Hall = GachaShopSceneScript;
        Hall::Debug_ForceNomalPull4 = Hall::Debug_ForceNewChara = Hall::Debug_ForceBonusShards = true;
        Screens::Recruit();
        ServiceLocator::Get<UIManager>()->Get<GachaShopPanel>()->ShowGachaMoment(
            {LootData(LootType::Character, 30, Records().Get<StaticData>("aurelia"))});
        while (!Robot::CanTap("GachaShopPanel/_tapToSkipGroup"))
            ShowFrame();
        Measure(state, 15, [] { return true; }, [] {});
    });
}

/// With as many members as there may be.
static void ToAlliance() {
    GameServer server(Device::DataFolder() + "/advanced.db");
    Alliances::Member member;
    member.AllianceId = server.Groups.Create("Night Watch", PlayerAccount().Id, true);
    for (int i = 0; i < AllianceUtility::MOST_MEMBERS; i++) {
        auto account = Cloned(PlayerAccount());
        if (i > 0) {
            account.Id = std::to_string(i);
            account.UserInfo.Edit().GuildName = Format("Night_Watch_{0}", i);
            server.Store(account);
        }
        member.Account = account.Id;
        member.Role = i > 0 ? AllianceRole::Member : AllianceRole::Leader;
        server.Groups.Put(member);
    }
    auto* accounts = ServiceLocator::Get<AccountManager>();
    Start(accounts->RefreshAccount());
    PlayUntil([&] { return accounts->IsInAlliance(); });
    Screens::Alliance();
}

/// Of a raid that has just begun: somebody waits on each node.
static void ToRaidMap() {
    auto* accounts = ServiceLocator::Get<AccountManager>();
    Start(accounts->CreateNewAlliance("Night Watch"));
    PlayUntil([&] { return accounts->IsInAlliance(); });
    Start(accounts->ChangeAllianceSettings({}, nullptr, false));
    PlayUntil([&] { return !accounts->AllianceInfo()->Alliance->Settings.ScheduleRaidWithWaitTime; });
    Start(accounts->StartAllianceRaid("kings-return-muster", false));
    PlayUntil([&] { return accounts->AllianceRaid(); });
    Screens::AllianceRaidMap();
    PlayUntil([] { return Robot::CanTap("AllianceRaidMapPanel/_backButton"); });
}

/// With four great altars, once the members' heroes have come.
static void ToHall() {
    auto* accountManager = ServiceLocator::Get<AccountManager>();
    Start(accountManager->CreateNewAlliance("Night Watch"));
    PlayUntil([&] { return accountManager->IsInAlliance(); });
    const std::string id = accountManager->AllianceInfo()->Alliance->Id;
    GameServer server(Device::DataFolder() + "/advanced.db");
    for (int i = 0; i < 7; i++)
        server.Groups.Put({Neighbours::MadeUpId(id, i), id, AllianceRole::Member, 1, 0, false});
    const auto watch = server.Groups.Read(id);
    watch->AllianceProgression.CurrentLevel = 9;
    for (const AllianceStatueData* function : Records().Get<AllianceStatueGlobalsData>()->_altarFunctionDataList) {
        AllianceStatue& altar = watch->AllianceStatueInfo.Statues.emplace_back();
        altar.StatueId = function->_guid;
        altar.Level = 10;
    }
    watch->AllianceStatueInfo.Statues.erase(watch->AllianceStatueInfo.Statues.begin());  // the one that it had
    server.Groups.Store(*watch);
    Screens::AllianceHall();
    PlayUntil([&] {  // past what its altars and then its level bring
        return accountManager->UserPrefs()->LastViewedAllianceLevel > 1 && Robot::CanTap("AllianceHallHudPanel/_backButton");
    });
    Robot::Run(90);
}

/// Up to the highest floor and down again.
static void OnTheWayUp(benchmark::State& state) {
    InAWindow(state, "TowerClimb", [&](AdvancedGame&) {
        Screens::CloneTower();
        for (const auto start = Watch::now(); MillisecondsSince(start) < 2000;)
            ShowFrame();
        int floor = 0;
        auto climb = [&] { HomeState::Current()->CloneTowerSceneScript->FoucsFloor(floor = 7 - floor); };
        Measure(
            state, 8, [] { return true; },
            [&, second = 0]() mutable {
                if (second++ % 3 == 0)
                    climb();
            });
    });
}

/// A large figure beside its page.
static void ToBook() { Screens::TavernBookPage(Records().Get<UnitData>("kestra")); }

static void ToCalendar() { Screens::OneEvent(Records().Get<ScheduledEventData>("almanac")); }

/// Between two phases, with three boons to choose from.
static void ToBoons() {
    Battle().BattleResult = std::make_shared<BattleResult>();
    Screens::DailyDungeonBuffs(true,
                               BuffUtility::GetRandomBuffsFromRandomizer(
                                   *Records().Globals()->_dailyDungeonMiniBossBuffRandomizer, 3, Random::Cosmetic()),
                               [](auto&&...) {});
}

/// On its second day.
static void ToBeacon() {
    const auto* beacon = Records().Get<ScheduledEventData>("great-beacon");
    Clock::Set(UnixTimeUtility::ToUnixTime(ScheduledEventUtility::GetNextStartTime(beacon, PlayerAccount())) + 86'400);
    PlayUntil([&] { return ScheduledEventUtility::GetActiveEvent(beacon, PlayerAccount()) && Player::IsAtHome(); });
    Screens::OneEvent(beacon);
}

/// Twenty battles, where an event has three.
static void ToEventBattles() {
    ClientScheduledEventUtility::UnlockAllEvents = true;
    auto* event = Records().Get<ScheduledEventData>("lantern-night");
    auto& battles = event->_eventBattles.list;
    for (size_t i = 0; battles.size() < 20; i++)
        battles.emplace_back(battles[i]);
    Screens::EventBattles(event);
}

/// A pass of 50 levels is scrolled to its end and back.
static void InPass(benchmark::State& state) {
    InAWindow(state, "Pass", [&](AdvancedGame&) {
        auto& levels = Records().Get<ScheduledEventData>("regulars-table")->_achievements.list;
        levels.insert(levels.end(), levels.begin(), levels.end());
        Screens::BattlePass();
        for (const auto start = Watch::now(); MillisecondsSince(start) < 2000;)
            ShowFrame();
        int frame = 0;
        auto scroll = [&] {
            Robot::At<Scroll>("BattlePassPanel/_battlePassScrollRect").OnWheel(frame++ % 200 < 100 ? -1 : 1);
            return true;
        };
        Measure(state, 4, scroll, [] {});
    });
}

/// A slider moves one of 64 layers, of as many shapes, each turned and stretched.
static void InEmblemEditor(benchmark::State& state) {
    InAWindow(state, "EmblemEditor", [&](AdvancedGame&) {
        auto* manager = ServiceLocator::Get<GravemoorEmblemManager>();
        ServiceLocator::Get<UIManager>()->Open<EmblemEditorPanel>();
        Client::RunFrame();
        auto& emblem = Robot::At<Emblem>("EmblemEditorPanel/Emblem");
        for (size_t i = 0; i < AllianceUtility::MOST_EMBLEM_LAYERS; i++) {
            Shape shape;
            shape.Name = manager->Palette().Names()[i];
            shape.Color = {float(i % 4) / 3, float(i % 5) / 4, float(i % 3) / 2};
            shape.Position = {float(i % 8) * 40 - 140, float(i / 8) * 40 - 140, 0};
            shape.Scale = {0.4f, 0.6f, 1};
            shape.RotationZ = float(i) * 11;
            manager->LoadShapeLayer(shape, emblem);
        }
        for (const auto start = Watch::now(); MillisecondsSince(start) < 2000;)
            ShowFrame();
        Robot::Tap("LayersContent/" + emblem.Layers().back()->Owner().Name() + "/ShapeDisplay");
        int frame = 0;
        auto slide = [&] {
            Robot::At<Slider>("editorSliderX").SetValue(float(frame++ % 400 - 200));
            return true;
        };
        Measure(state, 4, slide, [] {});
    });
}

static const bool Registered = [] {
    const std::pair<std::string, Action> SCREENS[] = {{"Home", [] { Robot::Run(90); }},  // until the visitors have come
                                                      {"Map", ToMap},
                                                      {"Squads", ToSquads},
                                                      {"Heroes", [] { Screens::ManageCharacters(); }},
                                                      {"Bag", [] { Screens::Inventory(); }},
                                                      {"Rewards", ToRewards},
                                                      {"Tavern", [] { Screens::Recruit(); }},
                                                      {"Tower", [] { Screens::CloneTower(); }},
                                                      {"Offers", [] { Screens::Store(); }},
                                                      {"Wares", ToWares},
                                                      {"Feasts", [] { Screens::Events(); }},
                                                      {"Almanac", ToCalendar},
                                                      {"Undercroft", [] { Screens::DailyDungeon(); }},
                                                      {"Boons", ToBoons},
                                                      {"Beacon", ToBeacon},
                                                      {"EventBattles", ToEventBattles},
                                                      {"Challenges", [] { Screens::Challenges(); }},
                                                      {"LostArms", [] { Screens::LostArms("brannoc"); }},
                                                      {"Book", ToBook},
                                                      {"ArenaGate", [] { Screens::PvP(); }},
                                                      {"Ladder", ToLadder},
                                                      {"Alliance", ToAlliance},
                                                      {"RaidMap", ToRaidMap},

                                                      {"Hall", ToHall}};
    std::vector<benchmark::internal::Benchmark*> all;
    for (auto& [name, open] : SCREENS)
        all.push_back(benchmark::RegisterBenchmark(("Client/" + name).c_str(), OnScreen, name, open));
    for (std::string battle : {"mother-mires-kitchen", "hollow-throne", "founders-armoury"})
        all.push_back(benchmark::RegisterBenchmark(("Client/" + battle).c_str(), InBattle, battle,
                                                   [battle] { return Records().Get<BattleData>(battle); }));
    all.push_back(benchmark::RegisterBenchmark("Client/Pass", InPass));
    all.push_back(benchmark::RegisterBenchmark("Client/EmblemEditor", InEmblemEditor));
    all.push_back(benchmark::RegisterBenchmark("Client/Chat", InChat));
    all.push_back(benchmark::RegisterBenchmark("Client/LongChat", InLongChat));
    all.push_back(benchmark::RegisterBenchmark("Client/Raid", InBattle, "Raid", FindRaid));
    all.push_back(benchmark::RegisterBenchmark("Client/Reveal", OfReveal));
    all.push_back(benchmark::RegisterBenchmark("Client/TowerClimb", OnTheWayUp));
    all.push_back(benchmark::RegisterBenchmark("Client/Arena", InArena));
    for (auto* one : all)
        one->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);
    return true;
}();
