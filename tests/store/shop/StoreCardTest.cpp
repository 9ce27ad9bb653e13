/*
 * Checks what a store card makes of its entry: where a tap on the purchase button leads, which
 * deadline its timer names and how it lists a chain of steps. The tests change a catalogue entry
 * or the account before Initialize and then read the controls by name. The fixture puts a counter
 * in place of the money screen's opening, so a tap can be judged by Led.
 */
#include "store/shop/StoreCard.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/events/ScheduledEventData.h"
#include "model/store/StoreEntryData.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/content/AdvancedScreenTest.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Screens.h"

struct StoreCardTest : AdvancedScreenTest {
    StoreCardTest() {
        // The lambda holds this, so the destructor has to put the old screen back before the
        // fixture is gone.
        Screens::BuyCurrency.Open = [this](CurrencyData*) { Led++; };
    }
    ~StoreCardTest() override { Screens::BuyCurrency = Before; }
    StoreEntryData* Entry(const char* id) { return Catalogue.Get<StoreEntryData>(id); }

    // Set before the constructor's body runs, so it still holds the untouched screen.
    const decltype(Screens::BuyCurrency) Before = Screens::BuyCurrency;
    int Led = 0;
};

TEST_F(StoreCardTest, ATapOnADisabledButtonLeadsToMoneyAndEndsWithItsBundle) {
    Change([](UserAccount& account) { account.Currencies.Edit().Items["gems"] = 0; });
    Entry("buy-gold-chest")->_disableButtonIfCantAfford = true;
    auto& card = Show<StoreCard>();
    card.Initialize(Entry("buy-gold-chest"));
    EXPECT_FALSE(Robot::At<Button>("PurchaseButton").Interactable());
    Robot::Tap("PurchaseButton");
    EXPECT_EQ(Led, 1);

    StoreEntryData& soldOut = *Entry("buy-gold-sack");
    // Three bought against a limit of three is sold out, so the tap must leave Led at 1.
    soldOut._purchaseLimit = 3;
    Change([](UserAccount& account) { account.AccountProgress.Edit().StorePacksPurchased["buy-gold-sack"] = 3; });
    card.Initialize(&soldOut);
    Robot::Tap("PurchaseButton");
    EXPECT_EQ(Led, 1);
    EXPECT_EQ(TextAt("PurchaseButton/_text"), "95");
}

TEST_F(StoreCardTest, ACardOfAnEventLeavesWithItIfThatEndsBeforeItsLimitIsReset) {
    StoreEntryData& mug = *Entry("buy-own-mug");
    auto& card = Show<StoreCard>();
    auto countdown = [&](double hours) {
        mug._showIfEventActive->_scheduleEndType = ScheduleEndType::Date;
        // Half an hour is 1800 seconds and reads as 30m. An end 40 days away lies beyond the
        // reset, so the timer names the reset instead.
        mug._showIfEventActive->_endDate = UnixTimeUtility::Now() + hours * 3600;
        card.Initialize(&mug);
        return TextAt("_resetTimerText");
    };
    EXPECT_EQ(countdown(0.5), "Expires in: 30m");
    EXPECT_TRUE(countdown(24 * 40).starts_with("Reset In: ")) << TextAt("_resetTimerText");
}

TEST_F(StoreCardTest, StepsThatUnlockOneAnotherInARingAreShownOnceEach) {
    std::swap(Entry("packing-provisions")->_unlock, Entry("packing-a-friend")->_unlock);
    // There is room for three steps and two are expected, so a step listed twice would show as a
    // third.
    Show<StoreCard>("<StoreCard><StoreCardStepupElement id='_stepupList'/><StoreCardStepupElement id='_stepupList'/>"
                    "<StoreCardStepupElement id='_stepupList'/></StoreCard>")
        .Initialize(Entry("packing-lessons"));
    EXPECT_EQ(CountShown("_stepupList"), 2);
}
