/*
 * Tests the panel that tells where an item, a currency or a hero can be got. Ask opens it for a
 * kind of loot and lets time pass, then the tests read its rows by name. Which sources are offered
 * depends on the account, the records and which screens can be opened; Pretend changes the last of
 * these, and the fixture's destructor puts them back.
 */
#include "item_sources/ItemDeepLinkPopUpPanel.h"
#include "item_sources/ChallengeDeepLinkItem.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserInventory.h"
#include "model/costs/CurrencyData.h"
#include "model/loot/CraftItemData.h"
#include "model/loot/LootBoxData.h"
#include "model/units/UnitData.h"
#include "tests/meta/campaign/MapTest.h"

struct ItemDeepLinkPopUpPanelTest : MapTest {
    // The screens outlive the test, so what Pretend changed has to be undone here for the tests
    // that follow.
    ~ItemDeepLinkPopUpPanelTest() override {
        for (const Action& restore : Restore)
            restore();
    }
    // Makes a screen look built, with an Open that does nothing, or not built, with none. Use it
    // once for each screen in a test: the copies are put back in the order they were taken, so a
    // second one would bring back the first pretence.
    template <class Way> void Pretend(Way& way, bool isBuilt = true) {
        Restore.push_back([&way, before = way] { way = before; });
        way.Open = nullptr;
        if (isBuilt)
            way.Open = [](auto&&...) {};
    }
    // The short run gives the panel time to fill before its rows are read.
    static void Ask(LootType type, StaticData* record = nullptr) {
        Screens::ItemSources(LootData(type, 1, record), nullptr, true);
        Robot::Run(0.3f);
    }
    std::vector<Action> Restore;
};

TEST_F(ItemDeepLinkPopUpPanelTest, BattlesThatWereWonComeFirstAndFollowTheAccount) {
    auto* iron = Records().Get<CraftItemData>("bog-iron");
    for (const char* battle : {"toll-bridge", "eel-market", "founders-armoury"})
        Battle(battle)->_winLootBox->_lootTables.emplace_back()._weightedLoot.emplace_back(LootType::CraftItem, 1, iron);
    Pretend(Screens::StoreEntry, false);
    Win("toll-bridge");
    Ask(LootType::CraftItem, iron);
    EXPECT_EQ(TextAt("_amountOwnedText"), "5");
    EXPECT_EQ(TextsOf("_locationText").at(0), "The Toll Bridge");
    EXPECT_GT(CountShown("_neededByCharactersHiPri"), 0);

    // The panel stays open here. The newly won battle has to move to the top without another Ask.
    Win("eel-market", 2);
    EXPECT_EQ(TextsOf("_locationText").at(0), "The Eel Market");
    const std::vector<DeepLinkItem*> rows = Canvas::Screen().Owner().GetAllInChildren<DeepLinkItem>();
    // Rows made alike share their names, so each gets its own to let the Robot tell their buttons
    // apart.
    rows.at(0)->Owner().SetName("market");
    rows.at(1)->Owner().SetName("bridge");
    const Texts places = TextsOf("_locationText");
    // Takes the place of the text among the locations as the place of the row, which holds only
    // while each row shows one location and both lists have the same order.
    rows.at(size_t(std::ranges::find(places, "The Founders' Armoury") - places.begin()))->Owner().SetName("armoury");
    Robot::Run(0.1f);
    EXPECT_TRUE(Robot::Find("armoury/_goButton"));
    EXPECT_FALSE(Robot::Find("armoury/_farmButton")) << "what the server refuses to farm";
    // Won with 2, the market shows its farm button but doesn't let it be pressed; the bridge's can
    // be tapped.
    EXPECT_FALSE(Robot::At<Button>("market/_farmButton").Interactable());
    Robot::Tap("bridge/_farmButton");
    EXPECT_EQ(TextAt("FarmPanel/_battleName"), "The Toll Bridge");

    Ask(LootType::CraftItem, iron);
    Screens::ItemSources.Close(true);
    Ask(LootType::CraftItem, iron);
    EXPECT_TRUE(Robot::CanTap("ItemDeepLinkPopUpPanel/_closeButton")) << "it opened last, and lies over the farm";
}

TEST_F(ItemDeepLinkPopUpPanelTest, ATrialThatCantBeFarmedOffersOnlyTheFight) {
    Clock::Set(1'770'202'800);  // a Wednesday, when both are open
    auto& row = Show<ChallengeDeepLinkItem>();
    // One row serves both battles, the farmable one first, so the second Init also has to take
    // away a farm button that was there.
    for (auto [battle, canFarm] : {std::pair("toll-cart", true), {"the-cellar", false}}) {
        Win(battle);
        row.Init(Battle(battle), nullptr);
        Robot::Run(0.1f);
        EXPECT_TRUE(Robot::Find("_goButton")) << battle;
        EXPECT_EQ(Robot::Find("_farmButton") != nullptr, canFarm) << battle;
    }
}

TEST_F(ItemDeepLinkPopUpPanelTest, EachKindHasItsOwnSources) {
    const GlobalsData& globals = *Records().Globals();
    Pretend(Screens::CloneTower);
    Pretend(Screens::Achievements);
    Pretend(Screens::StoreEntry);
    Ask(LootType::Currency, globals._softCurrency);
    // Exactly one, so that a battle isn't listed twice for the same currency.
    EXPECT_EQ(std::ranges::count(TextsOf("_locationText"), "The Toll Cart"), 1);
    EXPECT_EQ(CountShown("_battleRow"), 0);
    EXPECT_EQ(std::ranges::count(TextsOf("_title"), "Main Quest"), 1);
    Ask(LootType::Currency, globals._hardCurrency);
    // Gems come from no battle, yet the panel isn't empty, as bundles are rows of another kind.
    EXPECT_EQ(TextsOf("_locationText"), Texts{});
    EXPECT_GT(CountShown("_bundleRow"), 0);
    Ask(LootType::TrainingXP);
    EXPECT_EQ(std::ranges::count(TextsOf("_title"), "Evil Clone Tower"), 1);
    Ask(LootType::CharacterXP);
    EXPECT_FALSE(Robot::Find("_deeplinkListGroup"));

    // Set directly, because Pretend has already kept the originals of both. With the two screens
    // gone, nothing is left to offer and the hint takes over.
    Screens::StoreEntry.Open = nullptr;
    Screens::Achievements.Open = nullptr;
    Ask(LootType::Currency, globals._hardCurrency);
    EXPECT_TRUE(Robot::Find("_noLocations"));
}

TEST_F(ItemDeepLinkPopUpPanelTest, AHeroShowsHisShards) {
    Pretend(Screens::RecruitEntry);
    Ask(LootType::Character, Records().Get<UnitData>("morwen"));
    EXPECT_EQ(TextAt("_amountOwnedText"), "4");
    Ask(LootType::CharacterShards, Records().Get<UnitData>("brannoc"));
    EXPECT_FALSE(Robot::Find("_amountOwnedGroup"));
    EXPECT_EQ(CountShown("_characterStatusFilledStars"), 3);
    EXPECT_TRUE(TextAt("_characterStatusShardText").starts_with("20/"));
    // Equal counts mean that every bundle row is the one for recruiting, whatever their number.
    EXPECT_EQ(std::ranges::count(TextsOf("_shopName"), "Recruit"), CountShown("_bundleRow"));
    Ask(LootType::Character, Records().Get<UnitData>("aurelia"));
    // With no further step to collect for, MAX stands where the number needed would be.
    EXPECT_EQ(TextAt("_characterStatusShardText"), "7/MAX");

    Screens::ItemSources(LootData(LootType::TrainingXP, 1), nullptr, false);
    EXPECT_TRUE(Robot::Find("_characterStatusGroup"));
    // Shards without a hero give nothing to show, so the panel must not be on the screen
    // afterwards.
    Ask(LootType::CharacterShards);
    EXPECT_FALSE(Robot::Find("ItemDeepLinkPopUpPanel"));
}

TEST_F(ItemDeepLinkPopUpPanelTest, AWareWhoseSlotIsGoneIsNoSource) {
    Pretend(Screens::StoreTab);
    auto* iron = Records().Get<CraftItemData>("bog-iron");
    Change([&](UserAccount& account) {
        // The same ware lies in slot 99, which doesn't exist, and in slot 0. Only the second may
        // become a row, hence the count of 1.
        for (int index : {99, 0}) {
            auto item = std::make_shared<RotatingStoreItem>();
            item->Item = LootData(LootType::CraftItem, 3, iron);
            item->ItemIndex = index;
            account.StoreInfo.Edit().ItemShop.StoreItems.push_back(item);
        }
    });
    Ask(LootType::CraftItem, iron);
    EXPECT_EQ(CountShown("_storeName"), 1);
}
