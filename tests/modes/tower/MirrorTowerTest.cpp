#include "account/AccountManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "meta/home/HomeState.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/modes/CloneTowerUtility.h"
#include "modes/tower/CloneTowerPanel.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

/// The way up the mirror tower by taps. Only one side falls by itself; the other one is left with half its health.
struct MirrorTowerTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-tower"] = true; });
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    /// What has just appeared takes no tap, and a box may come over it meanwhile.
    void Tap(std::string_view place) {
        do {
            if (!PlayUntil([&] { return Robot::CanTap(place); }))
                throw std::runtime_error("no way to " + std::string(place) + "; " + Player::Sees());
            Robot::Run(0.5f);
        } while (!Robot::CanTap(place));
        Robot::Tap(place);
    }
    static void Keep(const char* name) {
        if (const char* folder = std::getenv("TOWER_PICTURES")) {
            Robot::Run(1.5f);
            Robot::Look(1600, 720).Save(Format("{0}/{1}.png", folder, name));
        }
    }
    void Fight(bool wins, const char* name = "fight") {
        Tap("CloneTowerPanel/_goButton");
        Tap("RaidConfigPanel/_autoslotBtn");
        Keep("squads");
        Tap("RaidConfigPanel/_goBtn");
        auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
        auto isFighting = [&] { return battle->Active() && battle->CurrentStateName() == "BattleInProgressState"; };
        ASSERT_TRUE(PlayUntil(isFighting)) << Player::Sees();
        Keep(name);
        for (Unit* unit : ServiceLocator::Get<UnitManager>()->Units())
            unit->PlayerControlled == wins ? unit->HitPointsStat()->SetCurrent(unit->HitPointsStat()->Current() / 2) : unit->Die();
        ASSERT_TRUE(WaitFor("WinLosePanel/_continueButton")) << Player::Sees();
        Keep("end");
    }
    static const CloneTowerInfo& Tower() { return *Account().CloneTowerInfo; }
};

TEST_F(MirrorTowerTest, ThreeFloorsAndAFourth) {
    Tap("HomePanel/_cloneTower");
    ASSERT_TRUE(WaitFor("CloneTowerPanel/_goButton")) << Player::Sees();
    Keep("floor-1");
    Fight(true, "fight-1");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("CloneTowerPanel/_goButton"); })) << Player::Sees();
    Keep("floor-2");
    Fight(true, "fight-2");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("CloneTowerPanel/_goButton"); })) << Player::Sees();
    Keep("floor-3");
    Fight(false, "fight-3");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("CloneTowerPanel/_goButton"); })) << Player::Sees();
    Keep("floor-3-again");
}
