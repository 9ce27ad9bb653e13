/*
 * Plays the shop as a customer does, on an account and a server that the tests steer by moving the
 * clock, editing the stored account, and slowing, refusing or cutting requests by their path.
 * Plain purchases go through Trade, which compares the holdings before and after. The tests of
 * outdated wares begin with ShowOldWares, disturb the traffic, tap through BuyOldWare, and then
 * expect either a notice with nothing paid or the reward that was seen. What is changed on the
 * server has to be fetched by a restart or a refresh before the screens can show it.
 */
#include "engine/base/Clone.h"
#include "engine/device/Device.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/RotatingStoreInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/characters/Character.h"
#include "model/characters/ModInventory.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/events/ScheduledEventData.h"
#include "model/loot/IItemData.h"
#include "model/net/StoreRequests.h"
#include "model/store/StoreGlobalsData.h"
#include "model/store/StoreUtility.h"
#include "rewards/RewardCard.h"
#include "server/GameServer.h"
#include "store/shop/RotatingStoreItemCard.h"
#include "store/shop/StoreItems.h"
#include "store/shop/StoreSubTab.h"
#include "tests/store/StoreTest.h"
#include "ui/controls/QLVPurchaseButton.h"

/// Everything is bought by taps. What is shown is what the account gains, and what is asked is what it pays.
struct ShopTest : StoreTest {
    using Goods = std::map<std::string, int>;

    // Flattens currencies, materials, energy, hero shards, stones and training experience into one
    // map, so that a single comparison finds a wrong payment as well as a wrong gain, wherever it
    // lands.
    static Goods Holdings() {
        Goods goods;
        for (auto* inventory : {&Account().Currencies, &Account().CraftItems})
            for (auto& [id, amount] : (*inventory)->Items)
                goods[id] = amount;
        for (const EnergyData* energy : AllRecords<EnergyData>())
            goods[energy->_guid] = ServiceLocator::Get<AccountManager>()->GetEnergyAmount(energy);
        for (auto& hero : *Account().Characters)
            goods[hero->UnitDataID] = hero->ShardProgress;
        // Stones are counted by kind: two with the same ModDataId make an amount of 2.
        for (auto& stone : Account().Mods->AllMods)
            goods[stone->ModDataId]++;
        goods[""] = Account().TrainingXPInfo->TrainingXP;
        // An item held at zero and one that is missing must compare equal.
        std::erase_if(goods, [](auto& entry) { return entry.second == 0; });
        return goods;
    }

    /// Taps a button with a price, agrees to pay it, and takes what is shown.
    void Trade(const std::string& button) {
        SCOPED_TRACE(button);
        // Taken before the tap. The price is subtracted from this copy and the loot of the reward
        // cards is added, so the expectation comes from what the screen says and not from the
        // store's records.
        Goods expected = Holdings();
        const auto& price = Robot::At<QLVPurchaseButton>(button);
        if (price.ItemData())
            expected[price.ItemData()->Guid()] -= price.Amount();
        Robot::Tap(button);
        // Asked again and again because a purchase may or may not need a confirmation, and either
        // panel can be the one that comes. A failed assertion leaves only this method, so callers
        // go on after it.
        ASSERT_TRUE(WaitUntil([] {
            for (const char* yes : {"ConfirmYesNoPanel/_yesButton", "ConfirmGemSpendPanel/_confirmButton"})
                if (Robot::CanTap(yes)) {
                    Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());  // as when another store has new wares
                    Robot::Tap(yes);
                }
            return Robot::CanTap("RewardPanel/_closeButton/Box");
        })) << Player::Sees();
        for (const RewardCard* card : Robot::At("RewardPanel").Owner().GetAllInChildren<RewardCard>())
            expected[card->Loot()._data._guid] += card->Loot()._amount;
        // Paying 10 of 10 leaves an entry of 0, which Holdings() would have dropped.
        std::erase_if(expected, [](auto& entry) { return entry.second == 0; });
        EXPECT_EQ(Holdings(), expected);
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("RotatingStorePanel/_backButton"); })) << Player::Sees();
    }
    void TradeBundle(const std::string& bundle) {
        Show(bundle);
        Trade(bundle + "/PurchaseButton");
    }
    /// All that can be had in a rotating store, in the order in which it lies there.
    int TradeAllSlots(const RotatingStoreData& store) {
        Screens::StoreTab(&store);
        int bought = 0;
        while (true) {
            // The cards are looked up afresh in each round, since a purchase can change which of
            // them may still be bought.
            Robot::Settle();
            std::string next;
            // All cards that can still be bought get the name "next", and the others lose it. With
            // the last one sold, the name stays empty and the loop ends.
            for (RotatingStoreItemCard* card : Canvas::Screen().Owner().GetAllInChildren<RotatingStoreItemCard>())
                if (auto* button = card->Owner().GetInChildren<QLVPurchaseButton>(); button && button->Interactable())
                    card->Owner().SetName(next = "next");
                else
                    card->Owner().SetName("other");
            // Without the look at HasFailure, a trade that fails would leave its card on sale and
            // this loop would try it forever.
            if (next.empty() || testing::Test::HasFailure())
                return bought;
            if (auto* shelf = Robot::At("next").Owner().GetInParents<Scroll>())  // the tavern's doesn't scroll
                shelf->ScrollToCenter(Robot::At("next"));
            // The scrolling has to come to rest before the button is tapped.
            Robot::Settle();
            Trade("next/_purchaseButton");
            bought++;
        }
    }
    static const StoreGlobalsData& Stores() { return *Records().Get<StoreGlobalsData>(); }
    /// On the server, with so many echoes in each place.
    void FillItemShop(int echoes) {
        ChangeOnServer(Account().Id, [=](UserAccount& account) {
            for (Shared<RotatingStoreItem>& item : account.StoreInfo.Edit().ItemShop.StoreItems) {
                // The items are shared, so each one is cloned, changed and put back. Writing into
                // the old one would also change it for whoever else holds it.
                const auto ware = std::make_shared<RotatingStoreItem>(Cloned(*item));
                ware->Item = {LootType::Currency, echoes, Records().Get<CurrencyData>("echoes")};
                item = ware;
            }
        });
    }
    /// The shop at noon. All that lies there are seven echoes, as never again, and one that can be had is named "old".
    void ShowOldWares() {
        Clock::Set(1'772'452'800);
        // The first restart brings the account to noon, and the second fetches what FillItemShop
        // has changed on the server in between.
        Restart();
        FillItemShop(7);
        Restart();
        Screens::StoreTab(&Stores()._rotatingItemShop);
        Robot::Settle();
        for (RotatingStoreItemCard* card : Canvas::Screen().Owner().GetAllInChildren<RotatingStoreItemCard>())
            if (card->Owner().GetInChildren<QLVPurchaseButton>()->Interactable())
                card->Owner().SetName("old");
        Robot::At("old").Owner().GetInParents<Scroll>()->ScrollToCenter(Robot::At("old"));
        Robot::Run(1);
        // Empties the list of calls, so that HasAsked later sees just what follows from here.
        Servers.TakeCalls();
    }
    /// Also when asked whether he wants it.
    void BuyOldWare() {
        Robot::Tap("old/_purchaseButton");
        // Returns as soon as the game waits or complains, not when the purchase is finished. That
        // lets a test lift its fault while the purchase still hangs.
        ASSERT_TRUE(WaitUntil([] {
            for (const char* yes : {"ConfirmYesNoPanel/_yesButton", "ConfirmGemSpendPanel/_confirmButton"})
                if (Robot::CanTap(yes))
                    Robot::Tap(yes);
            return Robot::Find("WaitingPanel") || Robot::Find("ErrorStingerPanel/_text");
        })) << Player::Sees();
    }
    /// They are due, and there is no connection, also afterwards.
    void GiveUpOnNewWares() {
        // Without a number of times, the cut stays until the next Servers.Set. A purchase tried
        // right after this method therefore still finds no connection.
        Servers.Set({.What = Fault::CutLine, .Path = "/api/"});
        Clock::Set(Clock::Now() + UNTIL_THE_AFTERNOONS_WARES);
        ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
        Robot::Tap("NetworkRetryPanel/_closeButton");
        Robot::Run(1);
    }
    /// It is done, but the answer gets lost, and he doesn't ask again. Then the account comes.
    void GiveUpOn(const char* path, const Action& act) {
        // Just one answer is lost, so the account that is fetched afterwards can get through.
        Servers.Set({.What = Fault::CutLine, .Path = path, .Times = 1});
        act();
        GiveUp();
        // Until the manager is no longer behind, the client doesn't know what the lost request has
        // done on the server.
        ASSERT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->IsBehind(); }));
        Robot::Settle();
    }
    static void GiveUp() {
        // Closing the question whether to try again leads to an error box, which must be answered
        // too before the store can be tapped again.
        ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton")) << Player::Sees();
        Robot::Tap("NetworkRetryPanel/_closeButton");
        EXPECT_EQ(WaitForBox(), "Error | The connection was lost.");
        Robot::Tap("MessageBoxPanel/_okButton");
        EXPECT_TRUE(TookError("Network Error"));
    }
    static void PayForNewWares() {
        // Doesn't wait for the outcome, because some tests lose or delay the answer. Those that
        // need the new wares wait for the gems to drop.
        Robot::Tap("RotatingStorePanel/_refreshButton");
        Robot::Settle();
        Robot::Tap("ConfirmGemSpendPanel/_confirmButton");
    }
    bool HasAsked(const char* path) {
        // Taking the calls also removes them, those to other paths included. A second question
        // sees only what was sent since the first.
        return std::ranges::any_of(Servers.TakeCalls(), [&](const std::string& call) { return call.find(path) != call.npos; });
    }
    void ExpectNothingBought(const Goods& before, const std::string& notice) {
        // The notice has to come first, as it shows that the purchase is decided. Before that, a
        // missing request and unchanged holdings would prove nothing.
        ASSERT_TRUE(WaitUntil([] { return Robot::Find("ErrorStingerPanel/_text"); })) << Player::Sees();
        EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), notice);
        EXPECT_FALSE(HasAsked("purchaserotatingstoreitem"));
        EXPECT_EQ(Holdings(), before);
    }
    // Four hours are 14,400 seconds, which leads from the noon of ShowOldWares to 16:00 UTC.
    static constexpr int UNTIL_THE_AFTERNOONS_WARES = 4 * 3600;
    /// The name of the store that is open.
    static std::string ShownStore() {
        Robot::Settle();
        for (StoreSubTab* subTab : Robot::At("RotatingStorePanel").Owner().GetAllInChildren<StoreSubTab>())
            if (subTab->IsSelected())
                return subTab->Data()->DisplayName();
        return "none";
    }
};

TEST_F(ShopTest, EveryWayLeadsToItsStoreAndBack) {
    // Pairs each way into the shop with the store that must be open at its end. Several ways lead
    // to the same store, as an entry or a currency picks the tab on which it is sold.
    const std::pair<Action, const char*> WAYS[] = {
        {[] { Robot::Tap("HomePanel/_storeButton"); }, "Today's Offers"},
        {[] { Screens::StoreSpecials(); }, "Today's Offers"},
        {[] { Screens::StoreEntry(nullptr); }, "Today's Offers"},
        {[] { Screens::StoreEntry(Records().Get<StoreEntryData>("buy-gold-sack")); }, "Gems and Gold"},
        {[] { Screens::StoreBundles(Records().Get<CurrencyData>("moonsilk")); }, "The Tailor"},
        {[] { Screens::StoreXPBundles(); }, "Drill Yard"},
        {[] { Screens::StoreTab(&Stores()._recruitTavern); }, "The Drowned Rat"},
        {[] {
             Screens::BuyCurrency(Records().Get<CurrencyData>("gems"));
             Robot::Settle();
             Robot::Tap("BuyCurrencyPanel/_goButton");
         },
         "Gems and Gold"}};
    for (auto& [go, store] : WAYS) {
        go();
        EXPECT_EQ(ShownStore(), store);
        // Every row starts from home, so leaving must work before the next way is tried.
        Robot::PressKey(Key::Escape);
        EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
    }
}

TEST_F(ShopTest, AFairsStallSellsItsWaresAndRemembersWhatIsSold) {
    Clock::Set(1'772'452'800);  // 2 March 2026
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        // Set on the server before the restart: the level, and 600 lanterns with which the stall's
        // wares are paid.
        account.AccountProgress.Edit().AccountLevel = 7;
        account.Currencies.Edit().Items["wisp-lanterns"] = 600;
    });
    Restart();
    const RotatingStoreData& stall = Records().Get<ScheduledEventData>("lantern-night")->_rotatingEventStore;
    Screens::StoreTab(&stall);
    Robot::Settle();
    EXPECT_FALSE(Robot::Find("RotatingStorePanel/_purchasedParent"));
    // Bought straight from the manager, without the stall's buttons, to see that the open panel
    // notices purchases made elsewhere. It also uses up slot 0, so three are left for
    // TradeAllSlots.
    ASSERT_TRUE(Await(ServiceLocator::Get<AccountManager>()->PurchaseRotatingStoreItem(stall._storeType, 0, "lantern-night")));
    Robot::Settle();
    EXPECT_TRUE(Robot::Find("RotatingStorePanel/_purchasedParent")) << "also what was bought from an item's sources";
    EXPECT_EQ(TradeAllSlots(stall), 3);
    EXPECT_EQ(ShownStore(), "Lantern Fair");
    EXPECT_FALSE(Robot::Find("RotatingStorePanel/_refreshButton"));
}

TEST_F(ShopTest, EachKindOfCardIsWorthItsPriceAndLeadsToTheNextStep) {
    // Every bundle goes through Trade, so cards paid with different things are held to the same
    // rule: the holdings change by the price and the loot shown, and by nothing else.
    for (const char* bundle : {"on-the-house", "for-a-long-night", "buy-smithy-crate", "buy-gold-purse", "buy-moonsilk-spool",
                               "buy-morning-drill", "packing-provisions", "packing-lessons", "packing-a-friend"})
        TradeBundle(bundle);
    Show("on-the-house");
    // A bundle that is used up can stay on its shelf as purchased, as this one does, or disappear,
    // as "packing-a-friend" does.
    EXPECT_FALSE(Robot::At<Button>("on-the-house/PurchaseButton").Interactable());
    EXPECT_EQ(TextAt("on-the-house/_limitGroup"), "Purchased");
    EXPECT_FALSE(Robot::Find("packing-a-friend"));

    Clock::Set(Clock::Now() + 86'400);
    EXPECT_TRUE(WaitUntil([] {
        // Collected again at each try, since the new day may rebuild the cards. Some cards have no
        // entry, hence the check before its id is read.
        const auto cards = Robot::At("RotatingStorePanel").Owner().GetAllInChildren<StoreCard>();
        return std::ranges::any_of(cards, [](StoreCard* card) {
            return card->StoreEntry() && card->StoreEntry()->_guid == "on-the-house" &&
                   card->Owner().GetInChildren<QLVPurchaseButton>()->Interactable();
        });
    })) << "the new day has come while he looks";
}

TEST_F(ShopTest, AnAccountThatComesLeavesTheBundlesWhereTheyWere) {
    // Gives the centre of a bundle's card on the screen, or an empty Vec2 if there is no such
    // card. The short run lets scrolling finish before the place is read.
    const auto place = [](const char* bundle = "buy-gold-chest") {
        Robot::Run(1);
        for (StoreCard* card : Canvas::Screen().Owner().GetAllInChildren<StoreCard>())
            if (card->StoreEntry() && card->StoreEntry()->_guid == bundle)
                return card->Owner().Get<Widget>()->Place().Center();
        return Vec2();
    };
    Screens::StoreEntry(Records().Get<StoreEntryData>("buy-gem-handful"));
    const Vec2 atFirst = place();
    Screens::StoreEntry(Records().Get<StoreEntryData>("buy-gold-chest"));
    const Vec2 before = place();
    // Were both places equal, nothing would have scrolled, and the comparison after the refresh
    // would hold even if the list jumped back.
    EXPECT_NE(before, atFirst) << "the list is longer than the screen";
    Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    EXPECT_EQ(place(), before);

    Screens::StoreEntry(Records().Get<StoreEntryData>("buy-gem-coffer"));
    const Vec2 beforeOneGoes = place("buy-gem-coffer");
    // A level requirement of 99 takes the chest out of the list with the next account. The coffer
    // must then keep its place on the screen although the list has become shorter.
    Records().Get<StoreEntryData>("buy-gold-chest")->_accountLevelRequirement = 99;
    Await(ServiceLocator::Get<AccountManager>()->RefreshAccount());
    EXPECT_EQ(place(), Vec2());
    EXPECT_NEAR(place("buy-gem-coffer").x, beforeOneGoes.x, 0.1f) << "one behind it has gone";
}

TEST_F(ShopTest, EachSlotIsSoldOnceUntilNewWaresArePaidFor) {
    ChangeOnServer(Account().Id, [](UserAccount& account) {  // as after a change of the store's rules
        auto unknown = std::make_shared<RotatingStoreItem>();
        // No slot of the store has this index. The item must neither break the list nor count
        // among the six that are sold.
        unknown->ItemIndex = 99;
        account.StoreInfo.Edit().ItemShop.StoreItems.push_back(unknown);
    });
    Restart();
    EXPECT_EQ(TradeAllSlots(Stores()._rotatingItemShop), 6) << "six are locked";
    const int gems = Gems();
    PayForNewWares();
    // The first renewal costs 10 gems, and the button then asks 25 for the next one.
    ASSERT_TRUE(WaitUntil([&] { return Gems() == gems - 10; }));
    Robot::Settle();
    EXPECT_EQ(TextAt("RotatingStorePanel/_refreshButton/_text"), "25");
    EXPECT_EQ(TradeAllSlots(Stores()._rotatingItemShop), 6);
    EXPECT_EQ(TradeAllSlots(Stores()._recruitTavern), 4);
}

TEST_F(ShopTest, NewWaresWaitForThePurchaseOfAnOldOne) {
    Clock::Set(1'772'452'800);  // noon
    Restart();
    const RotatingStoreData& store = Stores()._rotatingItemShop;
    Screens::StoreTab(&store);
    Robot::Settle();
    // Refuses the first try only, so that the question whether to try again stays open while the
    // clock passes the renewal.
    Servers.Set({.What = Fault::Refused, .Path = "/api/store/purchaserotatingstoreitem", .Status = 503, .Times = 1});
    const auto ware = StoreItems::In(store, "").front();
    // Started without waiting for it, since it can't end before the question is answered further
    // down.
    Start(StoreItems::Buy(store._storeType, ware, StoreUtility::GetCostForStoreItem(Account(), store, ware->ItemIndex), ""));
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton"));
    // Five hours after noon is 17:00, an hour past the time at which new wares are due.
    Clock::Set(Clock::Now() + 5 * 3600);
    // Earlier calls are thrown away here, so the empty list after 15 seconds means that no renewal
    // was requested while the purchase was open.
    Servers.TakeCalls();
    Robot::Run(15);
    EXPECT_EQ(Servers.TakeCalls(), Texts()) << "or he would get what lies in that place now";
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("RotatingStorePanel/_backButton"); })) << Player::Sees();
    EXPECT_TRUE(WasRewarded());
    // With the purchase done, the renewal that was held back may go ahead, and the time until the
    // next one is positive again.
    EXPECT_TRUE(WaitUntil([&] { return StoreUtility::TimeUntilNextStoreRefresh(Account(), store) > 0; }));
    ForgetComplaints();
}

TEST_F(ShopTest, OverflowIsChangedIntoEchoesAndACodeIntoWhatItSays) {
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        auto hero = std::make_shared<Character>(Cloned(*account.UnlockedCharacters().front()));
        // At this tier the hero has no use for more shards, so his 12 are overflow. The panel
        // offers 60 echoes for them, five for each.
        hero->CurrentTier = 99;
        hero->ShardProgress = 12;
        for (auto& held : account.Characters.Edit())
            if (held->UnitDataID == hero->UnitDataID)
                held = hero;
    });
    Restart();
    Screens::StoreTab(&Stores()._rotatingExtraShardShop);
    ASSERT_TRUE(WaitFor("OverflowShardsPanel/_claimButton")) << Player::Sees();
    EXPECT_EQ(TextAt("OverflowShardsPanel/_sellAmountPreviewText"), "60");
    Robot::Tap("OverflowShardsPanel/_closeButton");
    // Tells the open store that it was updated, which must not bring back a panel that he has
    // closed. Leaving for another store and returning does.
    ServiceLocator::Get<AccountManager>()->OnRotatingStoreUpdated.Invoke();
    Robot::Settle();
    EXPECT_FALSE(Robot::Find("OverflowShardsPanel")) << "it comes only to who chooses this store";
    Screens::StoreTab(&Stores()._rotatingItemShop);
    Screens::StoreTab(&Stores()._rotatingExtraShardShop);
    Robot::Settle();
    // Holds the sale open long enough to see that the panel can't be closed meanwhile.
    Servers.Set({.What = Fault::Slow, .Path = "/api/inventory/sellitems", .Seconds = 60});
    Robot::Tap("OverflowShardsPanel/_claimButton");
    EXPECT_FALSE(Robot::CanTap("OverflowShardsPanel/_closeButton")) << "or he could come back and sell them twice";
    Servers.Set({});
    ASSERT_TRUE(PlayUntil([] { return Has("echoes") == 60 && Robot::CanTap("RotatingStorePanel/_backButton"); }));

    // A second server object on the same database file puts the code there, so the one that the
    // game talks to finds it.
    GameServer(Folder / "accounts.db")
        .Answer({.Path = "/api/store/createredeemableloot", .Body = R"({"RedeemableLoot": {"RedeemCode": "EELS",
                         "Loot": [{"_lootType": 2, "_data": {"_guid": "gems"}, "_amount": 7}]}})"});
    Screens::RedeemCode();
    Robot::Settle();
    EXPECT_FALSE(Robot::At<Button>("RedeemCodePanel/_confirmRedeemCodeButton").Interactable());
    const int gems = Gems();
    Robot::Type("RedeemCodePanel/_editRedeemCodeInputField", "eel");
    Robot::Tap("RedeemCodePanel/_confirmRedeemCodeButton");
    EXPECT_EQ(WaitForBox(), "Claim Error | 404: Nobody knows that code");
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Settle();
    // Typed after the "eel" that is still in the field. Together they make "eels", which is
    // accepted for "EELS", so small letters do as well.
    Robot::Type("RedeemCodePanel/_editRedeemCodeInputField", "s");
    Robot::Tap("RedeemCodePanel/_confirmRedeemCodeButton");
    ASSERT_TRUE(PlayUntil([&] { return Gems() == gems + 7 && !Robot::Find("RedeemCodePanel"); })) << Player::Sees();
    ForgetComplaints();
}

TEST_F(ShopTest, WhoBuysWhileTheWaresAreRenewedPaysForNoneThatHeHasntSeen) {
    ShowOldWares();
    const Goods before = Holdings();
    // The renewal is held for 1000 seconds, so the purchase falls between the request for new
    // wares and their arrival.
    Servers.Set({.What = Fault::Slow, .Path = "/api/store/refreshrotatingstore", .Seconds = 1000});
    Clock::Set(Clock::Now() + UNTIL_THE_AFTERNOONS_WARES);
    // The renewal must be on its way before the tap, or this would test a purchase from a list
    // that is still valid.
    ASSERT_TRUE(WaitUntil([&] { return HasAsked("refreshrotatingstore"); }));
    BuyOldWare();
    Servers.Set({});
    ExpectNothingBought(before, "The store doesn't have that any more.");
}

TEST_F(ShopTest, WhoGaveUpAskingForNewWaresBuysNoneByTheOldList) {
    ShowOldWares();
    const Goods before = Holdings();
    GiveUpOnNewWares();
    BuyOldWare();
    ExpectNothingBought(before, "The connection was lost.");

    // Lets the first notice go away. BuyOldWare and ExpectNothingBought would otherwise take it
    // for the second one.
    Robot::Run(3);
    // Replaces the cut line by a slow one: he can be reached again, but his account isn't there
    // yet. The purchase has to wait for it and then finds the old ware gone.
    Servers.Set({.What = Fault::Slow, .Path = "/api/auth/login", .Seconds = 1000});
    BuyOldWare();
    Servers.Set({});
    ExpectNothingBought(before, "The store doesn't have that any more.");
    ForgetComplaints();
}

TEST_F(ShopTest, NobodyPaysForNewWaresThatHaveComeUnheard) {
    ShowOldWares();
    const Goods before = Holdings();
    GiveUpOnNewWares();
    // The wares have been due since the clock moved, but the client hasn't heard of them. While
    // the account is held back, he agrees to pay for a renewal of the old list, and this must cost
    // nothing.
    Servers.Set({.What = Fault::Slow, .Path = "/api/auth/login", .Seconds = 1000});
    PayForNewWares();
    Servers.Set({});
    ASSERT_TRUE(WaitUntil([] { return !Robot::Find("WaitingPanel"); }));
    Robot::Settle();
    EXPECT_EQ(Holdings(), before);
    ForgetComplaints();
}

TEST_F(ShopTest, WhoComesBackWhenTheWaresHaveChangedBuysNoneBeforeHisAccountHasCome) {
    ShowOldWares();
    const Goods before = Holdings();
    Servers.Set({.What = Fault::Slow, .Path = "/api/auth/login", .Seconds = 1000});
    // The time passes while the game is paused, so it learns of the new wares through the login on
    // its return and not through a renewal of its own.
    Device::SetPaused(true);
    Clock::Set(Clock::Now() + UNTIL_THE_AFTERNOONS_WARES);
    Device::SetPaused(false);
    ASSERT_TRUE(WaitUntil([&] { return HasAsked("auth/login"); }));
    BuyOldWare();
    Servers.Set({});
    ExpectNothingBought(before, "The store doesn't have that any more.");
}

TEST_F(ShopTest, APurchaseWaitsForTheLastOfTwoAccountsThatAreOnTheirWay) {
    const Fault slow{.What = Fault::Slow, .Path = "/api/auth/login", .Seconds = 1000};
    ShowOldWares();
    const Goods before = Holdings();
    auto* accounts = ServiceLocator::Get<AccountManager>();
    Servers.Set(slow);
    // The first account is asked for while the shop still holds seven echoes. The second is asked
    // for after the change to eight, so only the second one tells that the old ware is gone.
    Start(accounts->RefreshAccount());
    ASSERT_TRUE(WaitUntil([&] { return HasAsked("auth/login"); }));
    FillItemShop(8);
    // Read before the first account is let through. The higher count afterwards proves that it has
    // arrived, while the second is still held by the new fault.
    const int changes = accounts->Changes();
    Servers.Set(slow);  // the first one comes
    Start(accounts->RefreshAccount());
    ASSERT_TRUE(WaitUntil([&] { return accounts->Changes() > changes; }));
    BuyOldWare();
    Servers.Set({});
    ExpectNothingBought(before, "The store doesn't have that any more.");
}

TEST_F(ShopTest, WhatHisOwnLostTryHasBoughtIsPaidOnceAndShown) {
    ShowOldWares();
    const Goods before = Holdings();
    // The purchase reaches the server and only its answer is lost. The client can't know this, so
    // its holdings stay as they were until it hears from the server again.
    Servers.Set({.What = Fault::CutLine, .Path = "/api/"});
    BuyOldWare();
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    Robot::Tap("NetworkRetryPanel/_closeButton");
    EXPECT_EQ(WaitForBox(), "Error | The connection was lost.");
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(1);
    EXPECT_EQ(Holdings(), before);
    Servers.Set({.What = Fault::Slow, .Path = "/api/auth/login", .Seconds = 0.5});
    BuyOldWare();
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    Restart();
    // Read after a restart, so it is the server's count: 7 echoes, where a second purchase would
    // have made 14.
    EXPECT_EQ(Has("echoes"), 7);
    ForgetComplaints();
}

TEST_F(ShopTest, WhoIsAskedAboutAPurchaseAndComesBackLaterGetsWhatHeHasSeen) {
    ShowOldWares();
    // Here the purchase was begun before the wares changed and is still in question when he
    // returns. Trying again must bring the seven echoes he agreed to, not what lies in that place
    // now.
    Servers.Set({.What = Fault::Refused, .Path = "/api/store/purchaserotatingstoreitem", .Status = 503, .Times = 1});
    BuyOldWare();
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton"));
    Device::SetPaused(true);
    Clock::Set(Clock::Now() + UNTIL_THE_AFTERNOONS_WARES);
    Device::SetPaused(false);
    Robot::Run(5);
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    EXPECT_EQ(Has("echoes"), 7);
    ForgetComplaints();
}

TEST_F(ShopTest, WhoGaveUpOnAPurchaseBuysTheNextWareInItsPlace) {
    ShowOldWares();
    GiveUpOn("/api/store/purchaserotatingstoreitem", [&] { BuyOldWare(); });
    const RotatingStoreData& store = Stores()._rotatingItemShop;
    auto wares = StoreItems::In(store, "");
    // The purchase that was given up has still marked its slot as sold, and that is how the place
    // is found. If none were marked, this would be the size of the list and at() would throw.
    const auto place = std::ranges::find_if(wares, &RotatingStoreItem::Purchased) - wares.begin();
    const int gems = Gems();
    PayForNewWares();
    ASSERT_TRUE(WaitUntil([&] { return Gems() == gems - 10; }));
    wares = StoreItems::In(store, "");
    const auto& ware = wares.at(size_t(place));
    // It has the same store and the same place as the purchase he gave up. It must count as a new
    // one, and not be answered with the result of the old.
    Start(StoreItems::Buy(store._storeType, ware, StoreUtility::GetCostForStoreItem(Account(), store, ware->ItemIndex), ""));
    ASSERT_TRUE(WaitFor("RewardPanel/_closeButton/Box")) << Player::Sees();
    EXPECT_TRUE(StoreItems::In(store, "").at(size_t(place))->Purchased);
}

TEST_F(ShopTest, WhoGaveUpOnNewWaresGetsTheNextOnesThatHePaysFor) {
    ShowOldWares();
    const int gems = Gems();
    GiveUpOn("/api/store/refreshrotatingstore", PayForNewWares);
    EXPECT_EQ(Gems(), gems - 10);
    PayForNewWares();
    // The renewal he gave up was carried out for 10 gems, so the next is the second one and costs
    // 25: 35 in all.
    EXPECT_TRUE(WaitUntil([&] { return Gems() == gems - 10 - 25; }));
}

TEST_F(ShopTest, WhoIsAskedAgainWhileHisAccountComesPaysForNewWaresOnce) {
    ShowOldWares();
    const int gems = Gems();
    Servers.Set({.What = Fault::CutLine, .Path = "/api/"});
    PayForNewWares();
    GiveUp();
    Robot::Run(0.5f);
    // The question is opened while the account is still behind, so it names the price of a renewal
    // that has in fact been paid for already.
    Robot::Tap("RotatingStorePanel/_refreshButton");
    Robot::Run(0.5f);
    ASSERT_TRUE(Robot::CanTap("ConfirmGemSpendPanel/_confirmButton"));
    Servers.Set({});
    // Once the account has come, the question must close by itself. Confirming it would buy a
    // second renewal, which he never meant to pay for.
    ASSERT_TRUE(WaitUntil([] { return !ServiceLocator::Get<AccountManager>()->IsBehind(); }));
    Robot::Run(0.5f);
    EXPECT_FALSE(Robot::Find("ConfirmGemSpendPanel")) << "they have come, and the next ones cost more";
    EXPECT_EQ(Gems(), gems - 10);
    ForgetComplaints();
}

TEST_F(ShopTest, WhoIsAskedUntilTheNextDayPaysNoHigherPriceThanHeWasTold) {
    Clock::Set(1'772'452'800);
    Restart();
    ChangeOnServer(Account().Id, [](UserAccount& account) {
        for (Shared<RotatingStoreItem>& round : account.StoreInfo.Edit().RecruitShop.StoreItems) {
            const auto ware = std::make_shared<RotatingStoreItem>(Cloned(*round));
            // With two rounds already sold, one that is left costs 80. The test looks for that
            // price to find its card.
            ware->Purchased = ware->ItemIndex == 1 || ware->ItemIndex == 2;
            round = ware;
        }
    });
    Restart();
    Screens::StoreTab(&Stores()._recruitTavern);
    Robot::Settle();
    const int gems = Gems();
    for (RotatingStoreItemCard* card : Canvas::Screen().Owner().GetAllInChildren<RotatingStoreItemCard>())
        if (auto* button = card->Owner().GetInChildren<QLVPurchaseButton>(); button->Interactable() && button->Amount() == 80)
            card->Owner().SetName("round");
    Robot::Tap("round/_purchaseButton");
    Robot::Settle();
    EXPECT_EQ(TextAt("ConfirmGemSpendPanel/_confirmButton/_text"), "80");
    Clock::Set(Clock::Now() + 86'400);
    // The new day makes the rounds available again, and with that the price changes while the
    // question still says 80.
    ASSERT_TRUE(WaitUntil([] { return !Account().StoreInfo->RecruitShop.StoreItems.at(1)->Purchased; }));
    Robot::Tap("ConfirmGemSpendPanel/_confirmButton");
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("ErrorStingerPanel/_text") || Robot::Find("RewardPanel"); }));
    // The gems are compared with the amount before the question, so neither the old price nor the
    // new one may have been taken.
    EXPECT_EQ(Gems(), gems);
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "It has another price now.");
}
