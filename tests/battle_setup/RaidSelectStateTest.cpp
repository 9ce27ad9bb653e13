#include "battle_setup/RaidSelectState.h"
#include "account/AccountManager.h"
#include "account/PrefsWrapper.h"
#include "battle/session/BattleBridgeState.h"
#include "battle/session/BattleState.h"
#include "battle/session/KeptFight.h"
#include "battle_setup/squads/RaidConfigPanel.h"
#include "engine/device/Preferences.h"
#include "meta/home/HomeState.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/costs/EnergyData.h"
#include "model/data/Records.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/squads/SquadLoadout.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/start/ClientTest.h"
#include "ui/UIManager.h"

/// From home to a battle, with the whole client against the local servers.
struct RaidSelectStateTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    static GameStateManager& States() { return *ServiceLocator::Get<GameStateManager>(); }
    static AccountManager& Accounts() { return *ServiceLocator::Get<AccountManager>(); }
    static BattleData* Bridge() { return Records().Get<BattleData>("toll-bridge"); }
    static BattleState& Battle() { return *States().GetState<BattleState>(); }
    static void Enter() { States().GetState<RaidSelectState>()->EnterStateRaidConfig({.BattleData = Bridge()}); }
    static void Tap(std::string_view place) {
        ASSERT_TRUE(WaitFor(place)) << place << ": " << Player::Sees();
        Robot::Tap(place);
    }
    /// No vigour, and so many gems.
    void Exhaust(int gems) {
        ChangeOnServer(Account().Id, [gems](UserAccount& account) {
            account.Energies.Edit().UserEnergies["vigour"].EnergyAmount = 0;
            account.Energies.Edit().UserEnergies["vigour"].LastRefreshTime = UnixTimeUtility::Now();
            account.Currencies.Edit().Items["gems"] = gems;
        });
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    static bool BattleBegins() {
        return WaitUntil([] { return Battle().Active(); });
    }
    /// Of the Undercroft, which this device has kept; the server doesn't know its end.
    static void KeepRun() {
        BattleResult run;
        run.BattleId = "undercroft";
        run.Id = Await(Accounts().BattleStart(Records().Get<BattleData>("undercroft"), {}))->BattleGuid;
        KeptFight::Keep(run);
    }
};

TEST_F(RaidSelectStateTest, TheSquadIsRememberedAndMarchesAfterARefusal) {
    Enter();
    Tap("_autoslotBtn");
    Tap("RaidConfigPanel/_backBtn");
    ASSERT_TRUE(WaitUntil(Player::IsAtHome));
    Launch();
    ASSERT_TRUE(PlayUntilHome());

    Enter();
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlestart", .Status = 400});
    Tap("_goBtn");
    EXPECT_TRUE(WaitForBox().starts_with("Battle Start Error"));
    Tap("_okButton");
    ForgetComplaints();

    Servers.Set({});
    Tap("_goBtn");
    ASSERT_TRUE(BattleBegins()) << Player::Sees();
    const BattleStartParameters& params = *Battle().BattleParameters;
    EXPECT_EQ(std::ranges::count(params.PlayerComp.at(0), params.MainTank), 1);
    EXPECT_EQ(params.MainTank->UnitDataID, "brannoc");
    EXPECT_GT(params.RandomSeed, 0);
    EXPECT_FALSE(params.BattleStartGuid.empty());
    EXPECT_FALSE(Robot::Find("RaidConfigPanel"));
}

TEST_F(RaidSelectStateTest, WithoutAScreenTheBestGoAtOnce) {
    Bridge()->_skipPreCombatPanel = Bridge()->_forceAutoSlotCharacters = true;
    Enter();
    EXPECT_FALSE(Robot::Find("RaidConfigPanel"));
    ASSERT_TRUE(BattleBegins()) << Player::Sees();
    EXPECT_EQ(Battle().BattleParameters->PlayerComp.at(0).size(), 3u);
    EXPECT_FALSE(Accounts().LastUsedComp(Bridge()));
}

TEST_F(RaidSelectStateTest, ARefillIsOfferedAndLeadsOnToTheBattle) {
    Exhaust(40);
    Enter();
    Tap("_autoslotBtn");
    Tap("_goBtn");
    Tap("ConfirmGemSpendPanel/_confirmButton");
    ASSERT_TRUE(BattleBegins()) << Player::Sees();
    EXPECT_EQ(Account().Currencies->Items.Get("gems"), 0);
}

TEST_F(RaidSelectStateTest, WhoCannotPayIsTold) {
    Exhaust(39);
    Enter();
    Tap("_autoslotBtn");
    EnergyData& vigour = *Bridge()->_cost._energy;
    vigour._paidRefreshAllowed = false;
    Tap("_goBtn");
    EXPECT_EQ(WaitForBox(), "Not Enough | You can't afford to start this combat.");
    Tap("_okButton");
    vigour._paidRefreshAllowed = true;
    Tap("_goBtn");
    EXPECT_TRUE(Robot::Find("BuyCurrencyPanel") || Robot::Find("ItemDeepLinkPopUpPanel")) << Player::Sees();
}

TEST_F(RaidSelectStateTest, ARefusedRefillLeavesTheChosenSquad) {
    Exhaust(40);
    Enter();
    Tap("_autoslotBtn");
    Servers.Set({.What = Fault::Refused, .Path = "/api/store/addenergy", .Status = 400});
    Tap("_goBtn");
    Tap("ConfirmGemSpendPanel/_confirmButton");
    EXPECT_TRUE(WaitForBox().starts_with("Purchase Error"));
    ForgetComplaints();
    EXPECT_EQ(ServiceLocator::Get<UIManager>()->Get<RaidConfigPanel>()->GetCharacters().size(), 3u);
}

TEST_F(RaidSelectStateTest, ARefusedRefillIsNotRepeated) {
    Exhaust(40);
    Bridge()->_skipPreCombatPanel = true;
    Accounts().UserPrefs()->ConfirmOnGemSpend = false;
    Servers.Set({.What = Fault::Refused, .Path = "/api/store/addenergy", .Status = 400});
    Enter();
    EXPECT_TRUE(WaitForBox().starts_with("Purchase Error"));
    Tap("_okButton");
    EXPECT_TRUE(WaitUntil(Player::IsAtHome)) << Player::Sees();
    ForgetComplaints();
}

TEST_F(RaidSelectStateTest, TheNextBattleWaitsForTheRunThatItWouldEnd) {
    ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-dungeon"] = true; });
    auto isCounted = [] { return Account().AccountBattleProgress->Contains("undercroft"); };
    KeepRun();
    Enter();
    Tap("_autoslotBtn");
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlecomplete", .Status = 503});
    Tap("_goBtn");
    Tap("NetworkRetryPanel/_closeButton");
    Tap("ConfirmYesNoPanel/_noButton");
    ASSERT_TRUE(WaitFor("_goBtn")) << "he thinks better of it";
    Servers.Set({});
    Tap("_goBtn");
    ASSERT_TRUE(BattleBegins()) << Player::Sees();
    EXPECT_TRUE(isCounted());

    const std::shared_ptr<BattleStartParameters> last = Battle().BattleParameters;
    for (bool fights : {false, true}) {  // one that leads on to another
        KeepRun();
        Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlecomplete", .Status = 503});
        States().GetState<BattleBridgeState>()->LoadBattle(Bridge(), last->PlayerComp.at(0), *last);
        Tap("NetworkRetryPanel/_closeButton");
        Tap(fights ? "ConfirmYesNoPanel/_yesButton" : "ConfirmYesNoPanel/_noButton");
        Servers.Set({});
        ASSERT_TRUE(fights ? BattleBegins() : PlayUntilHome()) << Player::Sees();
    }
    ForgetComplaints();
}

TEST_F(RaidSelectStateTest, NobodyIsAskedAboutAFightThatHomeHasReportedMeanwhile) {
    ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-dungeon"] = true; });
    KeepRun();
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlecomplete", .Status = 503});
    States().ChangeState<HomeState>();
    ASSERT_TRUE(PlayUntilHome());
    Enter();
    Tap("_autoslotBtn");
    Tap("_goBtn");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
    Servers.Set({});
    ASSERT_TRUE(WaitUntil([] { return !Preferences::Has("KeptRun of " + Account().Id); }));
    Tap("NetworkRetryPanel/_closeButton");
    EXPECT_TRUE(WaitUntil([] { return Battle().Active() || Robot::Find("ConfirmYesNoPanel"); })) << Player::Sees();
    EXPECT_TRUE(Battle().Active());
    ForgetComplaints();
}

TEST_F(RaidSelectStateTest, WhoSignedInElsewhereIsNotAskedAboutHisLastFight) {
    ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-dungeon"] = true; });
    KeepRun();
    Enter();
    Tap("_autoslotBtn");
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlecomplete", .Status = 602});
    Tap("_goBtn");
    EXPECT_TRUE(WaitForBox().starts_with("Session Expired"));
    Robot::Run(1);
    EXPECT_FALSE(Robot::Find("ConfirmYesNoPanel"));
    EXPECT_TRUE(TookError("session has expired"));
    ForgetComplaints();
}
