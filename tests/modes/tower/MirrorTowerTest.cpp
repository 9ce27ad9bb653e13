#include "account/AccountManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Json.h"
#include "meta/home/HomeState.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/data/Records.h"
#include "model/modes/CloneTowerUtility.h"
#include "model/units/UnitData.h"
#include "tests/start/ClientTest.h"
#include "ui/goals/ClientAchievementUtility.h"
#include "ui/Screens.h"

/// The way up the mirror tower by taps. Only one side falls by itself; the other one is left with half its health.
struct MirrorTowerTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-tower"] = true; });
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    void StartFight() {
        Tap("CloneTowerPanel/_goButton");
        Tap("RaidConfigPanel/_autoslotBtn");
        Tap("RaidConfigPanel/_goBtn");
        ASSERT_TRUE(PlayUntil(IsFighting)) << Player::Sees();
    }
    static auto Fighters(bool own) {
        std::vector<Unit*> fighters;
        for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
            if (unit->PlayerControlled == own && unit->Character)
                fighters.push_back(unit);
        return fighters;
    }
    void EndFight(bool wins) {
        for (Unit* unit : Fighters(wins))
            unit->HitPointsStat()->SetCurrent(unit->HitPointsStat()->Max() / 2);
        for (Unit* unit : Fighters(!wins))
            unit->Die();
        ASSERT_TRUE(WaitFor("WinLosePanel/_continueButton")) << Player::Sees();
    }
    void ReturnToTower() {
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("CloneTowerPanel/_goButton"); })) << Player::Sees();
    }
    /// As a player finds it when he comes from home.
    void OpenTower() {
        Tap("HomePanel/_cloneTower");
        ReturnToTower();
    }
    static std::string Floor() { return TextAt("CloneTowerPanel/_floorName"); }
    static const CloneTowerInfo& Tower() { return *Account().CloneTowerInfo; }
};

TEST_F(MirrorTowerTest, HeClimbsWithWhatIsLeftOfHisHeroesAndGoesOnAgainstTheWounded) {
    OpenTower();
    for (const char* next : {"FLOOR 2", "FLOOR 3", "FLOOR 4"}) {
        StartFight();
        EndFight(true);
        ReturnToTower();
        EXPECT_EQ(Floor(), next);
    }
    const std::string before = ToJson(Tower());
    StartFight();
    Launch();  // the fight is forgotten
    ASSERT_TRUE(PlayUntilHome());
    EXPECT_EQ(ToJson(Tower()), before);
    OpenTower();
    EXPECT_EQ(Floor(), "FLOOR 4");

    StartFight();
    EXPECT_TRUE(WaitFor("CloneTowerCombatPanel/_playerSquadElements/_button"));
    EXPECT_FALSE(Robot::CanTap("CloneTowerCombatPanel/_enemySquadsElements/_button")) << "nobody gives them orders";
    auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    battle->ShowUI(false);
    battle->ShowUI(true);
    Robot::Run(0.5f);
    EXPECT_TRUE(Robot::Find("CloneTowerCombatPanel")) << "it was still leaving when it was called back";
    std::vector<std::string> fallen;
    for (const Unit* hero : Fighters(true)) {
        fallen.push_back(hero->UnitData->_guid);
        EXPECT_LE(hero->HitPointsStat()->Percentage(), 0.51f) << fallen.back();
    }
    EndFight(false);
    ReturnToTower();
    EXPECT_EQ(Floor(), "FLOOR 4");
    StartFight();
    for (const Unit* hero : Fighters(true))
        EXPECT_FALSE(std::ranges::count(fallen, hero->UnitData->_guid)) << hero->UnitData->_guid;
    for (const Unit* enemy : Fighters(false))
        EXPECT_LE(enemy->HitPointsStat()->Percentage(), 0.51f) << enemy->UnitData->_guid;
    EndFight(true);
    ReturnToTower();
    EXPECT_EQ(Floor(), "FLOOR 5");
}

TEST_F(MirrorTowerTest, AFloorWhoseReportOrAnswerWasLostLeadsToTheNext) {
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        account.CloneTowerInfo.Edit().CheckpointLevel = 3;
        account.Currencies.Edit().Items["gems"] = 30;
    });
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    OpenTower();
    Tap("CloneTowerPanel/_blitzButton");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("CloneTowerPanel/_goButton") && Floor() == "FLOOR 4"; })) << Player::Sees();
    const auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
    const struct {
        Fault::Kind What;
        int Next;
        const char* Battle;
    } losses[] = {{Fault::CutLine, 5, "mirror-quadrille"}, {Fault::Refused, 6, "mirror-duel"}};
    StartFight();
    for (const auto& [kind, next, guid] : losses) {
        Servers.Set({.What = kind, .Path = "/api/", .Status = 503});
        for (Unit* enemy : Fighters(false))
            enemy->Die();
        Tap("NetworkRetryPanel/_closeButton");
        ReturnToTower();
        EXPECT_EQ(Floor(), Format("FLOOR {0}", next - 1));
        Tap("CloneTowerPanel/_goButton");
        EXPECT_EQ(WaitForBox(), "Clone Tower Error | The connection was lost.");

        Servers.Set({});
        ReturnToTower();
        StartFight();
        EXPECT_EQ(battle->BattleParameters->CloneTowerBattleInfo->FloorNumber, next);
        EXPECT_EQ(battle->BattleData()->_guid, guid);
    }
    EndFight(true);
    ReturnToTower();
    EXPECT_EQ(Floor(), "FLOOR 7");
    ForgetComplaints();
}

TEST_F(MirrorTowerTest, WhereverMidnightFindsHimHeHasAScreenAndTheDaysFloors) {
    struct {
        const char* Place;
        std::function<void()> Go;
        int FloorAfterwards = 1;
    } places[] = {{"the tower", [] {}},
                  {"the squads", [&] { Tap("CloneTowerPanel/_goButton"), WaitFor("RaidConfigPanel/_goBtn"); }},
                  {"a fight", [&] { StartFight(); }},
                  {"its end", [&] { StartFight(), EndFight(true); }},
                  {"the heroes", [] { Screens::ManageCharacters(); }},
                  {"the tavern", [] { Screens::Recruit(); }},
                  {"the way into a fight, which is the new day's first",
                   [&] {
                       Tap("CloneTowerPanel/_goButton");
                       Tap("RaidConfigPanel/_autoslotBtn");
                       Servers.Set({.What = Fault::Slow, .Path = "/api/battle/battlestart", .Seconds = 1, .Times = 1});
                       Tap("RaidConfigPanel/_goBtn");
                   },
                   2}};
    for (auto& [place, go, floor] : places) {
        SCOPED_TRACE(place);
        OpenTower();
        EXPECT_EQ(Floor(), "FLOOR 1");
        StartFight();
        EndFight(true);
        ReturnToTower();
        go();
        Clock::Set(Clock::Now() + 86'400);
        Robot::Run(0.5f);
        const std::string shown = Format("FLOOR {0}", floor);
        ASSERT_TRUE(PlayUntil([&] {
            if (IsFighting())
                EndFight(true);
            for (const char* back : {"ManageCharactersPanel/_backButton", "GachaShopPanel/_backButton"})
                if (Robot::CanTap(back))
                    Robot::Tap(back);
            return Player::IsAtHome() || (Robot::CanTap("CloneTowerPanel/_goButton") && Floor() == shown);
        })) << Player::Sees();
        if (!Player::IsAtHome())
            Tap("CloneTowerPanel/_backButton");
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        ASSERT_TRUE(PlayUntil([&] {
            return ServiceLocator::Get<AccountManager>()->IsOfToday() &&
                   CloneTowerUtility::GetCurrentFloorNumber(Tower()) == floor &&
                   Tower().TrackedCharacters.empty() == (floor == 1);
        }));
    }
}

TEST_F(MirrorTowerTest, EveryOtherViewTurnsItOffAndTheWayBackLeadsHere) {
    const std::pair<Screens::Way<>*, const char*> views[] = {{&Screens::ManageCharacters, "ManageCharactersPanel/_backButton"},
                                                             {&Screens::Recruit, "GachaShopPanel/_backButton"}};
    for (auto& [view, back] : views) {
        SCOPED_TRACE(back);
        OpenTower();
        (*view)();
        ASSERT_TRUE(WaitFor(back)) << Player::Sees();
        EXPECT_FALSE(Robot::Find("CloneTowerPanel"));
        Tap(back);
        if (view == &Screens::ManageCharacters) {
            ReturnToTower();
            Tap("CloneTowerPanel/_backButton");
        }
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        EXPECT_EQ(HomeState::Current()->CurrentState(), HomeSubState::GuildHall);
    }
    OpenTower();
    Tap("CloneTowerPanel/_goButton");
    Tap("RaidConfigPanel/_backBtn");
    ReturnToTower();
    Screens::CloneTower();
    ReturnToTower();
    Tap("CloneTowerPanel/_backButton");
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();

    Screens::Achievements(AchievementCategory::Daily);
    ASSERT_TRUE(WaitFor("AchievementPanel/_backButton"));
    ClientAchievementUtility::AchievementDeepLink(Records().Get<AchievementData>("second-look"));
    ReturnToTower();
    Tap("CloneTowerPanel/_backButton");
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
}

TEST_F(MirrorTowerTest, FarmingGivesAllOnceWhateverBecomesOfTheCall) {
    for (Fault::Kind kind : {Fault::Refused, Fault::CutLine, Fault::Slow}) {
        SCOPED_TRACE(kind);
        ChangeOnServer(Account().Id, [](UserAccount& account) {
            CloneTowerInfo& tower = account.CloneTowerInfo.Edit();
            tower.CheckpointLevel = 3;
            tower.LastCloneTowerRefresh = 0;
            account.Currencies.Edit().Items["gems"] = 30;
            account.Currencies.Edit().Items["gold"] = 0;
        });
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        OpenTower();
        Servers.Set({.What = kind, .Path = "/api/battle/blitzclonetower", .Seconds = 1, .Times = 1});
        Tap("CloneTowerPanel/_blitzButton");
        Robot::Run(0.5f);
        ReturnToTower();
        if (Robot::CanTap("CloneTowerPanel/_blitzButton"))
            Tap("CloneTowerPanel/_blitzButton");
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("CloneTowerPanel/_goButton") && Floor() == "FLOOR 4"; }))
            << Player::Sees();
        EXPECT_EQ(Account().Currencies->Items.Get("gems"), 0);
        EXPECT_EQ(Account().Currencies->Items.Get("gold"), 300 + 300 + 400);
    }
    ForgetComplaints();
}
