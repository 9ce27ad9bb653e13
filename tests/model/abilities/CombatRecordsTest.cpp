/*
 * Checks what combat records and battle results hand on to others. A unit must name the records
 * and assets it needs loaded, shared JSON must carry the numbers but leave out what is only for
 * show, and a battle result must shrink for storage yet still be readable afterwards. The first
 * two work on the wolf from WORLD, the last builds its result by hand.
 */
#include "engine/base/Json.h"
#include "model/abilities/ProjectileData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/units/UnitData.h"
#include "tests/model/RulesTest.h"

static const char* const WORLD = R"([
    {"AbilityData": "bite"}, {"AbilityData": "roar"}, {"AbilityData": "burst"}, {"AbilityData": "run"}, {"BuffData": "rage"},
    {"ClassData": "beast", "_abilities": ["run"]},
    {"UnitData": "wolf", "_class": "beast", "_abilities": ["bite"], "_spawnAbility": "roar", "_deathAbility": "burst", "_startingBuffs": ["rage"],
     "_modelAsset": "figures/wolf", "_iconAsset": "units/wolf", "_halfbodyIcon": "portraits/wolf"}
])";

struct CombatRecordsTest : RulesTest {
    CombatRecordsTest()
        : RulesTest(WORLD) {}
};

// The order is part of the check: spawn ability, the unit's own abilities, those of its class,
// death ability, starting buffs. A child that is no StaticData makes the cast throw.
TEST_F(CombatRecordsTest, AUnitLoadsWhatItsClassNeeds) {
    UnitData& wolf = *Get<UnitData>("wolf");
    std::vector<const IPreloadable*> children;
    wolf.PopulateChildren(children);
    std::string names;
    for (const IPreloadable* child : children)
        names += dynamic_cast<const StaticData&>(*child)._guid + ' ';
    EXPECT_EQ(names, "roar bite run burst rage ");
    AssetSet assets, sprites;
    wolf.PopulateAssets(assets);
    wolf.PopulateSpriteAssets(sprites);
    EXPECT_EQ(assets, AssetSet{{"figures/wolf"}});
    // The model is absent here, since sprites are gathered apart from other assets. Each sprite
    // also has its sheet: the half-body picture is in the skins sheet, the icon in the default
    // one.
    EXPECT_EQ(sprites, (AssetSet{{"portraits/wolf"}, {"units/wolf"}}));
    EXPECT_EQ(wolf.GetPreferedSpriteSheet(wolf._halfbodyIcon), PreloadableUtility::KEY_SPRITE_SHEET_SKINS);
    EXPECT_EQ(wolf.GetPreferedSpriteSheet(wolf._iconAsset), PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT);
}

TEST_F(CombatRecordsTest, SharedJsonHasTheNumbersOnly) {
    std::string globals = ToJson(CombatGlobalsData(), ClassNames::Left);
    // One colon per key, 42 in all, so a field that is newly written or no longer written fails
    // here. A text value with a colon would count too.
    EXPECT_EQ(std::ranges::count(globals, ':'), 1 + 37 + 2 + 2) << globals;
    EXPECT_NE(globals.find(R"("_defaultExecuteEffectHPThreshold":0.2,)"), std::string::npos) << globals;
    std::string wolf = ToJson(*Get<UnitData>("wolf"));
    EXPECT_TRUE(wolf.starts_with(R"({"$type":"QLV.Units.UnitData, Common","_guid":"wolf")")) << wolf;
    // The record sets the icon, model and half-body picture, so their absence shows that they are
    // skipped on purpose and not for being empty.
    for (const char* left :
         {"_enemyBestiaryTypes", "_iconAsset", "_modelAsset", "_overrideDeathColor", "_halfbodyIcon", "_tavernBookConfig"})
        EXPECT_EQ(wolf.find(left), std::string::npos) << left;
    std::string arrow = ToJson(ProjectileData(), ClassNames::Left);
    EXPECT_NE(arrow.find(R"("_speed":)"), std::string::npos);
    // With its closing quote, this matches keys that end in Curve.
    for (const char* left : {"_hitFX", "_trackTarget", "Curve\"", "_aimAtGround"})
        EXPECT_EQ(arrow.find(left), std::string::npos) << left;
}

TEST(BattleResultTest, LargeTeamsKeepTheirLeaders) {
    BattleResult result;
    result.BattleId = "cave";
    result.TimeStarted = 5;
    // Six fighters are one more than are kept whole, so trimming leaves just the leaders, 2 and 4.
    for (int i = 0; i < 6; i++) {
        auto& fighter = result.CharacterResults.emplace_back();
        auto character = std::make_shared<Character>();
        character->UnitDataID = std::to_string(i);
        character->SkinId = "festive";
        character->Equipment[EquipmentSlotType::Head] = "hood";
        fighter.Character = character;
        fighter.IsLeader = i == 2 || i == 4;
        fighter.FinalHealth = 9;
    }
    BattleResult kept = result.TrimForStorage();
    EXPECT_EQ(kept.CharacterIds(), (std::vector<std::string>{"2", "4"}));
    EXPECT_EQ(kept.BattleId, "cave");
    EXPECT_EQ(kept.TimeStarted, 0);
    EXPECT_FALSE(kept.DailyDungeonResult);
    EXPECT_EQ(kept.CharacterResults[0].FinalHealth, 0);
    EXPECT_EQ(kept.CharacterResults[0].Character->SkinId, "");
    EXPECT_EQ(kept.CharacterResults[0].Character->Equipment.Get(EquipmentSlotType::Head), "hood");

    std::string text = ToJson(kept, ClassNames::Left);
    for (std::string dropped : {"EnemyCharacterResults", "Formations", "LootDropped", "EnemiesDefeated", "Rewards",
                                "EnemyResults", "FinalStats", "AbilityUsages", "BuffsRecievedInfo", "AbilityUpgrades"}) {
        // Trimmed collections are written as null, whereas the untrimmed result writes its empty
        // ones as something else. The opening quote keeps a longer key with the same ending from
        // matching.
        EXPECT_TRUE(text.find('"' + dropped + "\":null") != text.npos) << dropped;
        EXPECT_TRUE(ToJson(result).find('"' + dropped + "\":null") == text.npos) << dropped;
    }
    EXPECT_TRUE(text.find("\"Tactics\":[]") != text.npos) << text;
    // Reading null and writing it again must give the same text, so a stored result can be passed
    // on unchanged. The collection can still be filled afterwards.
    BattleResult passedOn = FromJson<BattleResult>(text);
    EXPECT_EQ(ToJson(passedOn, ClassNames::Left), text);
    passedOn.LootDropped["chest"] = 2;
    EXPECT_EQ(FromJson<BattleResult>(ToJson(passedOn)).LootDropped.Get("chest"), 2);

    // Five fighters are within the limit, so those who don't lead stay as well.
    result.CharacterResults.pop_back();
    EXPECT_EQ(result.TrimForStorage().CharacterResults.size(), 5u);
}
