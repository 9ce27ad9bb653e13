/*
 * Drives the raid set-up by taps, as a player would, and then reads the parameters that
 * BattleState received. One test goes through RaidConfigPanel, including a relaunch and a refused
 * start; the other uses a battle that skips the panel. Both begin at home, where SetUp leaves the
 * client.
 */
#include "core/states/RaidSelectState.h"
#include "account/AccountManager.h"
#include "core/states/BattleState.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/costs/EnergyData.h"
#include "model/data/Records.h"
#include "model/squads/SquadLoadout.h"
#include "tests/client/ClientTest.h"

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
    // ASSERT_TRUE needs a function that returns void, and a failure leaves just this function, not
    // the calling test.
    static void Tap(std::string_view place) {
        ASSERT_TRUE(WaitFor(place)) << place << ": " << Player::Sees();
        Robot::Tap(place);
    }
    static bool BattleBegins() {
        return WaitUntil([] { return Battle().Active(); });
    }
};

TEST_F(RaidSelectStateTest, TheSquadIsRememberedAndMarchesAfterARefusal) {
    Enter();
    Tap("_autoslotBtn");
    Tap("RaidConfigPanel/_backBtn");
    ASSERT_TRUE(WaitUntil(Player::IsAtHome));
    // The relaunch discards the open client, so the squad used below has to come from what was
    // remembered: _autoslotBtn isn't tapped again before _goBtn.
    Launch();
    ASSERT_TRUE(PlayUntilHome());

    Enter();
    // The fault is tied to one path, so other calls still get through. Setting an empty fault
    // later lets the same panel try again.
    Servers.Set({.What = Fault::Refused, .Path = "/api/battle/battlestart", .Status = 400});
    Tap("_goBtn");
    EXPECT_TRUE(WaitForBox().starts_with("Battle Start Error"));
    Tap("_okButton");
    LoggedErrors().clear();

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
    // Changes the loaded record itself, so it must come after the launch and before Enter reads
    // it.
    Bridge()->_skipPreCombatPanel = Bridge()->_forceAutoSlotCharacters = true;
    Enter();
    EXPECT_FALSE(Robot::Find("RaidConfigPanel"));
    ASSERT_TRUE(BattleBegins()) << Player::Sees();
    EXPECT_EQ(Battle().BattleParameters->PlayerComp.at(0).size(), 3u);
    // A squad picked automatically must not be stored as the player's own last choice.
    EXPECT_FALSE(Accounts().LastUsedComp(Bridge()));
}
