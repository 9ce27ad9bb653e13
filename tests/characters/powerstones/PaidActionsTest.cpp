/*
 * Runs the paid stone actions through the same two tests: an impatient double tap pays once, and a
 * refusal by the server costs nothing. ACTIONS describes how to reach each action, the button that
 * pays, its price and how to tell that it took effect. SetUp walks the way there and stops short
 * of the paying button, which the test itself taps. A last test compares the stat that the board
 * promises with the one a unit has in battle.
 */
#include "combat/units/Unit.h"
#include "engine/canvas/Canvas.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterStats.h"
#include "model/data/Records.h"
#include "tests/characters/powerstones/StonesTest.h"

// Way ends one step before Button. The gold or gems to pay are read from the button's own text, so
// a row names just the currency, while Dust is the stone-dust expected to go with it, 0 where none
// is used.
struct PaidAction {
    const char *Name, *Path;
    Texts Way;
    const char *Button, *Currency;
    int Dust;
    bool (*IsDone)();
};
// PrintToStringParamName builds the test names from this output, so a Name has to be unique and
// made of letters, digits or underscores.
static void PrintTo(const PaidAction& action, std::ostream* out) { *out << action.Name; }

// Both halves matter: stone 3 has moved up a tier, and the two stones it was fed, 5 and 7, are
// gone.
static bool GraniteIsFused() {
    return StonesTest::Stone(3)->ModDataId == "dressed-granite" && !StonesTest::Stone(5) && !StonesTest::Stone(7);
}
static bool BrannocsStoneIsOff() { return StonesTest::Stone(9)->CharacterEquipped.empty(); }

static const PaidAction ACTIONS[] = {
    {"BoardLevel",
     "/api/character/upgrademodboard",
     {"=isolde"},
     "_levelUpButton",
     "gold",
     0,
     [] {
         const Shared<Character> hero = HeroesTest::Hero("isolde");
         // Isolde may have no board entry yet, so emptiness is checked before begin() is read.
         return !hero->ModBoards.empty() && hero->ModBoards.begin()->second.ModBoardLevel == 2;
     }},
    {"Unequip", "/api/character/unequipmod", {"=brannoc", "@2", "_equipButton"}, "_confirmButton", "gold", 0, BrannocsStoneIsOff},
    {"Replace",
     "/api/character/equipmod",
     {"=brannoc", "@2", "#3", "_secondModItemDetails/_equipButton"},
     "_confirmButton",
     "gold",
     0,
     [] { return BrannocsStoneIsOff() && StonesTest::Stone(3)->CharacterEquipped == "brannoc"; }},
    {"UnequipInTheBag",
     "/api/character/unequipmod",
     {"bag", "#9", "_equipButton"},
     "_confirmButton",
     "gold",
     0,
     BrannocsStoneIsOff},
    {"Enhance",
     "/api/character/enhancemod",
     {"=brannoc", "#3", "_enhanceStatButton", "_mainStatLines"},
     "_costPurchaseButton",
     "gems",
     2,
     [] { return StonesTest::Stone(3)->PrimaryStatModifierIndex == 2; }},
    {"Fuse",
     "/api/character/fusemod",
     {"=brannoc", "#3", "_fuseButton", "_fusionFoodModSlotOne", "_fuseAutoslot", "_fuseConfirm"},
     "_costPurchaseButton",
     "gold",
     4,
     GraniteIsFused},
    {"FuseMany", "/api/character/fusemod", {"bag", "_batchFuseButton"}, "_confirmBatchFuseBtn", "gold", 4, GraniteIsFused}};

struct PaidStoneActionTest : StonesTest, testing::WithParamInterface<PaidAction> {
    void SetUp() override {
        StonesTest::SetUp();
        Play(GetParam().Way);
    }
    // Counts the calls to this action's path among those taken from the log just now. A caller
    // that polls has to add the results up.
    int Calls() {
        return int(std::ranges::count_if(Servers.TakeCalls(), [](auto& call) { return call.ends_with(GetParam().Path); }));
    }
    static int Dust() { return Account().CraftItems->Items.Get("stone-dust"); }
};
INSTANTIATE_TEST_SUITE_P(Stones, PaidStoneActionTest, testing::ValuesIn(ACTIONS), testing::PrintToStringParamName());

TEST_P(PaidStoneActionTest, TwoTapsPayThePriceShownOnce) {
    const PaidAction& action = GetParam();
    // Held, dust and price are read before the first tap, since that tap may change or remove the
    // button.
    const int held = Held(action.Currency), dust = Dust(), price = NumberAt(action.Button + std::string("/_text"));
    // The pixel is fixed beforehand so that the second press lands on the same spot, whatever is
    // drawn there by then.
    const Vec2 pixel = Canvas::Screen().PixelOf(Robot::At(action.Button));
    // Holding the reply back keeps the first request open while the second tap comes in.
    Servers.Set({.What = Fault::Slow, .Path = action.Path, .Seconds = 60});
    for (int tap = 0; tap < 2; tap++) {
        Pointers::Press(0, pixel);
        Pointers::Release(0, pixel);
        Frame::Run(0.1);
    }
    int calls = 0;
    ASSERT_TRUE(WaitUntil([&] { return (calls += Calls()) > 0; }));
    Servers.Set({});
    ASSERT_TRUE(WaitUntil(action.IsDone));
    EXPECT_EQ(calls + Calls(), 1);
    // A price of 0 would let the comparison below hold without anything having been paid.
    EXPECT_GT(price, 0);
    EXPECT_EQ(std::pair(Held(action.Currency), Dust()), std::pair(held - price, dust - action.Dust));
}

TEST_P(PaidStoneActionTest, ARefusalChangesNothingAndIsNotCelebrated) {
    const PaidAction& action = GetParam();
    const int held = Held(action.Currency), dust = Dust();
    // Changed on the server without a refresh, so the client still believes it can pay and sends
    // the request. It is the server that has to refuse.
    ChangeOnServer(Account().Id, [&](UserAccount& account) { account.Currencies.Edit().Items[action.Currency] = 0; });
    Robot::Tap(action.Button);
    EXPECT_NE(WaitForBox().find("Error"), std::string::npos);
    EXPECT_FALSE(IsCelebrating() || Robot::Find("_sparks") || Robot::Find("RewardPanel") || Robot::Find("WaitingPanel"));
    EXPECT_EQ(std::pair(Held(action.Currency), Dust()), std::pair(held, dust));
    EXPECT_FALSE(action.IsDone());
    ForgetComplaints();
}

TEST_F(StonesTest, WhatTheBoardPromisesIsGainedInBattle) {
    Play({"=tamsin", "@0", "#2", "_equipButton", "_enhanceStatButton", "_mainStatLines", "_costPurchaseButton", "_okButton"});
    const int promised = NumberAt("_comboMainStatRows/MainStatText");
    EXPECT_EQ(promised, 9);

    // A copy made after equipping and stripped of its boards, so that it differs from the hero in
    // battle by the stones alone. The account's own hero stays as it is.
    auto bare = std::make_shared<Character>(Cloned(*Hero("tamsin")));
    bare->ModBoards.clear();
    const Unit* tamsin = InNextBattle("tamsin");
    ASSERT_TRUE(tamsin);
    const int power = tamsin->Stats.Max(StatType::PhysicalPower);
    EXPECT_EQ(power -
                  CharacterStats::GetStatValueWithEquipment(bare.get(), StatType::PhysicalPower, bare->CurrentLevel, Records()),
              promised);
}
