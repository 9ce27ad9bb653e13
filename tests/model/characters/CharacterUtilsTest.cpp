/*
 * Checks the rules for a single hero: tier-ups, experience, abilities and their upgrades,
 * restricted slots, and which skin, mod board and hearts count. The static data is the JSON in
 * WORLD, handed to RulesTest by the fixture; the tests set the few fields of anna or of an account
 * that a rule reads and compare the answer. Where data objects are compared by pointer, the answer
 * must be the very entry of the loaded data.
 */
#include "model/characters/CharacterUtils.h"
#include "model/abilities/AbilityData.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterRequirementData.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/SkinData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "tests/model/RulesTest.h"

// The gaps carry the cases: experience has just the keys 2 and 5, walk has no _minTier, double is
// a debug character and wolf has no class. Filling one of them changes what the tests expect.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_characterShardCurve": "shards", "_characterXPCurve": "experience", "_abilityUpgradeTierRequirements": [0, 1, 3]},
    {"StatCurveData": "shards", "_values": {"1": 10, "2": 20, "3": 40, "4": 80, "5": 160}},
    {"StatCurveData": "experience", "_values": {"2": 100, "5": 500}},
    {"CurrencyData": "gold"}, {"CurrencyData": "gems"},
    {"CostCollectionData": "price", "_costs": [{"_currency": "gold", "_amount": 10}, {"_currency": "gems", "_amount": 1}]},
    {"FactionData": "north", "_name": "North"}, {"FactionData": "south", "_name": "South"}, {"FactionData": "east", "_name": "East"},
    {"AbilityData": "slash"}, {"AbilityData": "cleave"}, {"AbilityData": "guard"}, {"AbilityData": "roar"}, {"AbilityData": "walk"},
    {"CharacterClassData": "knight", "_role": "Tank", "_categoryType": "HeavyMelee", "_characterBaseClass": "Knight",
     "_activeAbility": {"_ability": "slash", "_levelData": [{"_upgradeCostData": "price"}, {"_overrideAbility": "cleave"}]},
     "_unlockableAbilities": [{"_ability": "walk"}, {"_ability": "guard", "_minTier": 2, "_levelData": [{}]}],
     "_unlockableSpawnAbilities": [{"_ability": "roar", "_minTier": 2}]},
    {"CharacterClassData": "mage", "_role": "Damage", "_damageType": "Magical", "_categoryType": "MagicalRanged", "_characterBaseClass": "Mage"},
    {"SkinData": "plain"}, {"SkinData": "festive"},
    {"AchievementData": "kind"}, {"AchievementData": "loyal"}, {"AchievementData": "true"},
    {"ModBoardData": "first"}, {"ModBoardData": "second"},
    {"UnitData": "anna", "_class": "knight", "_faction": "east", "_defaultSkin": "plain", "_skins": ["plain", "festive"],
     "_heartAchievements": ["kind", "loyal", "true"], "_modBoards": ["first", "second"]},
    {"UnitData": "double", "_faction": "east", "_isDebugCharacter": true},
    {"UnitData": "wolf", "_faction": "east"}
])";

struct CharacterUtilsTest : RulesTest {
    CharacterUtilsTest()
        : RulesTest(WORLD) {
        // The id is all that ties the character to its unit; class, skins and boards are reached
        // through it.
        anna.UnitDataID = "anna";
    }

    Character anna;
};

TEST_F(CharacterUtilsTest, Tiers) {
    // The curve is read at the current tier: at tier 4 it says 80, so 79 shards leave 1 to go and
    // 95 leave 0, not -15. Tier 5, the last key, is the maximum. There all the progress counts as
    // overflow, but the remaining shards are still reckoned against 160, so -3 gives 163 and no
    // negative overflow.
    struct {
        int tier, shards;
        bool isMax, canTierUp;
        int remaining, overflow;
    } table[] = {
        {0, 10, false, true, 0, 0},  // below the first key
        {4, 79, false, false, 1, 0},   {4, 80, false, true, 0, 0},   {4, 95, false, true, 0, 0},
        {5, 200, true, false, 0, 200}, {5, -3, true, false, 163, 0},
    };
    for (auto& row : table) {
        SCOPED_TRACE(testing::Message() << "tier " << row.tier << " with " << row.shards);
        anna.CurrentTier = row.tier;
        anna.ShardProgress = row.shards;
        EXPECT_EQ(CharacterUtils::MaxTier(&anna), row.isMax);
        EXPECT_EQ(CharacterUtils::CanTierUp(&anna), row.canTierUp);
        EXPECT_EQ(CharacterUtils::GetCharacterShardsRemaining(&anna), row.remaining);
        EXPECT_EQ(CharacterUtils::OverflowShards(&anna), row.overflow);
    }
}

TEST_F(CharacterUtilsTest, Experience) {
    // Between two keys the lower one holds, without interpolation: level 4 costs 100 as level 2
    // does, so 30 leaves 70. Below the first key its value holds as well, and past the last one
    // the 500 go on.
    for (auto [level, progress, remaining] : {std::array{1, 0, 100}, {4, 30, 70}, {4, 101, 0}, {99, 1, 499}}) {
        anna.CurrentLevel = level;
        anna.XPProgress = progress;
        EXPECT_EQ(CharacterUtils::GetCharacterXPRemaining(&anna), remaining) << level;
    }
}

TEST_F(CharacterUtilsTest, AbilitiesByLevelAndTier) {
    auto* knight = Get<CharacterClassData>("knight");
    const IUnlockableAbility* active = &knight->_activeAbility;
    EXPECT_EQ(CharacterUtils::GetAbilityWrapper(knight, "cleave"), active) << "what it turns into leads back to it";
    // Unlike the look-up by id above, this one doesn't follow overrides and knows slash alone.
    EXPECT_EQ(CharacterUtils::GetUnlockableAbility(&anna, Get<AbilityData>("cleave")), nullptr);
    EXPECT_EQ(CharacterUtils::GetUnlockableAbility(&anna, Get<AbilityData>("slash")), active);
    EXPECT_EQ(CharacterUtils::GetAbilityWrapper(knight, ""), nullptr);
    // _levelData begins with level 1, so level 2 reads index 1, where cleave takes over. Level 0
    // lies before the data and level 3 past it; both fall back to the entry's own ability.
    const char* byLevel[] = {"slash", "slash", "cleave", "slash"};
    for (int level = 0; level < 4; level++)
        EXPECT_EQ(CharacterUtils::GetAbilityAtLevel(active, level)->_guid, byLevel[level]) << level;

    auto names = [](const std::vector<const IUnlockableAbility*>& entries) {
        std::string names;
        for (auto* entry : entries)
            names += entry->Ability()->_guid + " ";
        return names;
    };
    // The active ability comes last and needs no _minTier, while walk, which has none either, is
    // left out.
    EXPECT_EQ(names(CharacterUtils::GetAllUnlockableAbilities(&anna)), "guard roar slash ");
    EXPECT_EQ(CharacterUtils::GetAbilityForTier(&anna, 2)->Ability()->_guid, "guard");
    EXPECT_EQ(CharacterUtils::GetAbilityForTier(&anna, 1), nullptr);
    // wolf has no class and so no abilities to search, which must not be an error.
    EXPECT_EQ(CharacterUtils::GetAbilityForTier(Get<UnitData>("wolf"), 2), nullptr);
}

TEST_F(CharacterUtilsTest, UpgradesNeedTierLevelAndMoney) {
    auto* knight = Get<CharacterClassData>("knight");
    const IUnlockableAbility *slash = &knight->_activeAbility, *guard = &knight->_unlockableAbilities[1];
    // level is the one already reached. The tier needed stands at index level + 1 of [0, 1, 3], so
    // slash asks for tier 1 and then tier 3. The price stands at index level of _levelData: 10
    // gold and 1 gem first, then nothing. At level 2 slash has no entry left, and -1 is refused
    // too, however high tier and money are. guard also needs its own _minTier of 2, so tier 1
    // fails though the list would allow it.
    struct {
        const IUnlockableAbility* ability;
        int tier, level, gold, gems;
        bool can;
    } table[] = {
        {slash, 1, 0, 10, 1, true}, {slash, 0, 0, 10, 1, false}, {slash, 1, 0, 10, 0, false},  {slash, 1, 0, 9, 1, false},
        {slash, 3, 1, 0, 0, true},  {slash, 2, 1, 0, 0, false},  {slash, 9, 2, 99, 99, false}, {slash, 9, -1, 99, 99, false},
        {guard, 2, 0, 0, 0, true},  {guard, 1, 0, 0, 0, false},  {guard, 9, 1, 0, 0, false},
    };
    for (auto& row : table) {
        UserAccount account;
        account.Currencies.Edit().Items = {{"gold", row.gold}, {"gems", row.gems}};
        anna.CurrentTier = row.tier;
        anna.AbilityUpgrades[row.ability->Ability()->_guid] = row.level;
        EXPECT_EQ(CharacterUtils::CanUpgradeAbility(&anna, account, row.ability), row.can)
            << row.ability->Ability()->_guid << " " << row.level << " at tier " << row.tier << " for " << row.gold << "/"
            << row.gems;
    }
}

TEST_F(CharacterUtilsTest, SlotRulesSayWhyTheyRefuse) {
    anna.CurrentTier = 2;
    auto check = [&](const char* error, auto set) {
        CharacterRequirementData rule;
        set(rule);
        // An empty error stands for a match. The "?" shows that IsMatch writes the text in both
        // cases and empties it on a match.
        std::string said = "?";
        EXPECT_EQ(CharacterUtils::IsMatch(&anna, rule, &said), !*error);
        EXPECT_EQ(said, error);
    };
    auto *knight = Get<CharacterClassData>("knight"), *mage = Get<CharacterClassData>("mage");
    FactionDataReference north = Get<FactionData>("north"), south = Get<FactionData>("south"), east = Get<FactionData>("east");
    check("", [&](auto&) {});
    // One faction out of the list is enough, and a tier equal to the restriction meets it.
    check("", [&](auto& rule) {
        rule._classRestriction = knight, rule._factionRestrictions = {north, east}, rule._tierRestriction = 2;
    });
    // Class and role are both wrong, but only the class is reported, since it is checked first.
    check("Only Mage Allowed.",
          [&](auto& rule) { rule._classRestriction = mage, rule._roleRestriction = ClassRoleType::Support; });
    check("Only Support Allowed.", [&](auto& rule) { rule._roleRestriction = ClassRoleType::Support; });
    check("Only LightMelee Allowed.", [&](auto& rule) { rule._categoryRestriction = ClassCategoryType::LightMelee; });
    check("Only Magical Allowed.", [&](auto& rule) { rule._damageTypeRestriction = ClassDamageType::Magical; });
    // Faction goes before tier in the same way; the text lists the names of all allowed factions,
    // not their ids.
    check("Only North,South Allowed.",
          [&](auto& rule) { rule._factionRestrictions = {north, south}, rule._tierRestriction = 3; });
    check("Tier 3 Required", [&](auto& rule) { rule._tierRestriction = 3; });
}

TEST_F(CharacterUtilsTest, WhatBelongsToTheUnit) {
    // double is of the same faction, but debug characters are left out.
    EXPECT_EQ(CharacterUtils::GetFactionMembers(Get<FactionData>("east"), manager),
              (std::vector<UnitData*>{Get<UnitData>("anna"), Get<UnitData>("wolf")}));
    // A skin that the unit doesn't list gives way to its _defaultSkin. For mod boards, further
    // down, the first of _modBoards steps in.
    for (auto [worn, shown] : {std::pair("festive", "festive"), {"stolen", "plain"}, {"", "plain"}}) {
        anna.SkinId = worn;
        EXPECT_EQ(CharacterUtils::GetCurrentEquippedSkin(&anna)->_guid, shown);
    }
    for (auto [used, board] : {std::pair("second", "second"), {"lost", "first"}, {"", "first"}}) {
        anna.CurrentModBoard = used;
        EXPECT_EQ(CharacterUtils::GetEquippedModBoard(&anna)->_guid, board);
    }
    UserAccount account;
    auto& achievements = account.AchievementInfo.Edit().Achievements;
    // Only a claimed achievement is a heart: loyal still waits to be collected and true has no
    // entry, so 1 of 3 counts.
    achievements["kind"].State = AchievementState::Claimed;
    achievements["loyal"].State = AchievementState::ReadyToCollect;
    EXPECT_EQ(CharacterUtils::GetTotalHearts(&anna, account), 1);
}
