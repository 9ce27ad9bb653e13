/*
 * Plays through the board of a hero: filling slots, swapping boards, and enhancing, fusing,
 * locking and selling stones from there. A test walks the screens with Play, then compares what is
 * drawn (Listed, TextAt, Find) with what the account holds (Stone, Hero). The expected ids rest on
 * the fixture's twelve stones, so a change to that stock shifts most lists and counts below.
 */
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "tests/characters/powerstones/StonesTest.h"

using Ids = std::vector<int>;
using ModEquipSubPanelTest = StonesTest;

TEST_F(ModEquipSubPanelTest, ASlotListsWhatFitsAndALockKeepsItsStone) {
    Play({"=tamsin"});
    EXPECT_EQ(TextAt("_levelRequirementText"), "Requires level 10");
    EXPECT_FALSE(Robot::At<Button>("_levelUpButton").Interactable() || Robot::Find("_comboStatObject"));
    EXPECT_EQ(TextAt("_slots/_lockText"), "Unlocked at lvl 3");
    Play({"@0"});
    // The first tap on the slot narrows the list to the two flints that fit it; the second tap
    // lifts that filter and brings back the full twelve.
    EXPECT_EQ(Listed(), (Ids{2, 1}));
    Play({"@0"});
    EXPECT_EQ(Listed().size(), 12u);

    // With _includeLockedButton tapped, a locked stone no longer belongs in the list. Locking
    // stone 4 therefore removes the very stone that is selected, and its details have to go with
    // it.
    Play({"_sortButton", "_includeLockedButton", "ModsFilterSortPanel/_closeButton", "#4"});
    EXPECT_FALSE(Robot::At<Button>("_equipButton").Interactable());
    Play({"_lockButton"});
    EXPECT_TRUE(Stone(4)->Locked);
    EXPECT_FALSE(Robot::Find("_currentEquippedDetails")) << "it has left the list, and its neighbour isn't shown in its place";
}

TEST_F(ModEquipSubPanelTest, AStonePutInLeavesTheOrderThatWasChosen) {
    Play({"=tamsin", "_sortButton", "_newestButton", "ModsFilterSortPanel/_closeButton"});
    // Taken after sorting by newest, so the comparison fails if equipping falls back to another
    // order.
    const Ids order = Listed();
    Play({"@0", "#2", "_equipButton", "@0"});
    EXPECT_EQ(Stone(2)->CharacterEquipped, "tamsin");
    EXPECT_EQ(Listed(), order);
}

TEST_F(ModEquipSubPanelTest, TheDisplayedBoardIsEquippedAndFilledAsFarAsStonesGo) {
    Play({"=brannoc", "@2", "_boardTabs"});
    EXPECT_FALSE(Robot::Find("_currentEquippedDetails") || Robot::Find("_autoSlotButton") || Robot::Find("_levelUpGroup"));
    Play({"_equipBoardButton"});
    EXPECT_EQ(Hero("brannoc")->CurrentModBoard, "board-mercy");
    EXPECT_EQ(TextAt("_equipBoardButton/_text"), "Board Equipped");

    Change([](UserAccount& account) {
        Edit(account, "brannoc", [](Character& hero) { hero.ModBoards["board-mercy"].ModBoardLevel = 3; });
    });
    // Turns the loose tier 1 pearl into a flint, which leaves auto-slotting one stone fewer to
    // choose from.
    ChangeStone(7, [](Mod& stone) { stone.ModDataId = "rough-flint"; });
    Play({"_autoSlotButton"});
    // The ids stand in slot order, and 0 is a slot left empty: 8 and 4 go in, nothing suits the
    // third, and hence the message.
    EXPECT_EQ(Hero("brannoc")->ModBoards.Find("board-mercy")->EquippedMods, (Ids{8, 4, 0}));
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Not enough valid Powerstones.");
}

TEST_F(ModEquipSubPanelTest, WithoutTheGoldAStoneStaysOn) {
    // One coin doesn't cover taking stone 9 off. The refusal has to come before anything changes,
    // so Brannoc still wears it at the end.
    Change([](UserAccount& account) { account.Currencies.Edit().Items["gold"] = 1; });
    Play({"=brannoc", "@2", "#4"});
    EXPECT_TRUE(Robot::Find("_secondModItemDetails/DownArrow"));
    Play({"_secondModItemDetails/_equipButton"});
    EXPECT_TRUE(Robot::Find("BuyCurrencyPanel") || Robot::Find("ItemDeepLinkPopUpPanel"));
    EXPECT_EQ(Stone(9)->CharacterEquipped, "brannoc");
}

TEST_F(ModEquipSubPanelTest, AnEnhancedStoneCanStillBeTakenOff) {
    Play({"=brannoc", "@2", "_enhanceStatButton", "_mainStatLines", "_costPurchaseButton", "_okButton"});
    // The main stat's range is 75 to 120, so one enhancement takes the stone from 95 to its top,
    // and no main line is left to tap the next time.
    EXPECT_EQ(TextAt("_comboMainStatRows/MainStatText"), "+120 Hit Points");
    Play({"_currentEquippedDetails/_closeButton", "_enhanceStatButton"});
    EXPECT_FALSE(Robot::Find("_mainStatLines/MainButton")) << "it is at its best";
    Play({"_currentEquippedDetails/_closeButton", "_equipButton", "_confirmButton"});
    EXPECT_EQ(Stone(9)->CharacterEquipped, "");
}

TEST_F(ModEquipSubPanelTest, AWornStoneThatGrewCountsInTheHerosPowerAtOnce) {
    OpenAt("ravenna");
    // Read before the fusion, while the hero screen is in front; the same text is read again once
    // the stone and board panels are closed.
    const int before = NumberAt("_powerRatingText");
    Play({"=ravenna", "@1", "_fuseButton", "_fusionFoodModSlotOne", "_fuseAutoslot", "_fuseConfirm", "_costPurchaseButton"});
    ASSERT_EQ(Stone(11)->ModDataId, "dressed-granite");
    Play({"_currentEquippedDetails/_closeButton", "_modBoardGroup/_closeButton"});
    EXPECT_GT(NumberAt("_powerRatingText"), before);
}

TEST_F(ModEquipSubPanelTest, AStoneThatWasPutInUnheardIsInItsSlotAndOneThatWasFusedLeavesTheList) {
    Play({"=tamsin", "@0", "#2"});
    TapAndGiveUp("_equipButton", "/api/character/equipmod");
    EXPECT_EQ(Stone(2)->CharacterEquipped, "tamsin");
    EXPECT_EQ(TextAt("_currentEquippedDetails/_equipButton/_text"), "Unequip");
    Play({"_currentEquippedDetails/_closeButton", "#3", "_fuseButton", "_fusionFoodModSlotOne", "_fuseAutoslot", "_fuseConfirm"});
    TapAndGiveUp("_costPurchaseButton", "/api/character/fusemod");
    // Fusing used up two of the twelve stones. Stone 3 itself stays and is now of tier 2.
    EXPECT_EQ(Listed().size(), 10u);
    EXPECT_EQ(TextAt("_modName"), "Tier 2 Square");
}

TEST_F(ModEquipSubPanelTest, AStoneThatIsBeingSoldIsNotOffered) {
    Play({"=tamsin", "_inventoryButton", "#4"});
    Servers.Set({.What = Fault::Slow, .Path = "/api/inventory/sellitems", .Seconds = 60});
    Play({"_sellButton", "_yesButton", "ModInventoryPanel/_closeButtons"});
    // The sale is still held up by the server, yet stone 4 is already gone from the twelve.
    EXPECT_EQ(Listed().size(), 11u);
    EXPECT_FALSE(std::ranges::count(Listed(), 4));
    Servers.Set({});
}
