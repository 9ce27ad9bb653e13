/*
 * Drops loot boxes into a running battle and follows them from the chest lying in the scene to the
 * chest count and the currency text of the panel. The panel appears with the first loot, so its
 * parts are read after a drop.
 */
#include "battle_hud/panels/BattleLootPanel.h"
#include "battle_hud/overlays/TreasureDoober.h"
#include "engine/scene/Scene.h"
#include "model/loot/LootBoxData.h"
#include "tests/battle_hud/HudTest.h"

struct BattleLootPanelTest : HudTest {
    // One image belongs to the panel itself and is taken off. The panel must exist already.
    static size_t Chests() { return Robot::At("BattleLootPanel").Owner().GetAllInChildren<Image>().size() - 1; }
    static bool IsChestOut() {
        return std::ranges::any_of(Scenes::Loaded().back()->Roots(),
                                   [](Object* root) { return root->GetInChildren<TreasureDoober>(); });
    }
};

TEST_F(BattleLootPanelTest, AChestIsCountedWhenItArrivesAndOnlyTheFirstCurrency) {
    StartAtPeace("toll-bridge");
    EXPECT_FALSE(Robot::Find("BattleLootPanel"));
    // The hoard adds a chest but leaves the coins at 60; the second sack then brings them to 120.
    // After one second a chest is still out and uncounted, after four it is counted.
    for (auto [box, chests, coins] : {std::tuple("trolls-sack", 1u, "60"), {"hoard", 2u, "60"}, {"trolls-sack", 3u, "120"}}) {
        Encounters->LootDrop(Get<LootBoxData>(box), {1, 0, 1});
        Run(1);
        EXPECT_TRUE(IsChestOut());
        EXPECT_EQ(Chests(), chests - 1);
        Run(3);
        EXPECT_FALSE(IsChestOut());
        EXPECT_EQ(Chests(), chests);
        EXPECT_EQ(TextAt("BattleLootPanel/_currencyText"), coins);
    }
    // The total must outlive the panel: 120 and another 60 make 180.
    Robot::At<BattleLootPanel>("BattleLootPanel").Close(false);  // between two phases
    Encounters->LootDrop(Get<LootBoxData>("trolls-sack"), {1, 0, 1});
    Run(4);
    EXPECT_EQ(TextAt("BattleLootPanel/_currencyText"), "180");
}

TEST_F(BattleLootPanelTest, ABoxWithoutRarityIsCountedUpAtOnceWithoutAChest) {
    StartAtPeace("toll-bridge");
    Get<LootBoxData>("trolls-sack")->_rarityTag = "unheard of";
    Encounters->LootDrop(Get<LootBoxData>("trolls-sack"), {1, 0, 1});
    // One short step already shows 5 of the 60, so the text starts counting without waiting for a
    // chest.
    Step(1.f / 70);
    EXPECT_EQ(TextAt("BattleLootPanel/_currencyText"), "5");
    Run(2);
    EXPECT_EQ(TextAt("BattleLootPanel/_currencyText"), "60");
    EXPECT_EQ(Chests(), 0u);
}
