/*
 * Checks which cards the inventory panel draws for a given account, and what a stone's details
 * show when opened through Screens::ModDetails. The list test reads the cards back as a map from
 * record id to amount, so a missing, extra or wrong entry shows up in a single comparison.
 * Catalogue flags and account stock are set first, then the panel is closed and opened anew to
 * draw from them.
 */
#include "characters/inventory/InventoryPanel.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/characters/ModInventory.h"
#include "model/costs/CurrencyData.h"
#include "rewards/RewardCard.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/Screens.h"

struct InventoryPanelTest : AdvancedScreenTest {
    std::map<std::string, int> ShownAfter(void (*open)()) {
        UI->Close<InventoryPanel>(true);
        Robot::Run(0.5f);
        open();
        return Shown();
    }
    static std::map<std::string, int> Shown() {
        std::map<std::string, int> amounts;
        // Cards that share an id would collapse into one entry here, with the last one's amount.
        for (const RewardCard* card : Robot::At("_listItemParent").Owner().GetAllInChildren<RewardCard>())
            amounts[card->Loot()._data._guid] = card->Loot()._amount;
        return amounts;
    }

    UIManager* UI = Make({"InventoryPanel", "ModDetailsPanel"});
};

TEST_F(InventoryPanelTest, ItListsWhatIsOwnedAndNothingOfTheListBefore) {
    EXPECT_TRUE(ShownAfter(InventoryPanel::ShowInventoryAllItemsPanel).contains("rough-flint"));
    Catalogue.Get<CurrencyData>("gems")->_hideInInventory = false;
    Catalogue.Get<CurrencyData>("gems")->_showInInventoryIfOwnZero = true;
    Catalogue.Get<CurrencyData>("moonsilk")->_showInInventoryIfOwnZero = false;
    // Hiding wins over owning: the 5 gold below get no card. Gems at 0 are drawn because of their
    // flag, while moonsilk at 0 is left out.
    Catalogue.Get<CurrencyData>("gold")->_hideInInventory = true;
    Change([](UserAccount& account) {
        auto stock = [](Section<UserInventory>& section, const std::map<std::string, int>& amounts) {
            section.Edit().Items.clear();
            for (auto& [id, amount] : amounts)
                section.Edit().Items[id] = amount;
        };
        stock(account.Currencies, {{"gold", 5}, {"gems", 0}, {"moonsilk", 0}, {"forgotten", 3}});
        stock(account.CraftItems, {{"stone-dust", 7}, {"bog-iron", 0}});
        stock(account.Equipment, {{"reed-linen-hat", 2}});
        account.Energies.Edit().UserEnergies.clear();
        account.FeatureUnlocks.Edit().clear();
    });
    EXPECT_EQ(ShownAfter(InventoryPanel::ShowInventoryPanel),
              (std::map<std::string, int>{{"gems", 0}, {"", 3000}, {"stone-dust", 7}, {"reed-linen-hat", 2}}));
    EXPECT_FALSE(Robot::Find("_openModInventoryButton"));
    Change([](UserAccount& account) { account.CraftItems.Edit().Items["stone-dust"] = 9; });
    // Read without reopening, so the panel that is already open has to follow the account from 7
    // to 9.
    EXPECT_EQ(Shown()["stone-dust"], 9) << "he has farmed from here";
}

TEST_F(InventoryPanelTest, AStoneAmongRewardsHasDetailsButNoButtons) {
    Screens::ModDetails(Account->GetMod(9));
    EXPECT_EQ(TextAt("_equippedByName"), "Equipped by: Brannoc");
    EXPECT_EQ(TextAt("MainStatText"), "+95 Hit Points <size=70%>(75 - 120)</size>");
    EXPECT_FALSE(Robot::Find("_enhanceStatButton"));
}
