/*
 * Plays a customer of the stores: bundles with limits, purchases for real money, rotating wares
 * and codes to redeem. Small helpers build the JSON fields of a request, and the tests compare the
 * loot or the refusal as text and then the balance. Time stands still unless a test moves it,
 * which lets limits by day and hour be checked exactly. The last fixture runs on the built game's
 * records instead of the small test set.
 */
#include "engine/content/Content.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/characters/ModInventory.h"
#include "model/net/StoreRequests.h"
#include "model/store/StoreEntryData.h"
#include "tests/server/CallerTest.h"

struct StoreCallsTest : CallerTest {
    using CallerTest::CallerTest;
    // Gives bare fields without the outer braces, so that fragments can be joined with commas.
    static std::string Entry(const std::string& id) { return R"("StoreEntry": {"_guid": ")" + id + "\"}"; }
    // The receipt repeats transaction and product: Paid("1") carries "local:gems.few:1". With
    // another product the receipt no longer fits the entry.
    static std::string Paid(const std::string& transaction, const std::string& product = "gems.few") {
        return Format(R"({0}, "TransactionId": "{1}", "IAPReceipt": "local:{2}:{1}")", Entry("for-money"), transaction, product);
    }
    static std::string Slot(RotatingStoreType store, int index) {
        return Format(R"("StoreType": {0}, "ItemIndex": {1})", store, index);
    }
    std::string Buy(const std::string& id) { return Text(Do(PURCHASE_STORE_ENTRY, Entry(id)).Loot); }
    std::string BuySlot(RotatingStoreType store, int index) {
        return Text(Do(PURCHASE_ROTATING_STORE_ITEM, Slot(store, index)).Loot);
    }
    void RefusesToSell(const std::string& id, const std::string& why = "403 That isn't for sale now") {
        EXPECT_EQ(Refused(PURCHASE_STORE_ENTRY, Entry(id)), why) << id;
    }
    // Moves on from the current, possibly stopped, time, so waits add up. A quarter is six hours,
    // and a negative number turns the clock back.
    static void Wait(double days) { Clock::Stop(UnixTimeUtility::Now() + days * 86'400); }
};

TEST_F(StoreCallsTest, ABundleIsSoldAsOftenAndAsLongAsItSays) {
    EXPECT_EQ(Buy("daily"), "gold 10, gold 10") << "each draw is a card of its own";
    RefusesToSell("daily");
    RefusesToSell("unlisted");
    RefusesToSell("for-a-while");
    Buy("weekly");
    Buy("weekly");
    Buy("first-step");
    // 402 instead of 403: buying the first step has opened the second, and now just the price
    // stands in the way.
    RefusesToSell("second-step", "402 You can't afford that");
    EXPECT_EQ(Format("{0} {1}", Has("gold"), Has("gems")), "1022 89");

    // The days count from the start: this is day 1, the next wait leads to day 3 and the last to
    // day 7, when the weekly bundle is on sale again.
    Wait(1);
    Buy("daily");
    Buy("for-a-while");
    RefusesToSell("weekly");
    RefusesToSell("first-step");
    Wait(2);
    SignIn();
    RefusesToSell("for-a-while");
    Wait(4);
    Buy("weekly");
}

TEST_F(StoreCallsTest, WhoHasPaidGetsItOnceWhateverTheRulesSay) {
    // No receipt at all, an empty transaction, and a receipt for another product.
    for (const std::string& forged : {Entry("for-money"), Paid(""), Paid("1", "gems.many")})
        EXPECT_EQ(Refused(PURCHASE_STORE_ENTRY, forged), "402 That wasn't paid for");
    // Repeats get the same answer as the first time, as a client needs that lost the reply, but
    // they add nothing: 100 + 2 * 20 = 140 gems.
    for (const char* transaction : {"1", "2", "1", "2", "1"})
        EXPECT_EQ(Text(Do(PURCHASE_STORE_ENTRY, Paid(transaction)).Loot), "gems 20");
    EXPECT_EQ(Has("gems"), 140);

    auto request = From<PurchaseStoreEntryRequest>(SignIn("other"));
    request.StoreEntry = Get<StoreEntryData>("for-money");
    // A transaction belongs to the account that used it first, so another player can't present it,
    // even with a fitting receipt.
    request.TransactionId = "1";
    request.IAPReceipt = "local:gems.few:1";
    EXPECT_EQ(Ask(PURCHASE_STORE_ENTRY, request), "409 Another guild has had that");
}

TEST_F(StoreCallsTest, WhatLiesInAStoreIsSoldOnceForThePriceThatItShows) {
    using enum RotatingStoreType;
    EXPECT_EQ(BuySlot(ItemShop, 0), "silver 3");
    EXPECT_EQ(BuySlot(ItemShop, 1), "echoes 4");
    EXPECT_EQ(BuySlot(ShardShop, 0), "cid 4");
    EXPECT_FALSE(Hero("cid").IsUnlocked);
    EXPECT_EQ(BuySlot(ShardShop, 1), "ann 4");
    EXPECT_EQ(Format("{0} {1}", Has("gold"), Has("gems")), "890 84");
    // Sold, locked and gone wares have their own refusals, and so do a store that doesn't exist
    // and an event that isn't named.
    const std::pair<std::string, const char*> REFUSED[] = {{Slot(ItemShop, 1), "409 That is sold"},
                                                           {Slot(ItemShop, 2), "403 That isn't unlocked yet"},
                                                           {Slot(ItemShop, 3), "404 The store doesn't have that any more"},
                                                           {Slot(AllianceShop, 0), "403 That isn't unlocked yet"},
                                                           {Slot(RotatingStoreType(77), 0), "404 That store is closed"},
                                                           {Slot(Event, 0), "404 There is no such event"}};
    for (auto& [slot, why] : REFUSED)
        EXPECT_EQ(Refused(PURCHASE_ROTATING_STORE_ITEM, slot), why) << slot;

    // Opens slot 2, which was refused as locked just before.
    Buy("first-step");
    // Copied before the purchase, because the account that it is read from changes with it.
    const Mod shown = Cloned(*Me().StoreInfo->ItemShop.StoreItems[2]->Item._unrolledModData);
    BuySlot(ItemShop, 2);
    EXPECT_EQ(ToJson(Me().Mods->AllMods.back()->SubStats), ToJson(shown.SubStats)) << "the very stone that was shown";
}

TEST_F(StoreCallsTest, StoresChangeAtTheirHoursOrForAPrice) {
    const std::string paid = R"("PlayerRefresh": true)";
    auto sold = [&] { return std::ranges::count_if(Me().StoreInfo->ItemShop.StoreItems, &RotatingStoreItem::Purchased); };
    BuySlot(RotatingStoreType::ItemShop, 0);
    BuySlot(RotatingStoreType::ShardShop, 0);
    // Without PlayerRefresh nothing but wares that are due change, so the sold one stays sold.
    Do(REFRESH_ROTATING_STORE, "");
    EXPECT_EQ(sold(), 1);
    // The second and the third refresh take 25 gems each: 81 - 56 and 56 - 31.
    for (int gems : {81, 56, 31}) {
        Do(REFRESH_ROTATING_STORE, paid);
        EXPECT_EQ(Has("gems"), gems) << "the last price repeats";
        EXPECT_EQ(sold(), 0);
    }
    EXPECT_EQ(Refused(REFRESH_ROTATING_STORE, paid + R"(, "StoreType": 1)"), "403 That store can't be hurried");

    BuySlot(RotatingStoreType::ItemShop, 0);
    Wait(0.25);  // at 18:00; new wares came at 16:00
    // The new wares are due but haven't been shown, so the call is still judged by the old ones,
    // where this slot is sold.
    EXPECT_EQ(Refused(PURCHASE_ROTATING_STORE_ITEM, Slot(RotatingStoreType::ItemShop, 0)), "409 That is sold")
        << "nobody buys what he hasn't seen";
    Edit([](Caller& player) { player.Account.AccountProgress.Edit().AccountLevel = 3; });
    EXPECT_EQ(Refused(PURCHASE_ROTATING_STORE_ITEM, Slot(RotatingStoreType::ItemShop, 0)), "409 That is sold")
        << "also when a feast begins with the call";
    EXPECT_EQ(Text(Do(PURCHASE_ROTATING_STORE_ITEM, Slot(RotatingStoreType::Event, 0) + R"(, "EventId": "fair")").Loot),
              "silver 3")
        << "which fills its own stall";
    Do(REFRESH_ROTATING_STORE, "");
    EXPECT_EQ(sold(), 0);
    Do(REFRESH_ROTATING_STORE, paid);
    // From 31 gems to 21: everything since then has cost 10 together, so the refresh is cheaper
    // again than the 25 of the last one.
    EXPECT_EQ(Has("gems"), 21);
    // The paid refresh has left this shop alone. After six more hours, at midnight, the plain call
    // renews it too.
    EXPECT_TRUE(Me().StoreInfo->RecruitShop.StoreItems[0]->Purchased);
    Wait(0.25);
    Do(REFRESH_ROTATING_STORE, "");
    EXPECT_FALSE(Me().StoreInfo->RecruitShop.StoreItems[0]->Purchased) << "nobody asks for the tavern by itself";
}

TEST_F(StoreCallsTest, ACodeGivesEachPlayerItsLootOnceWhileItIsValid) {
    // The doubled braces are Format's way to write single ones. The second argument goes in behind
    // the loot and has to bring its own leading comma.
    auto create = [&](const std::string& code, const std::string& more) {
        return Ask(
            "api/store/createredeemableloot", {},
            Format(
                R"({{"RedeemableLoot": {{"RedeemCode": "{0}", "Loot": [{{"_lootType": 2, "_data": {{"_guid": "gems"}}, "_amount": 3}}]{1}}}}})",
                code, more));
    };
    auto code = [](const std::string& text) { return R"("RedeemCode": ")" + text + "\""; };
    EXPECT_EQ(create("EELS-FOR-ALL", ""), R"({"Success":true})");
    // Codes that differ in case alone count as the same, so this one is taken. Claiming also
    // ignores the spaces around a code.
    EXPECT_EQ(create("eels-for-all", ""), R"({"Success":false})");
    // Created as already used up: one redemption allowed and one counted.
    create("ONE-ONLY", R"(, "MaxRedemptions": 1, "TotalRedemptions": 1)");
    create("OLD", R"(, "ExpirationDate": 5)");
    EXPECT_EQ(Text(Do(CLAIM_REDEEM_CODE, code(" Eels-for-all ")).Loot), "gems 3");
    EXPECT_EQ(Has("gems"), 103);
    for (auto [text, why] : {std::pair{"EELS-FOR-ALL", "409 You have had that already"},
                             {"ONE-ONLY", "403 That code is used up"},
                             {"OLD", "403 That code is out of date"},
                             {"", "404 Nobody knows that code"}})
        EXPECT_EQ(Refused(CLAIM_REDEEM_CODE, code(text)), why);
}

TEST_F(StoreCallsTest, AfterAClockThatRanAheadAnOfferIsOn) {
    Wait(10);
    Buy("first-step");  // opens it
    // The offer now starts ten days in the future by the corrected clock, and it must be for sale
    // all the same.
    Wait(-10);
    SignIn();
    Buy("for-a-while");
}

struct TavernTest : StoreCallsTest {
    TavernTest()
        : StoreCallsTest(Content::FolderBesideProgram() / "records") {}
};

TEST_F(TavernTest, AScrollForGemsAndItsUseAreOneLook) {
    Give({Loot(LootType::Currency, 150, "gems")});
    for (const char* entry : {"hire-the-crier", "post-a-notice"})
        Buy(entry);
    // Two purchases, but a progress of one.
    EXPECT_EQ(Me().AchievementInfo->Achievements.Find("next-rounds-yours")->Progress, std::vector{1});
}
