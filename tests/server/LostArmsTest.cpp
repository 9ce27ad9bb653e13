#include "engine/content/Content.h"
#include "model/account/AccountProgressInfo.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/modes/WeaponQuestUtility.h"
#include "model/net/BattleRequests.h"
#include "tests/server/CallerTest.h"

/// The weapons of the game's own records.
struct LostArmsTest : CallerTest {
    LostArmsTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {
        Give({Loot(LootType::CraftItem, 30, "crown-splinter"), Loot(LootType::FeatureUnlock, 1, "open-lost-arms")});
        for (const char* hero : {"aurelia", "morwen", "kestra", "odo", "tamsin", "durgan"})
            Give({Loot(LootType::Character, 5, hero)});
        Edit([](Caller& player) {
            player.Account.AccountProgress.Edit().AccountLevel = 20;
            for (const auto& hero : player.Account.UnlockedCharacters()) {
                Character& grown = player.EditHero(hero->UnitDataID);
                grown.CurrentLevel = 15;
                grown.CurrentTier = 4;
                grown.Equipment = CharacterUtils::GetEquipmentForGivenTier(&grown, 2);
            }
        });
    }
    static std::string Going(const std::string& hero, const std::string& quest) {
        return Format(R"("BattleData": {{"_guid": "{0}"}}, "Characters": ["{1}"])", quest, hero);
    }
};

TEST_F(LostArmsTest, EveryHeroEarnsHisOwnWeaponAndNobodyPaysForAnothers) {
    std::vector<std::string> heroes;
    for (const auto& hero : Me().UnlockedCharacters())
        heroes.push_back(hero->UnitDataID);
    EXPECT_EQ(heroes.size(), 10u);
    for (const std::string& hero : heroes) {
        SCOPED_TRACE(hero);
        const EquipmentData* weapon = CharacterUtils::GetNextBestEquipment(&Hero(hero), EquipmentSlotType::Weapon);
        ASSERT_TRUE(weapon && WeaponQuestUtility::IsEarned(*weapon));
        const std::string quest = weapon->_unlockCraftingBattle._guid, squad = '"' + hero + '"';
        const int before = Has("crown-splinter");
        Do(BATTLE_COMPLETE,
           Report(Start(quest, squad), quest, 0, R"("CharacterResults": [{"Character": {"UnitDataID": ")" + hero + "\"}}]"));
        EXPECT_EQ(Has("crown-splinter"), before) << "a loss is free";
        const auto loot = Do(BATTLE_COMPLETE, Report(Start(quest, squad), quest, 3,
                                                     R"("CharacterResults": [{"Character": {"UnitDataID": ")" + hero + "\"}}]"))
                              .Loot;
        EXPECT_EQ(Hero(hero).Equipment.Get(EquipmentSlotType::Weapon), weapon->_guid);
        EXPECT_EQ(Has("crown-splinter"), before - 3 + int(Text(loot).find("crown-splinter") != std::string::npos));
        EXPECT_EQ(Refused(BATTLE_START, Going(hero, quest)), "403 That weapon isn't for your hero, or not yet");
    }
}

TEST_F(LostArmsTest, WhoHasSpentThePriceSinceHeSetOutKeepsWhatHeWon) {
    const std::string id = Start("founders-armoury", R"("brannoc")");
    const int left = 2;
    Edit([](Caller& player) { player.Account.CraftItems.Edit().Items["crown-splinter"] = left; });
    const auto loot = Do(BATTLE_COMPLETE,
                         Report(id, "founders-armoury", 3, R"("CharacterResults": [{"Character": {"UnitDataID": "brannoc"}}])"))
                          .Loot;
    EXPECT_EQ(Hero("brannoc").Equipment.Get(EquipmentSlotType::Weapon), "founders-blade");
    EXPECT_EQ(Has("crown-splinter"), int(Text(loot).find("crown-splinter") != std::string::npos));
}
