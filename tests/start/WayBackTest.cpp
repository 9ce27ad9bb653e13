/*
 * Checks that the way back from the shop, or from a screen found by an item's sources, leads to
 * where the player was, once, and then home with nothing left over. The fixture offers the trips:
 * GetMore() goes to the shop for a currency, Buy() buys there, and FollowSource() goes where an
 * item can be earned. Each trip ends with Escape or a tap on a back button, and ExpectHome() then
 * also asks the BreadcrumbManager whether a way back remains. Robot::Settle() comes before most
 * key presses, so that they do not meet a screen still in motion.
 */
#include "account/AccountManager.h"
#include "battle_setup/RaidSelectState.h"
#include "characters/powerstones/ModInventoryPanel.h"
#include "engine/canvas/Canvas.h"
#include "item_sources/GenericFeatureDeeplinkItem.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleData.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/store/StoreEntryData.h"
#include "model/units/UnitData.h"
#include "store/shop/SalePanel.h"
#include "store/shop/StoreCard.h"
#include "tests/characters/roster/HeroesTest.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"

/// Between two screens, there and back.
struct WayBackTest : HeroesTest {
    using Feature = GenericFeatureDeeplinkItem::Feature;

    // Only peeks, so asking does not use up the way back that a test still needs.
    static bool IsAnywayBack() { return ServiceLocator::Get<BreadcrumbManager>()->PeekNextBreadCrumb() != nullptr; }
    void ExpectHome() {
        EXPECT_TRUE(WaitUntil(Player::IsAtHome)) << Player::Sees();
        // Home may be visible before the last screen has finished closing, so things settle before
        // the remaining way back is judged.
        Robot::Settle();
        EXPECT_FALSE(IsAnywayBack()) << "later it would open by itself";
    }
    void GetMore(const char* currency) {
        Screens::BuyCurrency(Records().Get<CurrencyData>(currency));
        ClientTest::Tap("BuyCurrencyPanel/_goButton");
        ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton")) << Player::Sees();
    }
    void Buy(const std::string& bundle) {
        Robot::Settle();
        // Cards are told apart by the record they sell and not by their name, so the right one is
        // renamed to give the tap a path of its own. Cards without an entry are passed over.
        for (StoreCard* card : Canvas::Screen().Owner().GetAllInChildren<StoreCard>())
            if (card->StoreEntry() && card->StoreEntry()->_guid == bundle)
                card->Owner().SetName("wanted");
        ClientTest::Tap("wanted/PurchaseButton");
        // Confirms the spending of gems if asked and goes on until the reward can be closed.
        ASSERT_TRUE(PlayUntil([] {
            if (Robot::CanTap("ConfirmGemSpendPanel/_confirmButton"))
                Robot::Tap("ConfirmGemSpendPanel/_confirmButton");
            return Robot::CanTap("RewardPanel/_closeButton/Box");
        })) << Player::Sees();
        // The reward is closed by playing on. The shop must be on top again before the caller
        // presses Escape.
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("RotatingStorePanel/_backButton"); })) << Player::Sees();
    }
    /// From a hero, or from where he is, by the sources of what he needs.
    void FollowSource(const LootData& sought, Feature feature, bool isThere = false) {
        // By default a hero is opened first, so that there is something to come back to. With
        // isThere the current screen is kept and becomes the start of the trip.
        if (!isThere)
            OpenAt("brannoc");
        Screens::ItemSources(sought, nullptr, true);
        ASSERT_TRUE(WaitFor("ItemDeepLinkPopUpPanel/_closeButton"));
        // The rows share one layout, so the one with the sought feature gets a name by which its
        // button can be found.
        for (auto* row : Canvas::Screen().Owner().GetAllInChildren<GenericFeatureDeeplinkItem>())
            if (row->FeatureLink == feature)
                row->Owner().SetName("wanted");
        Robot::At<Button>("wanted/_goButton").OnClick.Invoke();  // it may lie below the fold
    }
};

TEST_F(WayBackTest, FromTheShopOneComesBackToWhereOneWas) {
    // Each place is a way to get there and the path of a control that proves the arrival. The same
    // path is looked for again after the shop, so it must belong to that screen and, where one
    // panel has several views, to the right view.
    const std::pair<Action, const char*> PLACES[] = {
        {[] { Screens::CampaignBattle(Records().Get<BattleData>("toll-bridge")); }, "CampaignPanelCombo/_fightButton"},
        {[] { OpenAt("odo"); }, "ManageCharactersPanel/_promoteButton"},
        {[] {
             OpenAt("odo");
             Screen().SelectEquipmentSlot(EquipmentSlotType::Weapon);
         },
         "ManageCharactersPanel/_craftButton"},
        {[] { Screens::Recruit(); }, "GachaShopPanel/PurchaseButton"},
        {[] { Screens::Expeditions(); }, "ExpeditionPanel/_backButton"},
        {[] { Screens::CloneTower(); }, "CloneTowerPanel/_goButton"},
        {[] { Screens::PvP(); }, "PVPPanel/_fightButton"},
        {[] { Screens::DailyDungeon(); }, "DailyDungeonPanel/_goButton"},
        {[] { Screens::LostArms("brannoc"); }, "WeaponDungeonPanel/_backButton"},
        {[] { Screens::BattlePass(); }, "BattlePassPanel/_backButton"},
        {[] { Screens::Inventory(); }, "InventoryPanel/_openModInventoryButton"},
        {[] { ServiceLocator::Get<UIManager>()->Open<ModInventoryPanel>(); }, "ModInventoryPanel/_inventorySortButton"},
        {[] {
             ServiceLocator::Get<GameStateManager>()->GetState<RaidSelectState>()->EnterStateRaidConfig(
                 {.BattleData = Records().Get<BattleData>("toll-bridge")});
         },
         "RaidConfigPanel/_goBtn"},
    };
    // Each round buys a purse for gems, so the account gets enough for all the places.
    Change([](UserAccount& account) { account.Currencies.Edit().Items["gems"] = 10'000; });
    for (const auto& [go, isThere] : PLACES) {
        SCOPED_TRACE(isThere);
        // Something that he was at before, and that nobody may take him back to yet.
        Screens::Challenges();
        Screens::Challenges.Close(true);
        go();
        ASSERT_TRUE(WaitFor(isThere)) << Player::Sees();
        GetMore("gold");
        Buy("buy-gold-purse");
        // The screen goes from 16:9 to 4:3 while the shop is open, so the screen below has to come
        // back in a shape it was not opened in. The end of the round restores 1280 by 720 for the
        // next place.
        Canvas::Screen().SetPixels(1440, 1080);  // as when the device is turned
        Robot::PressKey(Key::Escape);
        ASSERT_TRUE(WaitFor(isThere)) << Player::Sees();
        EXPECT_FALSE(Robot::Find("RotatingStorePanel") || Robot::Find("ChallengePanel"));
        // Some places lie deeper than others and need more than one step back. Four is the limit,
        // and ExpectHome() fails if that was not enough.
        for (int steps = 0; steps < 4 && !Player::IsAtHome(); steps++) {
            Robot::Settle();
            Robot::PressKey(Key::Escape);
            Robot::Run(1);
        }
        ExpectHome();
        Canvas::Screen().SetPixels(1280, 720);
    }
}

TEST_F(WayBackTest, TheShopOpensInPlaceOfTheSaleThatLeadsThere) {
    auto* sale = Records().Get<StoreEntryData>("buy-gold-purse");
    // Without gems the purchase cannot be paid, so the sale leads on to the panel for buying
    // currency and from there to the shop.
    Change([](UserAccount& account) { account.Currencies.Edit().Items["gems"] = 0; });
    Reopen<SalePanel>()->Init(sale);
    ClientTest::Tap("SalePanel/PurchaseButton");
    ClientTest::Tap("BuyCurrencyPanel/_goButton");
    ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton")) << Player::Sees();
    Robot::Settle();
    EXPECT_FALSE(Robot::Find("SalePanel"));
    // A single Escape must reach home. If the sale were still on the way back, it would open here
    // instead.
    Robot::PressKey(Key::Escape);
    ExpectHome();
}

TEST_F(WayBackTest, WhoFarmsTheTowerStaysThereAndAScreenThatClosesItselfLeavesNoWayBack) {
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        account.CloneTowerInfo.Edit().CheckpointLevel = 3;
        account.CloneTowerInfo.Edit().LastCloneTowerRefresh = 0;
        account.Currencies.Edit().Items["gems"] = 1000;
    });
    // The changes were made on the server, so a new start is needed before the tower shows them.
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    FollowSource(LootData(LootType::TrainingXP, 1), Feature::CloneTower);
    ClientTest::Tap("CloneTowerPanel/_blitzButton");
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    Robot::Tap("RewardPanel/_closeButton/Box");
    Robot::Run(1);
    EXPECT_TRUE(Robot::CanTap("CloneTowerPanel/_goButton")) << Player::Sees();
    // Taking the reward must neither close the tower nor lose the way back to the hero from whom
    // he came.
    EXPECT_TRUE(IsAnywayBack());
    // At the change of day the tower closes by itself. The hero must not open then, so the way
    // back has to go together with the screen.
    Clock::Set(Clock::Now() + 86'400);
    ASSERT_TRUE(PlayUntil([] { return !Robot::Find("CloneTowerPanel"); })) << Player::Sees();
    ExpectHome();

    const LootData laurels(LootType::Currency, 1, Records().Globals()->_battleCoinCurrency.Data());
    for (Feature feature : {Feature::Pvp, Feature::DailyDungeon}) {
        SCOPED_TRACE(int(feature));
        // The claim is refused once, with status 409, so the screen gives up behind a message box.
        // As it was reached from a hero, ExpectHome() shows that this hero is forgotten too.
        Servers.Set({.What = Fault::Refused, .Path = "/api/battle/claimleaderboardreward", .Status = 409, .Times = 1});
        FollowSource(laurels, feature);
        ASSERT_TRUE(WaitFor("MessageBoxPanel/_okButton")) << Player::Sees();
        Robot::Tap("MessageBoxPanel/_okButton");
        ExpectHome();
    }
    ForgetComplaints();
}

TEST_F(WayBackTest, WhoFollowsASourceToWhereHeIsGoesBackOnce) {
    const LootData laurels(LootType::Currency, 1, Records().Globals()->_battleCoinCurrency.Data());
    // The way is held by reference, so that calling it opens the screen through the very object
    // that Screens keeps.
    struct {
        Screens::Way<>& Way;
        std::string Panel;
        LootData Sought;
        Feature Leads;
    } places[] = {{Screens::PvP, "PVPPanel", laurels, Feature::Pvp},
                  {Screens::DailyDungeon, "DailyDungeonPanel", laurels, Feature::DailyDungeon},
                  {Screens::CloneTower, "CloneTowerPanel", LootData(LootType::TrainingXP, 1), Feature::CloneTower}};
    for (const auto& [way, panel, sought, feature] : places) {
        SCOPED_TRACE(panel);
        way();
        ASSERT_TRUE(WaitFor(panel + "/_backButton")) << Player::Sees();
        // The source leads to the screen that is already open. That must not add a second step, so
        // the one Escape below has to reach home.
        FollowSource(sought, feature, true);
        Robot::Settle();
        ASSERT_TRUE(WaitFor(panel + "/_backButton")) << Player::Sees();
        Robot::PressKey(Key::Escape);
        ExpectHome();
    }
    // The same rule for heroes: the sources of "brannoc" are opened over "odo" and lead to the
    // same panel. The selection changes to "brannoc", and one Escape still goes home, not back to
    // "odo".
    OpenAt("odo");
    Screens::ItemSources(LootData(LootType::Character, 1, Records().Get<UnitData>("brannoc")), nullptr, true);
    ClientTest::Tap("ItemDeepLinkPopUpPanel/_characterManageButton");
    ASSERT_TRUE(WaitFor("ManageCharactersPanel/_backButton")) << Player::Sees();
    EXPECT_EQ(Screen().SelectedCharacter()->UnitDataID, "brannoc");
    Robot::Settle();
    Robot::PressKey(Key::Escape);
    ExpectHome();

    Screens::PvP();
    ClientTest::Tap("PVPPanel/_fightButton");
    ASSERT_TRUE(WaitFor("PvpSetupPanel/_backButton")) << Player::Sees();
    // The trip now runs from the arena to its squads, to the shop and back to the arena. Neither
    // the shop nor the first squads may be left on the way back, so after leaving the new squads
    // one Escape from the arena reaches home.
    GetMore("gold");
    FollowSource(laurels, Feature::Pvp, true);
    ClientTest::Tap("PVPPanel/_fightButton");  // so the first squads are over
    ClientTest::Tap("PvpSetupPanel/_backButton");
    ASSERT_TRUE(WaitFor("PVPPanel/_backButton")) << Player::Sees();
    Robot::Settle();
    Robot::PressKey(Key::Escape);
    ExpectHome();
}

TEST_F(WayBackTest, TheSquadsWaitForWhoComesBackOnlyForTheirBattleAndDay) {
    // Leaves the squads of "toll-bridge" standing and goes to the shop. Both halves of the test
    // begin like this and differ in what happens before he returns.
    auto goShopping = [this] {
        Screens::CampaignBattle(Records().Get<BattleData>("toll-bridge"));
        ClientTest::Tap("CampaignPanelCombo/_fightButton");
        ASSERT_TRUE(WaitFor("RaidConfigPanel/_goBtn")) << Player::Sees();
        GetMore("gold");
    };
    // The map must come back without the squads on it. The Escape at the end leaves the map, so
    // that ExpectHome() can follow.
    auto expectMap = [] {
        ASSERT_TRUE(WaitFor("CampaignPanelCombo/_fightButton")) << Player::Sees();
        EXPECT_FALSE(Robot::Find("RaidConfigPanel"));
        Robot::Settle();
        Robot::PressKey(Key::Escape);
    };
    goShopping();
    // Other squads, those for the arena, are opened in the meantime. The ones for "toll-bridge"
    // are then no longer kept, and Escape leads to their map instead.
    FollowSource(LootData(LootType::Currency, 1, Records().Globals()->_battleCoinCurrency.Data()), Feature::Pvp, true);
    ClientTest::Tap("PVPPanel/_fightButton");
    ClientTest::Tap("PvpSetupPanel/_backButton");
    ASSERT_TRUE(WaitFor("PVPPanel/_backButton")) << Player::Sees();
    Robot::Settle();
    Robot::PressKey(Key::Escape);
    expectMap();
    ExpectHome();

    goShopping();
    bool isTomorrow = false;
    // The listener writes to a local by reference. It fires once, and the wait below does not
    // succeed before it has run.
    ServiceLocator::Get<AccountManager>()->DayBegan.AddListenerOneShot([&] { isTomorrow = true; });
    Clock::Set(Clock::Now() + 86'400);
    // Both are needed: the new day must have been announced and the shop must be usable again, or
    // Escape could come before the squads are dropped.
    ASSERT_TRUE(PlayUntil([&] { return isTomorrow && Robot::CanTap("RotatingStorePanel/_backButton"); })) << Player::Sees();
    Robot::Settle();
    Robot::PressKey(Key::Escape);
    expectMap();
    ExpectHome();
}
