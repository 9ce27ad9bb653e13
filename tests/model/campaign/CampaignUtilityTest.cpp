/*
 * Checks which battles and worlds are open to an account, how stars are counted, which campaigns
 * belong to the powerstones and what a battle asks of its characters. The fixture loads WORLD and
 * holds one account; tests write progress, feature unlocks or characters into it through Edit and
 * then ask CampaignUtility. The requirement cases bring their own battle records, read from JSON
 * on the spot.
 */
#include "model/campaign/CampaignUtility.h"
#include "engine/base/Json.h"
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/EquipmentData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/UnitData.h"
#include "tests/model/RulesTest.h"

// story opens world after world, while stones has _parallelWorldUnlock and waits for the feature
// gate. The world nowhere is in no campaign and has no battles, and stray is in no world.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_mainCampaign": "story", "_modCampaignMagic": "stones"}, {"FeatureUnlockData": "gate"},
    {"CampaignData": "story", "_worlds": ["coast", "hills"]}, {"WorldData": "coast", "_battles": ["a", "b"]},
    {"WorldData": "hills", "_battles": ["c"]},
    {"CampaignData": "stones", "_worlds": ["mine", "pit"], "_parallelWorldUnlock": true, "_featureUnlock": "gate"},
    {"WorldData": "mine", "_battles": ["d"]}, {"WorldData": "pit", "_battles": ["e", "f"]},
    {"WorldData": "nowhere"}, {"BattleData": "a"}, {"BattleData": "b"}, {"BattleData": "c"}, {"BattleData": "d"},
    {"BattleData": "e"}, {"BattleData": "f"}, {"BattleData": "stray"},
    {"CharacterClassData": "knight"}, {"UnitData": "hero", "_class": "knight"},
    {"EquipmentData": "helmet", "_equipmentTier": 1}, {"EquipmentData": "crown", "_equipmentTier": 4}
])";

struct CampaignUtilityTest : RulesTest {
    CampaignUtilityTest()
        : RulesTest(WORLD) {}
    // No campaign means the main one, story. An empty string stands for no battle.
    std::string Highest(const char* campaign, const char* world = nullptr) {
        const auto* battle = CampaignUtility::GetHighestAvailableBattle(account, campaign ? Get<CampaignData>(campaign) : nullptr,
                                                                        world ? Get<WorldData>(world) : nullptr);
        return battle ? battle->_guid : "";
    }

    UserAccount account;
};

TEST_F(CampaignUtilityTest, BattlesOpenInTheirOrder) {
    // With b complete but not a, c stays shut: the next world needs all battles of the one before.
    // Once the gate is open, d and e open together as the first battles of parallel worlds, and f
    // waits for e. With e complete and the gate shut, f doesn't follow.
    struct {
        const char* complete;
        bool gate;
        const char *open, *ofStory, *ofPit;
    } cases[] = {
        {"", false, "a", "a", ""},       {"a", false, "ab", "b", ""},      {"b", false, "ab", "b", ""},
        {"ab", true, "abcde", "c", "e"}, {"abc", true, "abcde", "c", "e"}, {"e", true, "adef", "a", "f"},
        {"e", false, "ae", "a", "e"},  // what is complete stays open
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.complete);
        // Progress from the row before would open battles in this one.
        account = {};
        account.FeatureUnlocks.Edit()["gate"] = c.gate;
        for (char battle : std::string_view(c.complete))
            account.AccountBattleProgress.Edit()[std::string(1, battle)].Progress = BattleProgressState::Star1;
        std::string open;
        for (const char* battle : {"a", "b", "c", "d", "e", "f", "stray"})
            if (!CampaignUtility::IsBattleLocked(account, Get<BattleData>(battle)))
                open += battle;
        EXPECT_EQ(open, c.open);
        EXPECT_EQ(Highest(nullptr), c.ofStory);
        EXPECT_EQ(Highest("stones", "pit"), c.ofPit);
        // In a campaign of parallel worlds there is no highest battle until a world is given, even
        // with d and e open.
        EXPECT_EQ(Highest("stones"), "");
    }
}

TEST_F(CampaignUtilityTest, StarsAreCounted) {
    account.AccountBattleProgress.Edit()["a"].Progress = BattleProgressState::Star2;
    // Naming the key is enough to create an entry: b counts as attempted, though it has no stars.
    account.AccountBattleProgress.Edit()["b"];
    int stars, most;
    EXPECT_TRUE(CampaignUtility::IsBattleComplete(account, Get<BattleData>("a"), &stars));
    EXPECT_EQ(stars, 2);
    EXPECT_FALSE(CampaignUtility::IsBattleComplete(account, Get<BattleData>("b"), &stars));
    EXPECT_EQ(stars, 0);
    EXPECT_TRUE(CampaignUtility::HasBattleBeenAttempted(account, Get<BattleData>("b")));
    EXPECT_FALSE(CampaignUtility::HasBattleBeenAttempted(account, Get<BattleData>("c")));
    // a gives 2 and b 0; the most is 3 for each of the 2 battles.
    EXPECT_EQ(CampaignUtility::TotalStarsForWorldOfDifficulty(account, Get<WorldData>("coast"), &most), 2);
    EXPECT_EQ(most, 6);
    EXPECT_FALSE(CampaignUtility::IsWorldComplete(account, Get<WorldData>("coast")));
    // A world without battles has nothing left to complete, but it is locked, since no campaign
    // lists it.
    EXPECT_TRUE(CampaignUtility::IsWorldComplete(account, Get<WorldData>("nowhere")));
    EXPECT_TRUE(CampaignUtility::IsWorldLocked(account, Get<WorldData>("nowhere")));
}

TEST_F(CampaignUtilityTest, PowerstoneCampaignsAreKnownByAnyOfTheirParts) {
    auto *story = Get<CampaignData>("story"), *stones = Get<CampaignData>("stones");
    auto *mine = Get<WorldData>("mine"), *nowhere = Get<WorldData>("nowhere");
    auto* battle = Get<BattleData>("e");
    EXPECT_TRUE(CampaignUtility::IsModCampaign(stones));
    EXPECT_TRUE(CampaignUtility::IsModCampaign(nullptr, mine));
    EXPECT_TRUE(CampaignUtility::IsModCampaign(nullptr, nullptr, battle));
    EXPECT_FALSE(CampaignUtility::IsModCampaign(story, mine, battle)) << "the first given decides";
    // e belongs to stones, but nowhere is asked before it and belongs to no campaign.
    EXPECT_FALSE(CampaignUtility::IsModCampaign(nullptr, nowhere, battle));
    EXPECT_FALSE(CampaignUtility::IsModCampaign(nullptr));
}

TEST_F(CampaignUtilityTest, BattlesAskForFittingCharacters) {
    using enum CampaignUtility::BattleRequirementError;
    // Unlocked: one of tier 3 in good gear, one of tier 1 in worse.
    auto& characters = account.Characters.Edit();
    // The locked character is as good as the first. If it counted, the case that asks for 3
    // characters would pass.
    for (auto [tier, gear, unlocked] : {std::tuple(3, "crown", true), {1, "helmet", true}, {3, "crown", false}}) {
        auto character = std::make_shared<Character>();
        character->UnitDataID = "hero";
        character->CurrentTier = tier;
        character->IsUnlocked = unlocked;
        character->Equipment[EquipmentSlotType::Weapon] = gear;
        characters.push_back(character);
    }
    // Squad sizes add up: [2, 1] asks for 3 and the account has 2, so one is short unless an NPC
    // fills the place. The empty entry beside the NPC fills none, as [2, 2] shows: 4 asked, 3
    // there. One character has gear of tier 2 or more, so a squad of 2 gives LowGear at that
    // minimum, while a squad of 1 passes even at 4.
    struct {
        const char* battle;
        CampaignUtility::BattleRequirementError error;
    } cases[] = {
        {R"("_squadSizes": [1, 1])", None},
        {R"("_squadSizes": [2, 1])", NotEnoughCharacters},
        {R"("_squadSizes": [2, 1], "_npcCharacters": [{"_unitList": [{"_unit": "hero"}, {}]}])", None},
        {R"("_squadSizes": [2, 2], "_npcCharacters": [{"_unitList": [{"_unit": "hero"}, {}]}])", NotEnoughCharacters},
        {R"("_minimumCharacters": 3)", NotEnoughCharacters},
        {R"("_squadSizes": [2], "_minimumGearTier": 1)", None},
        {R"("_squadSizes": [2], "_minimumGearTier": 2)", LowGear},
        {R"("_squadSizes": [1], "_minimumGearTier": 4)", None},
        {R"("_squadSizes": [1], "_useCharacterRestrictions": true, "_characterRestrictionList": [[{"_tierRestriction": 3}]])",
         None},
        {R"("_squadSizes": [2], "_useCharacterRestrictions": true, "_characterRestrictionList": [[{"_tierRestriction": 3}]])",
         CharacterRequirementNotMet},
        {R"("_squadSizes": [1], "_useCharacterRestrictions": true, "_characterRestrictionList": [[{}], [{"_tierRestriction": 4}]])",
         CharacterRequirementNotMet},
        {R"("_squadSizes": [1], "_characterRestrictionList": [[{"_tierRestriction": 4}]])", None},
    };
    // Restrictions count when _useCharacterRestrictions is set, and then every list has to be met:
    // in the case with two lists the first asks for nothing, but no character has the tier 4 of
    // the second.
    for (auto& c : cases) {
        SCOPED_TRACE(c.battle);
        // A row holds just some fields, so the braces and the id are put around it here. records
        // owns the battle and has to outlive the pointer taken from it.
        auto records = ReadRecords("test", R"({"BattleData": "battle", )" + std::string(c.battle) + "}", StaticData::_classTable);
        CampaignUtility::BattleRequirementError error;
        EXPECT_EQ(CampaignUtility::MeetsBattleRequirements(account, static_cast<BattleData*>(records[0].get()), &error),
                  c.error == None);
        EXPECT_EQ(error, c.error);
    }
}
