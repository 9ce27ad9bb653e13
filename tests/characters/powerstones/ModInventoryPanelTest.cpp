/*
 * Plays through the bag of all stones: locking, selling singly or in batches, fusing and
 * enhancing. Much of it is about timing: the server is made slow, refuses or loses its answer, and
 * the list, the marks and the selected stone must still agree with the account afterwards.
 * Servers.Set with a Fault starts such a phase, and Servers.Set({}) ends it so that the held reply
 * can arrive.
 */
#include "characters/powerstones/ModFusePanel.h"
#include "model/characters/Character.h"
#include "model/characters/ModData.h"
#include "model/data/Records.h"
#include "tests/characters/powerstones/StonesTest.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

using Ids = std::vector<int>;
using ModInventoryPanelTest = StonesTest;

TEST_F(ModInventoryPanelTest, OnlyFreeStonesAreSoldForWhatWasAsked) {
    const int gold = Held("gold");
    Play({"bag", "#3", "_lockButton"});
    ASSERT_TRUE(WaitUntil([] { return Stone(3)->Locked; }));
    EXPECT_EQ(TextAt("_lockButton/_text"), "Unlock");
    EXPECT_FALSE(Robot::At<Button>("_sellButton").Interactable());

    // Stone 9 is worn and 3 was just locked, so neither takes a mark. Stone 2 does, adding all
    // brings in 4, 5, 6, 7 and 8, and the tap on 7 takes its mark off again: 6 - 1 = 5.
    Play({"_batchSellChangeStateButton", "#9", "#3", "#2", "_batchSellAddAllButton", "#7"});
    EXPECT_EQ(TextAt("_batchSellCountText"), "5/50");
    Play({"_batchSellButton"});
    EXPECT_EQ(TextAt("ConfirmYesNoPanel/_message"), "Sell 5 Powerstones for 1,500 coin?");
    Play({"_yesButton"});
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("RewardPanel"); }));
    EXPECT_EQ(Held("gold"), gold + 1500);
    // Twelve stones less the five sold: what stays is the worn 9 to 12, the locked 1 and 3, and
    // the unmarked 7.
    EXPECT_EQ(Listed(), (Ids{10, 9, 12, 7, 1, 3, 11}));
    EXPECT_EQ(TextAt("_inventoryCountText"), "7/200");
}

TEST_F(ModInventoryPanelTest, ALateReplyLeavesWhatIsSelectedOrMarkedByThen) {
    // Slowly sends the request whose reply is held back, and Meanwhile moves the player on before
    // it arrives. Place and Text say what has to be on screen after the reply has landed.
    const struct {
        const char* Path;
        Texts Slowly, Meanwhile;
        bool (*IsDone)();
        const char *Place, *Text;
    } CASES[] = {
        {"/api/character/lockmod", {"#1", "_lockButton"}, {"#3"}, [] { return !Stone(1)->Locked; }, "_modName", "Tier 1 Square"},
        {"/api/character/unequipmod",
         {"#9", "_equipButton", "_confirmButton"},
         {"_batchSellChangeStateButton", "#4"},
         [] { return Stone(9)->CharacterEquipped.empty(); },
         "_batchSellCountText",
         "1/50"}};
    Play({"bag"});
    // The cases run in one open bag, so the second starts from what the first left behind, with
    // stone 1 unlocked.
    for (auto& [path, slowly, meanwhile, isDone, place, text] : CASES) {
        Servers.Set({.What = Fault::Slow, .Path = path, .Seconds = 60});
        Play(slowly);
        Play(meanwhile);
        Servers.Set({});
        ASSERT_TRUE(WaitUntil(isDone)) << path;
        // Gives the panel time to react to the reply; without it the text could be read before a
        // wrong redraw happens.
        Robot::Run(0.3f);
        EXPECT_EQ(TextAt(place), text) << path;
    }
}

TEST_F(ModInventoryPanelTest, MarkedStonesAreSoldOnceAndTheBackKeyOnlyTakesTheMarksAway) {
    Play({"bag", "_batchSellChangeStateButton", "#2", "#3"});
    // Escape has to drop the marks on 2 and 3 but leave the bag open, since the next step taps a
    // button in it without opening it again.
    Robot::PressKey(Key::Escape);
    Robot::Run(0.3f);
    Servers.Set({.What = Fault::Slow, .Path = "/api/inventory/sellitems", .Seconds = 60});
    Play({"_batchSellChangeStateButton", "#4", "_batchSellButton", "_yesButton", "_batchSellAddAllButton"});
    EXPECT_EQ(TextAt("_batchSellCountText"), "6/50") << "neither the sold one, nor the locked and the worn";
    EXPECT_FALSE(std::ranges::count(Listed(), 4));
    Servers.Set({});
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("RewardPanel"); }));
    // Had the marks on 2 and 3 outlived the back key, they would have been sold along with 4.
    EXPECT_TRUE(Stone(2) && Stone(3) && !Stone(4));
    // The marks set while the sale was pending belong to the next batch, so the reply must not
    // clear them.
    EXPECT_EQ(TextAt("_batchSellCountText"), "6/50");
}

TEST_F(ModInventoryPanelTest, WhatIsBeingSoldStaysAwayUntilTheServerRefuses) {
    Play({"bag"});
    Servers.Set({.What = Fault::Slow, .Path = "/api/inventory/sellitems", .Seconds = 60});
    // Locking stone 3 changes the account while the sale of 4 is unanswered, which makes the list
    // redraw from an account that still holds 4.
    Play({"#4", "_sellButton", "_yesButton", "#3", "_lockButton"});
    ASSERT_TRUE(WaitUntil([] { return Stone(3)->Locked; }));
    Robot::Run(0.3f);
    EXPECT_FALSE(std::ranges::count(Listed(), 4)) << "the list was drawn anew";
    Play({"ModInventoryPanel/_closeButtons", "bag"});
    EXPECT_FALSE(std::ranges::count(Listed(), 4)) << "the screen was opened anew";
    Servers.Set({});
    ASSERT_TRUE(WaitUntil([] { return Robot::CanTap("RewardPanel/_closeButton/Box"); }));
    EXPECT_FALSE(Stone(4));

    Play({"RewardPanel/_closeButton/Box"});
    Servers.Set({.What = Fault::Refused, .Path = "/api/inventory/sellitems", .Status = 403});
    Play({"#2", "_sellButton", "_yesButton"});
    EXPECT_TRUE(WaitForBox().starts_with("Sell Items Error"));
    // After the refusal nothing is being sold any more, so stone 2 has to come back.
    EXPECT_TRUE(std::ranges::count(Listed(), 2));
    ForgetComplaints();
}

TEST_F(ModInventoryPanelTest, WhatWasSoldOrFusedUnheardLeavesTheListAndTheSelectedStoneStays) {
    Play({"bag", "#4", "_sellButton"});
    TapAndGiveUp("_yesButton", "/api/inventory/sellitems");
    EXPECT_FALSE(Stone(4));
    // Though the player gave up on the answer, the sale did happen: 12 - 1 = 11. The fusion below
    // uses up two more, which makes 9.
    EXPECT_EQ(Listed().size(), 11u);

    Play({"#3", "_fuseButton", "_fusionFoodModSlotOne", "_fuseAutoslot", "_fuseConfirm"});
    TapAndGiveUp("_costPurchaseButton", "/api/character/fusemod");
    EXPECT_EQ(Listed().size(), 9u);
    EXPECT_EQ(TextAt("_modName"), "Tier 2 Square");
    EXPECT_TRUE(Robot::CanTap("_lockButton"));
}

TEST_F(ModInventoryPanelTest, FoodIsPickedInPlaceAndLeavesTheList) {
    Play({"bag", "#3", "_fuseButton", "_fusionFoodModSlotOne", "ModInventoryPanel/_closeButtons", "bag"});
    EXPECT_EQ(Listed().size(), 12u) << "closing has ended the picking";

    Play({"#3", "_fuseButton", "_fusionFoodModSlotOne"});
    // Food for stone 3 is of its own tier and free: 1 is locked, and 11 and 12 are worn.
    EXPECT_EQ(Listed(), (Ids{5, 7}));
    // The second tap on 5 takes it back, so its slot is empty while 7 keeps the other one, and one
    // stone isn't enough to pay for. Picking 5 again below completes the pair.
    Play({"#5", "#7", "#5", "_fuseConfirm"});
    EXPECT_FALSE(Robot::Find("_fusionFoodModSlotOne/_modIcon") || Robot::At<Button>("_costPurchaseButton").Interactable());
    Play({"_fusionFoodModSlotOne", "#5", "_fuseConfirm", "_costPurchaseButton"});
    EXPECT_EQ(TextAt("_modName"), "Tier 2 Square");
    EXPECT_EQ(Listed().size(), 10u);
}

TEST_F(ModInventoryPanelTest, AnUnlistedSubstatDoesNotShiftTheOneThatIsEnhanced) {
    Records().Get<ModData>("dressed-granite")->_enhanceStatIndexCosts.emplace_back();
    ChangeStone(4, [](Mod& stone) {
        // Both stats are on the stone, but the first line to tap is the one for crit chance. Its
        // index has to be that of the stat, not of the drawn line.
        stone.SubStats[StatType::HitPoints] = 2;
        stone.SubStats[StatType::CritChanceRating] = 2;
    });
    Play({"bag", "#4", "_enhanceStatButton", "_subStatLines"});
    EXPECT_EQ(TextAt("_substatTextEnhancingStat"), "Enhancing Stat: Crit Rating");
}

TEST_F(ModInventoryPanelTest, AStoneThatIsAtItsBestAsksForNoChoice) {
    ChangeStone(4, [](Mod& stone) {
        // Index 2 is the last step of the main stat, and without substats there is nothing else to
        // raise.
        stone.PrimaryStatModifierIndex = 2;
        stone.SubStats = {};
    });
    Play({"bag", "#4", "_enhanceStatButton"});
    EXPECT_EQ(TextAt("_substatTextChooseStat"), "Nothing left to enhance");
}

TEST_F(StonesTest, TheFusePanelShowsWhatAStoneHasGained) {
    ServiceLocator::Get<UIManager>()->Open<ModFusePanel>()->Setup(Stone(3));
    Play({"_fuseButton"});
    EXPECT_EQ(WaitForBox(), "Error | Not enough Powerstones selected");
    Play({"_okButton", "_fuseConsumeMods", "_showEquippedInConsumeMods"});
    EXPECT_EQ(Listed(), (Ids{7, 5, 1, 11, 12}));
    // Stone 1 is shown but locked, so the tap doesn't pick it. Stone 7 is taken by hand and
    // _autoSlot adds 5, and these two are gone afterwards while 1 remains.
    Play({"#1", "#7", "_autoSlot", "_fuseButton"});
    EXPECT_TRUE(Stone(1) && !Stone(5) && !Stone(7));
    EXPECT_TRUE(Robot::Find("_fusionResultsDetails/_mainStatLines/UpArrow"));
    EXPECT_TRUE(Robot::Find("_fusionResultsDetails/_subStatLines/NewIcon"));
}

TEST_F(ModInventoryPanelTest, WhoGoesShoppingComesBackToHisStoneAndFromThereToTheHeroesBoard) {
    Play({"=tamsin", "_inventoryButton", "#4"});
    Screens::Store();
    ASSERT_TRUE(WaitFor("RotatingStorePanel/_backButton"));
    Robot::Settle();
    // The back key must lead from the store to the bag with stone 4 still selected, and closing
    // the bag must lead on to Tamsin's board, where she is still the selected hero.
    Robot::PressKey(Key::Escape);
    Robot::Settle();
    ASSERT_TRUE(Robot::Find("ModInventoryPanel/_modName")) << Player::Sees();
    EXPECT_EQ(TextAt("ModInventoryPanel/_modName"), "Tier 2 Square");
    Play({"ModInventoryPanel/_closeButtons"});
    EXPECT_TRUE(Robot::CanTap("_inventoryButton")) << Player::Sees();
    EXPECT_EQ(Screen().SelectedCharacter()->UnitDataID, "tamsin");
}
