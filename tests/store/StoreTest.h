#pragma once
#include "account/AccountManager.h"
#include "engine/canvas/Canvas.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/store/StoreEntryData.h"
#include "store/shop/StoreCard.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"

/// A player at home who has come far enough for the shop, with 5,000 gold and 1,000 gems.
struct StoreTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) {
            for (const char* feature : {"open-store", "open-refills", "open-events", "open-smithy"})
                account.FeatureUnlocks.Edit()[feature] = true;
            account.Currencies.Edit().Items["gold"] = 5000;
            account.Currencies.Edit().Items["gems"] = 1000;
        });
        Restart();
    }
    /// Whatever comes up on the way home is answered, and remembered.
    void Restart() {
        Launch();
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    }
    static int Has(const std::string& id) { return Account().Currencies->Items.Get(id) + Account().CraftItems->Items.Get(id); }
    static int Gems() { return Has("gems"); }
    bool WasRewarded() const { return std::ranges::count(Player.Answered, "RewardPanel") > 0; }

    /// The shop, at this bundle, whose card can then be found by its id.
    void Show(const std::string& bundle) {
        Screens::StoreEntry(Records().Get<StoreEntryData>(bundle));
        Robot::Settle();
        for (StoreCard* card : Canvas::Screen().Owner().GetAllInChildren<StoreCard>())
            card->Owner().SetName(card->StoreEntry() ? card->StoreEntry()->_guid : "none");
    }
    void Buy(const std::string& bundle) {
        Show(bundle);
        Robot::Tap(bundle + "/PurchaseButton");
    }
};
