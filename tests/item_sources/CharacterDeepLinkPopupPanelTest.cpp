#include "item_sources/CharacterDeepLinkPopupPanel.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "tests/content/AdvancedScreenTest.h"

using CharacterDeepLinkPopupPanelTest = AdvancedScreenTest;

TEST_F(CharacterDeepLinkPopupPanelTest, ItListsTheShelvesThatStillHoldHim) {
    UnitData* odo = Records().Get<UnitData>("odo");
    const int PAID_IN_AMBER = 8;
    Change([&](UserAccount& account) {
        account.CraftItems.Edit().Items.Remove("barrow-amber");
        for (int index = 0; index < 2; index++) {
            auto item = std::make_shared<RotatingStoreItem>();
            item->Item = LootData(LootType::Character, 5, odo);
            item->ItemIndex = PAID_IN_AMBER + index;
            item->Purchased = index == 1;
            account.StoreInfo.Edit().ItemShop.StoreItems.push_back(item);
        }
    });
    auto* panel = Make({"CharacterDeepLinkPopupPanel", "ItemDeepLinkPopUpPanel", "ManageCharactersPanel"})
                      ->Open<CharacterDeepLinkPopupPanel>();
    panel->Init(odo, nullptr);
    Robot::Settle();
    EXPECT_EQ(std::pair(CountShown("_storeName"), CountShown("_noLocations")), std::pair(1, 0));
    panel->Init(Records().Get<UnitData>("kestra"), nullptr);
    Robot::Settle();
    EXPECT_EQ(std::pair(CountShown("_storeName"), CountShown("_noLocations")), std::pair(0, 1));

    panel->Init(odo, nullptr);
    Robot::Settle();
    Robot::Tap("_buyButton");
    Robot::Settle();
    EXPECT_EQ(TextAt("ItemDeepLinkPopUpPanel/_name"), "Barrow Amber") << "where to get what he lacks";
}
