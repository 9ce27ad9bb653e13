#include "account/AccountManager.h"
#include "battle/session/BattleState.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "item_sources/DeepLinkItem.h"
#include "meta/campaign/CampaignPanelCombo.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootData.h"
#include "rewards/RewardCard.h"
#include "tests/start/ClientTest.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Screens.h"

/// Home, map, squad, battle, loot and the next battle, by taps. Only the enemies fall by themselves.
struct CircleTest : ClientTest {
    void SetUp() override {
        GetsTutorials = true;
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    /// The battle that the map offers, once the player has come to it.
    std::string OnTheMap() {
        if (!PlayUntil([] { return Robot::CanTap("CampaignPanelCombo/_fightButton") && !Player::IsBeingTold(); }))
            return Player::Sees();
        return Robot::At<CampaignPanelCombo>("CampaignPanelCombo").SelectedBattle()->_guid;
    }
    void March() {
        Tap("CampaignPanelCombo/_fightButton");
        Tap("RaidConfigPanel/_autoslotBtn");
        Tap("RaidConfigPanel/_goBtn");
    }
    /// Answers which battle it was.
    std::string Win() {
        auto* battle = ServiceLocator::Get<GameStateManager>()->GetState<BattleState>();
        if (!PlayUntil(IsFighting))
            return Player::Sees();
        const std::string id = battle->BattleData()->_guid;
        FightToTheEnd(true);
        return id;
    }
    void MakeTheBridgeFarmable() {
        ChangeOnServer(Account().Id, [](UserAccount& account) {
            account.AccountBattleProgress.Edit()["toll-bridge"].Progress = BattleProgressState::Star3;
            account.FeatureUnlocks.Edit()[Records().Get<FeatureUnlockGlobalsData>()->_energyRefresh._guid] = true;
            account.Currencies.Edit().Items["gems"] = 100;
        });
        Launch();
        ASSERT_TRUE(PlayUntilHome());
    }
    static int Vigour() { return ServiceLocator::Get<AccountManager>()->GetEnergyAmount(Records().Globals()->_campaignEnergy); }
};

TEST_F(CircleTest, ThreeTimesRoundAndBackHome) {
    Tap("HomePanel/_raidSelect");
    for (const char* battle : {"toll-bridge", "eel-market", "drowned-chapel"}) {
        ASSERT_EQ(OnTheMap(), battle);
        March();
        ASSERT_EQ(Win(), battle);
    }
    ASSERT_EQ(OnTheMap(), "mother-mires-kitchen");
    Tap("CampaignPanelCombo/_fightButton");

    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("RaidConfigPanel/_backBtn"); }));
    Robot::PressKey(Key::Escape);
    EXPECT_EQ(OnTheMap(), "mother-mires-kitchen");
    Robot::PressKey(Key::Escape);
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_FALSE(ServiceLocator::Get<BreadcrumbManager>()->PeekNextBreadCrumb());
}

TEST_F(CircleTest, ADoubleTapFarmsOnceAndTheMapRefillsWhatItCost) {
    MakeTheBridgeFarmable();
    BattleData* bridge = Records().Get<BattleData>("toll-bridge");
    const int before = Vigour();
    Screens::CampaignBattle(bridge);
    Tap("CampaignPanelCombo/_farmButton");
    Tap("FarmPanel/_addButton");
    for (int taps = 0; taps < 2; taps++)
        Robot::At<Button>("FarmPanel/_farmButton").OnClick.Invoke();
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    for (RewardCard* card : Robot::At("RewardPanel").Owner().GetAllInChildren<RewardCard>())
        card->Owner().GetInChildren<Button>()->OnClick.Invoke();
    EXPECT_FALSE(Robot::Find("ItemDeepLinkPopUpPanel")) << "its rows would lead away from under the loot";
    Tap("FarmPanel/_backButtons");
    const int left = before - 2 * bridge->_cost._amount;
    EXPECT_EQ(Vigour(), left);

    Tap("CampaignPanelCombo/_addCampaignEnergy");
    Tap("BuyEnergyPanel/_claimFreeButton");
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    EXPECT_EQ(Vigour(), left + 30);
    Tap("BuyEnergyPanel/_buyButton");
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    EXPECT_EQ(Vigour(), left + 30 + 60);
    EXPECT_EQ(TextAt("BuyEnergyPanel/_buyButton/_text"), "80");
}

TEST_F(CircleTest, AnItemsSourceLeadsToItsBattleOrToWhatItAsks) {
    MakeTheBridgeFarmable();
    auto goToTheFirst = [this] {
        Screens::ItemSources(LootData(LootType::CraftItem, 1, Records().Get<CraftItemData>("bog-iron")), nullptr, true);
        Canvas::Screen().Owner().GetInChildren<DeepLinkItem>()->Owner().SetName("first");
        Tap("first/_goButton");
    };
    auto& heroesNeeded = Records().Get<BattleData>("toll-bridge")->_minimumCharacters;
    const int before = std::exchange(heroesNeeded, 99);
    Screens::CampaignBattle(Records().Get<BattleData>("eel-market"));
    goToTheFirst();
    ASSERT_TRUE(PlayUntil([] { return Robot::Find("CampaignPanelCombo/_notEnoughCharactersGroup") && !Player::IsBeingTold(); }))
        << Player::Sees();
    Robot::Settle();
    Robot::PressKey(Key::Escape);
    EXPECT_EQ(OnTheMap(), "eel-market") << "from where the source was asked for";
    heroesNeeded = before;
    goToTheFirst();
    ASSERT_TRUE(WaitFor("RaidConfigPanel/_backBtn")) << Player::Sees();
    EXPECT_EQ(TextAt("RaidConfigPanel/_battleName"), "The Toll Bridge");
    EXPECT_FALSE(Robot::Find("CampaignPanelCombo"));
}
