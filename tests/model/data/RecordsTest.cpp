/*
 * Checks behaviour that the record classes add to their plain data: what they ask to be loaded
 * ahead, what they write to shared JSON, and how a store entry takes over a rotating set. The
 * records in WORLD refer to each other by id, so the fixture loads them all together, and the
 * tests then follow those links. Tests may alter a record, since each one builds its own fixture.
 */
#include "engine/base/Json.h"
#include "model/battle/BattleData.h"
#include "model/campaign/WorldData.h"
#include "model/costs/CurrencyData.h"
#include "model/costs/EnergyData.h"
#include "model/loot/LootBoxData.h"
#include "model/store/RotatingStoreSetData.h"
#include "model/store/StoreEntryData.h"
#include "model/units/ClassData.h"
#include "tests/model/RulesTest.h"

static const char* const WORLD = R"([
    {"AbilityData": "burst", "_castFx": {"_onCastStart": {"_fx": "effects/burst"}}, "_abilityEndPayloads": [{}]}, {"AbilityData": "bite"},
    {"AbilityData": "roar"},
    {"ClassData": "wolf", "_iconAsset": "icons/wolf", "_deathAbility": "burst", "_spawnAbilities": ["roar"], "_abilities": ["bite"]},
    {"BuffData": "rage"}, {"HazardData": "fire"}, {"UnitData": "imp"}, {"DungeonSectionData": "room"},
    {"BattleData": "cave", "_dungeonSections": ["room"], "_encounterDirector": "imp", "_playerBaseBuffs": ["rage"],
     "_encounters": [[{"_actions": [{"_ability": "burst", "_hazard": "fire", "_buffs": ["rage"], "_mapLocatorTags": ["a", "b"]}]}]]},
    {"CurrencyData": "gold", "_name": "Gold", "_usePremiumItemFrame": true},
    {"EnergyData": "keys", "_paidRefreshAllowed": true, "_hideInRewards": true}, {"LootBoxData": "box"}, {"FeatureUnlockData": "market"},
    {"RotatingStoreSetData": "set", "_descriptionText": "Wares", "_overrideCostData": [{"_currency": "gold", "_amount": 4}, {}],
     "_requiredFeatureUnlock": "market"},
    {"WorldData": "woods", "_campaignCardAsset": "pictures/woods", "_backgroundAsset": "pictures/woods"}
])";

struct RecordsTest : RulesTest {
    RecordsTest()
        : RulesTest(WORLD) {}
    // Lists the direct children in the order they are reported. Children that aren't records, such
    // as payloads or encounters, have no id and appear as part.
    std::string Children(const IPreloadable& preloadable) {
        std::vector<const IPreloadable*> children;
        preloadable.PopulateChildren(children);
        std::string names;
        for (const IPreloadable* child : children) {
            auto* record = dynamic_cast<const StaticData*>(child);
            names += (record ? record->_guid : "part") + ' ';
        }
        return names;
    }
};

TEST_F(RecordsTest, LoadAheadWhatTheyDependOn) {
    // The part is the payload of burst. The ability on death isn't a child itself, but what it
    // needs is passed up, and its cast effect shows up among the assets of the class below.
    EXPECT_EQ(Children(*Get<ClassData>("wolf")), "bite part roar ") << "of the ability on death only what it depends on";
    AssetSet assets;
    Get<ClassData>("wolf")->PopulateAssets(assets);
    EXPECT_EQ(assets, AssetSet{{"effects/burst"}});
    auto* cave = Get<BattleData>("cave");
    EXPECT_EQ(Children(*cave), "imp part rage room ");
    const EncounterEventAction& action = cave->_encounters[0]._triggeredEvents[0]._actions.list[0];
    EXPECT_EQ(Children(action), "rage fire burst ");
    auto* woods = Get<WorldData>("woods");
    // Both fields hold the same path and still get different sheets, so the choice goes by which
    // field is passed and not by its text. A copy of the reference wouldn't do.
    EXPECT_EQ(woods->GetPreferedSpriteSheet(woods->_campaignCardAsset), PreloadableUtility::KEY_SPRITE_SHEET_HOME);
    EXPECT_EQ(woods->GetPreferedSpriteSheet(woods->_backgroundAsset), PreloadableUtility::KEY_SPRITE_SHEET_BACKGROUNDS);
}

TEST_F(RecordsTest, PlacesOfAnActionAreDrawnAnew) {
    EncounterEventAction& action = Get<BattleData>("cave")->_encounters[0]._triggeredEvents[0]._actions.list[0];
    // Until the locator type is changed, the single tag counts and the list from WORLD is ignored.
    action._mapLocatorTag = "c";
    EXPECT_EQ(action.LocatorTag(), "c");
    action._locatorType = ActionLocatorType::RandomInList;
    std::set<std::string> places;
    // Each call draws again. With even odds, 60 draws miss one of the two places about twice in
    // 2^60 runs.
    for (int i = 0; i < 60; i++)
        places.insert(action.LocatorTag());
    EXPECT_EQ(places, (std::set<std::string>{"a", "b"}));
}

TEST_F(RecordsTest, SharedJsonLeavesOutWhatOnlyScreensNeed) {
    // _usePremiumItemFrame is set in WORLD and must not appear, while an unset description is
    // still written, as null.
    EXPECT_EQ(ToJson(*Get<CurrencyData>("gold"), ClassNames::Left),
              R"({"_guid":"gold","_name":"Gold","_description":null,"_softCurrencyConversion":0,"_dontAllowSelling":false})");
    std::string keys = ToJson(*Get<EnergyData>("keys"), ClassNames::Left);
    // The flag is read from _paidRefreshAllowed but written under this other key, which receivers
    // of the JSON depend on.
    EXPECT_NE(keys.find(R"("PaidRefreshAvailable":true)"), std::string::npos);
    EXPECT_EQ(keys.find("_hide"), std::string::npos);
}

TEST_F(RecordsTest, ABundleTakesThePlaceOfASet) {
    StoreEntryData bundle;
    // The banner and the size are set first to show that SetData resets them and doesn't just fill
    // gaps.
    bundle._bannerText = "Hot!";
    bundle._prefabType = StoreCardPrefabType::Large;
    bundle.SetData(*Get<RotatingStoreSetData>("set"), Get<LootBoxData>("box"));
    EXPECT_EQ(bundle._title, "set");
    EXPECT_EQ(bundle._description, "Wares");
    EXPECT_EQ(bundle._bannerText, "");
    EXPECT_EQ(bundle._prefabType, StoreCardPrefabType::Small);
    // The set has two override costs, and the first one becomes the price.
    EXPECT_EQ(bundle._cost._amount, 4);
    EXPECT_EQ(bundle._lootBox, Get<LootBoxData>("box"));
    EXPECT_EQ(bundle._unlock._guid, "market");
}

TEST_F(RecordsTest, UnknownConditionsNeverHold) {
    // The last row compares equal numbers with a condition outside the other three, so falling
    // back to Equals would show.
    for (auto [condition, left, right, holds] : {std::tuple(Condition::GreaterThan, 2, 1, true),
                                                 {Condition::GreaterThan, 1, 1, false},
                                                 {Condition::LessThan, 1, 2, true},
                                                 {Condition::Equals, 1, 1, true},
                                                 {Condition(7), 1, 1, false}})
        EXPECT_EQ(ConditionUtility::ConditionCheck(condition, left, right), holds);
}
