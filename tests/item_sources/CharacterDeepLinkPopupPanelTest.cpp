/*
 * Tests the panel that lists where in the store a character can be had, and buying him from there.
 * PutOnShelf places wares in the account's store, Init fills the panel for a unit, and the Robot
 * taps through to the panels that follow. Those have to be named in Make along with the popup
 * itself.
 */
#include "item_sources/CharacterDeepLinkPopupPanel.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "tests/content/AdvancedScreenTest.h"

struct CharacterDeepLinkPopupPanelTest : AdvancedScreenTest {
    // Adds a ware without removing others. The index says which slot it lies in, and the tests
    // choose it by the currency that slot is paid in.
    void PutOnShelf(UnitData* unit, int index, bool purchased = false) {
        Change([&](UserAccount& account) {
            auto item = std::make_shared<RotatingStoreItem>();
            item->Item = LootData(LootType::Character, 5, unit);
            item->ItemIndex = index;
            item->Purchased = purchased;
            account.StoreInfo.Edit().ItemShop.StoreItems.push_back(item);
        });
    }
    UnitData* Odo = Records().Get<UnitData>("odo");
    CharacterDeepLinkPopupPanel* Popup = Make({"CharacterDeepLinkPopupPanel", "ItemDeepLinkPopUpPanel", "ManageCharactersPanel",
                                               "ConfirmGemSpendPanel", "ErrorStingerPanel"})
                                             ->Open<CharacterDeepLinkPopupPanel>();
};

TEST_F(CharacterDeepLinkPopupPanelTest, ItListsTheShelvesThatStillHoldHim) {
    const int PAID_IN_AMBER = 8, NO_SLOT = 99;
    // Without any amber he can't be paid for, so the tap at the end leads to the sources of amber
    // instead of a purchase.
    Change([](UserAccount& account) { account.CraftItems.Edit().Items.Remove("barrow-amber"); });
    PutOnShelf(Odo, PAID_IN_AMBER);
    PutOnShelf(Odo, PAID_IN_AMBER + 1, true);
    PutOnShelf(Odo, NO_SLOT);
    Popup->Init(Odo, nullptr);
    Robot::Settle();
    // Of three wares one remains: the second is already purchased and the third has no slot. The
    // hint that there are no locations stays hidden.
    EXPECT_EQ(std::pair(CountShown("_storeName"), CountShown("_noLocations")), std::pair(1, 0));
    // The same popup is filled again, so the row for Odo must go and the hint must appear.
    Popup->Init(Records().Get<UnitData>("kestra"), nullptr);
    Robot::Settle();
    EXPECT_EQ(std::pair(CountShown("_storeName"), CountShown("_noLocations")), std::pair(0, 1));

    Popup->Init(Odo, nullptr);
    Robot::Settle();
    Robot::Tap("_buyButton");
    Robot::Settle();
    EXPECT_EQ(TextAt("ItemDeepLinkPopUpPanel/_name"), "Barrow Amber") << "where to get what he lacks";
}

TEST_F(CharacterDeepLinkPopupPanelTest, OtherWaresAreNotBoughtInHisPlace) {
    const int PAID_IN_GEMS = 4;
    PutOnShelf(Odo, PAID_IN_GEMS);
    Popup->Init(Odo, nullptr);
    Robot::Settle();
    Robot::Tap("_buyButton");
    Robot::Settle();
    // The shelf changes while the confirmation is open: slot 4 now holds kestra. Going by the slot
    // alone would buy her, so confirming has to end in the error.
    Change([](UserAccount& account) { account.StoreInfo.Edit().ItemShop.StoreItems.clear(); });
    PutOnShelf(Records().Get<UnitData>("kestra"), PAID_IN_GEMS);
    Robot::Tap("ConfirmGemSpendPanel/_confirmButton");
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "The store doesn't have that any more.");
}
