/*
 * Checks how equipment is listed, chosen and allowed for a hero. The first tests look at the list
 * per class and slot: its order, what a generic piece stands for in it, and that it follows a
 * reload and stays apart from the lists of another thread. The others put pieces on anna and check
 * the limits of tier and level, the next better piece and the gear of a given tier.
 */
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "tests/model/RulesTest.h"
#include <thread>

// helm3 stands after the pieces of tier 5, so an order by tier can't come from the content itself.
// Entries without an _equipmentSlotType are worn on the head.
static const char* const WORLD = R"([
    {"CharacterClassData": "knight", "_categoryType": "HeavyMelee"}, {"CharacterClassData": "mage", "_categoryType": "MagicalRanged"},
    {"UnitData": "anna", "_class": "knight"},
    {"EquipmentData": "helm4", "_equipmentTier": 4, "_classRestrictions": ["knight"]},
    {"EquipmentData": "helm5", "_equipmentTier": 5, "_classRestrictions": ["knight"], "_minCharacterLevel": 20},
    {"EquipmentData": "crown5", "_equipmentTier": 5, "_classRestrictions": ["mage", "knight"]},
    {"EquipmentData": "helm3", "_equipmentTier": 3, "_classRestrictions": ["knight"]},
    {"EquipmentData": "hat4", "_equipmentTier": 4},
    {"EquipmentData": "any4", "_equipmentTier": 4, "_isGeneric": true, "_genericCategoryType": "HeavyMelee"},
    {"EquipmentData": "any5", "_equipmentTier": 5, "_isGeneric": true, "_genericCategoryType": "MagicalRanged", "_classRestrictions": ["knight"]},
    {"EquipmentData": "mail3", "_equipmentSlotType": "Body", "_equipmentTier": 3},
    {"EquipmentData": "mail4", "_equipmentSlotType": "Body", "_equipmentTier": 4}
])";

struct EquipmentRulesTest : RulesTest {
    EquipmentRulesTest()
        : RulesTest(WORLD) {
        anna.UnitDataID = "anna";
    }
    EquipmentData* Piece(const char* id) { return Get<EquipmentData>(id); }
    static std::string Names(const std::vector<EquipmentData*>& list) {
        std::string names;
        for (auto* equipment : list)
            names += equipment->_guid + " ";
        return names;
    }

    Character anna;
};

TEST_F(EquipmentRulesTest, ListsRunFromTheLowestTierInTheOrderOfTheContent) {
    // Within a tier the order of the content stays: helm4 before hat4, helm5 before crown5. hat4
    // has no restriction and is open to both classes. Generic pieces are in neither list, not even
    // any5, which names the knight.
    EXPECT_EQ(Names(CharacterUtils::GetAllValidEquipmentForSlot(&anna, EquipmentSlotType::Head)),
              "helm3 helm4 hat4 helm5 crown5 ");
    EXPECT_EQ(Names(CharacterUtils::GetAllValidEquipmentForSlot(Get<CharacterClassData>("mage"), EquipmentSlotType::Head)),
              "hat4 crown5 ");
    EXPECT_EQ(Names(CharacterUtils::GetAllValidEquipmentForSlot(&anna, EquipmentSlotType::LimitBreak)), "");
}

TEST_F(EquipmentRulesTest, GenericPiecesStandForTheClassesOwn) {
    // helm4 and hat4 are both tier 4 and open to her, but only helm4 names her class. At tier 5
    // both helm5 and crown5 name it, and the later one wins. A piece that isn't generic stands for
    // itself.
    EXPECT_EQ(CharacterUtils::GetEquipmentForGeneric(&anna, Piece("any4")), Piece("helm4")) << "never an unrestricted one";
    EXPECT_EQ(CharacterUtils::GetEquipmentForGeneric(&anna, Piece("any5")), Piece("crown5")) << "the last one counts";
    EXPECT_EQ(CharacterUtils::GetEquipmentForGeneric(&anna, Piece("hat4")), Piece("hat4"));
}

TEST_F(EquipmentRulesTest, NewStaticDataReplacesTheLists) {
    // Asked once before Load, so that a list kept from the old data would show up below.
    EXPECT_EQ(CharacterUtils::GetNextBestEquipment(&anna, EquipmentSlotType::Legs), nullptr);
    Load(R"([{"EquipmentData": "greaves", "_equipmentSlotType": "Legs"}])");
    EXPECT_EQ(CharacterUtils::GetNextBestEquipment(&anna, EquipmentSlotType::Legs), Piece("greaves"));
}

TEST_F(EquipmentRulesTest, AServerOnAnotherThreadHasListsOfItsOwn) {
    // Without -> auto& the lambda would return a copy, and the addresses compared below would mean
    // nothing.
    auto helmets = [&]() -> auto& { return CharacterUtils::GetAllValidEquipmentForSlot(&anna, EquipmentSlotType::Head); };
    struct Server : RulesTest {
        using RulesTest::RulesTest;
        // gtest declares TestBody pure virtual, so it needs a body before a fixture can be created
        // by hand.
        void TestBody() override {}
    };
    const auto& held = helmets();
    // The server loads its data on its own thread, where the same anna must find nothing but cap.
    // join makes this thread wait, so the two never use anna at the same time.
    std::thread([&] {
        Server server(
            R"([{"CharacterClassData": "knight"}, {"UnitData": "anna", "_class": "knight"}, {"EquipmentData": "cap"}])");
        EXPECT_EQ(Names(helmets()), "cap ");
    }).join();
    EXPECT_EQ(&helmets(), &held);
    EXPECT_EQ(Names(held), "helm3 helm4 hat4 helm5 crown5 ");
}

TEST_F(EquipmentRulesTest, TierLimits) {
    using Slot = EquipmentSlotType;
    // The limit is one above the floor: mail3 holds it at 4, two pieces of tier 4 raise it to 5.
    // With nothing worn the floor is the largest int, and the limit is 0, as adding one would
    // overflow. An unknown id pulls both floor and ceiling down to 0, whatever helm4 says.
    struct {
        EquipmentSlotTypeStringDictionary worn;
        int floor, ceiling, limit;
    } table[] = {
        {{}, 2147483647, 0, 0},
        {{{Slot::Head, ""}}, 2147483647, 0, 0},
        {{{Slot::Head, "helm4"}, {Slot::Body, "mail3"}}, 3, 4, 4},
        {{{Slot::Head, "helm4"}, {Slot::Body, "mail4"}}, 4, 4, 5},
        {{{Slot::Head, "helm4"}, {Slot::Body, "lost"}}, 0, 0, 1},
    };
    for (auto& row : table) {
        anna.Equipment = row.worn;
        EXPECT_EQ(CharacterUtils::EquipmentFloor(&anna), row.floor);
        EXPECT_EQ(CharacterUtils::EquipmentCeiling(&anna), row.ceiling);
        EXPECT_EQ(CharacterUtils::CurrentEquipmentTierLimit(&anna), row.limit);
    }
}

TEST_F(EquipmentRulesTest, WhatCanBeWorn) {
    // Over a worn piece, the new one may not be of a lower tier, nor above the tier limit (helm5
    // with mail3, where it is 4), nor ask for more than the hero's level (20 passes, 19 doesn't).
    // Over an unknown id, as in the lost row, tier and level don't count. Generic pieces go by
    // _genericCategoryType, so any5 fails though it names the knight.
    struct {
        const char *head, *body, *piece;
        int level;
        bool ignoreTierAndLevel, ignoreGeneric, can;
    } table[] = {
        {"helm4", "mail4", "helm3", 50, false, false, false},
        {"helm4", "mail4", "helm3", 50, true, false, true},
        {"helm4", "mail4", "helm5", 20, false, false, true},
        {"helm4", "mail4", "helm5", 19, false, false, false},
        {"helm4", "mail3", "helm5", 50, false, false, false},
        {"", "mail3", "helm5", 1, false, false, true},
        {"lost", "mail3", "helm5", 1, false, false, true},
        {"", "", "hat4", 1, false, false, true},
        {"", "", "any4", 1, false, false, true},
        {"", "", "any4", 1, false, true, false},
        {"", "", "any5", 1, false, false, false},
    };
    for (auto& row : table) {
        anna.Equipment = {{EquipmentSlotType::Head, row.head}, {EquipmentSlotType::Body, row.body}};
        anna.CurrentLevel = row.level;
        EXPECT_EQ(CharacterUtils::CanEquip(&anna, Piece(row.piece), row.ignoreTierAndLevel, row.ignoreGeneric), row.can)
            << row.piece << " over " << row.head << " with " << row.body << " at level " << row.level;
    }
}

TEST_F(EquipmentRulesTest, NextPieceAndGearOfATier) {
    EXPECT_EQ(CharacterUtils::GetNextBestEquipment(&anna, EquipmentSlotType::Head), Piece("helm3"));
    anna.Equipment[EquipmentSlotType::Head] = "hat4";
    // The first piece of the next higher tier; helm4 is of the same tier as hat4 and no step up.
    EXPECT_EQ(CharacterUtils::GetNextBestEquipment(&anna, EquipmentSlotType::Head), Piece("helm5"));
    anna.Equipment[EquipmentSlotType::Head] = "crown5";
    EXPECT_EQ(CharacterUtils::GetNextBestEquipment(&anna, EquipmentSlotType::Head), nullptr);

    auto gear = CharacterUtils::GetEquipmentForGivenTier(&anna, 4);
    // Only slots with a piece of tier 4 get an entry, so the size is read before [] could add one.
    EXPECT_EQ(gear.size(), 2u);
    EXPECT_EQ(gear[EquipmentSlotType::Head], "hat4") << "the last one of the list";
    EXPECT_EQ(gear[EquipmentSlotType::Body], "mail4");
}
