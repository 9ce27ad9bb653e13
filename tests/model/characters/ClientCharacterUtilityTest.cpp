/*
 * Checks what the client tells a player about a hero: how her class is shown, which battles, gear,
 * stones, training and quests are open to her, who leads a squad as its tank, how much health is
 * left in the clone tower, and how characters are made from templates. Each test gets a new
 * fixture with one character, anna, bound to a unit in WORLD, and one account. Several tests
 * change these step by step, so the order of their lines counts: later expectations build on what
 * earlier lines left behind.
 */
#include "model/characters/ClientCharacterUtility.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/ModInventory.h"
#include "model/loot/CraftItemData.h"
#include "model/units/UnitData.h"
#include "tests/model/RulesTest.h"

// The numbers are tied to the expectations. No test hands out steel, so the swords' recipes can't
// be what makes gear craftable. sword2 has no recipe and asks for a higher level than sword3.
// beast is a ClassData and no CharacterClassData, which makes wolf the unit without a hero's
// class.
static const char* const WORLD = R"([
    {"GlobalsData": "globals", "_characterXPCurve": "experience", "_characterTierBuffs": [["one"], ["one", "two"]], "_globalAssetsData": "assets",
     "_mainCampaign": "main", "_campaignEnergy": "bread", "_raidEnergy": "torches", "_combatGlobals": "combat"},
    {"CombatGlobalsData": "combat"},
    {"GlobalsAssetsData": "assets", "_colorIconHeavyMeleeAsset": "icons/tank"},
    {"StatCurveData": "experience", "_values": {"1": 100}}, {"StatCurveData": "health", "_values": {"1": 100}},
    {"BuffData": "one"}, {"BuffData": "two", "_statModifiers": [{"Value": 50}]}, {"BuffData": "blessing", "_statModifiers": [{"Value": 100}]},
    {"BuffData": "giant", "_statModifiers": [{"ModifierType": "Multiplicative", "Value": 3}]},
    {"EnergyData": "bread"}, {"EnergyData": "torches"},
    {"FeatureUnlockData": "stones"}, {"FeatureUnlockGlobalsData": "features", "_mods": "stones"},
    {"CraftItemData": "iron"}, {"CraftItemData": "silk"}, {"CraftItemData": "ember"}, {"CraftItemData": "steel"},
    {"AbilityData": "slash"}, {"AbilityData": "guard"}, {"AbilityData": "oath"},
    {"CharacterClassData": "knight", "_hitPoints": "health", "_role": "Tank", "_categoryType": "HeavyMelee", "_activeAbility": {"_ability": "slash"},
     "_unlockableAbilities": [{"_ability": "guard", "_minTier": 3}], "_epicAbility": {"_ability": "oath"}},
    {"CharacterClassData": "duelist", "_role": "Damage", "_characterRarity": "Epic"},
    {"CharacterClassData": "archer", "_role": "Damage", "_rangeType": "Ranged"},
    {"ClassData": "beast"},
    {"SkinData": "plain"}, {"ModBoardData": "board", "_modSlots": ["Star", "Circle"]},
    {"AchievementData": "done", "_goals": [{"_calculationType": "HealAmount"}]},
    {"AchievementData": "raider", "_goals": [{"_calculationType": "RaidsCompleted"}, {"_calculationType": "UseAbility", "_validAbilities": ["guard"]}]},
    {"AchievementData": "hunter", "_goals": [{"_calculationType": "DefeatEnemies", "_validUnits": {"_unitList": [{"_unit": "wolf"}]}}]},
    {"UnitData": "anna", "_class": "knight", "_modBoards": ["board"], "_defaultSkin": "plain", "_heartAchievements": ["done", "raider", "hunter"]},
    {"UnitData": "dora", "_class": "duelist"}, {"UnitData": "arne", "_class": "archer"}, {"UnitData": "wolf", "_class": "beast"},
    {"ModData": "star", "_modShape": "Star"}, {"ModData": "circle", "_modShape": "Circle"},
    {"BattleData": "quest1", "_cost": {"_energy": "torches", "_amount": 5}}, {"BattleData": "quest2"}, {"BattleData": "quest3"},
    {"BattleData": "cave", "_cost": {"_energy": "torches", "_amount": 5}},
    {"BattleData": "forest", "_initialUnits": [{"_unit": "wolf"}]}, {"BattleData": "meadow"},
    {"WorldData": "land", "_battles": ["cave"]}, {"CampaignData": "main", "_worlds": ["land"]},
    {"PvPGlobalsData": "arena"}, {"EvilCloneTowerGlobalsData": "tower", "_baseBuffs": ["blessing"], "_floorData": ["ground", "attic"]},
    {"CloneTowerFloorData": "ground"}, {"CloneTowerFloorData": "attic", "_additionalEnemyBuffs": ["giant"]},
    {"EquipmentData": "sword1", "_equipmentSlotType": "Weapon", "_equipmentTier": 1, "_minCharacterLevel": 1, "_unlockCraftingBattle": "quest1",
     "_craftRecipe": {"_craftItems": {"steel": 9}}},
    {"EquipmentData": "sword2", "_equipmentSlotType": "Weapon", "_equipmentTier": 2, "_minCharacterLevel": 10, "_unlockCraftingBattle": "quest2"},
    {"EquipmentData": "sword3", "_equipmentSlotType": "Weapon", "_equipmentTier": 3, "_minCharacterLevel": 5, "_unlockCraftingBattle": "quest3",
     "_craftRecipe": {"_craftItems": {"steel": 9}}},
    {"EquipmentData": "helm1", "_equipmentTier": 1, "_craftRecipe": {"_craftItems": {"iron": 2, "silk": 1}}},
    {"EquipmentData": "helm2", "_equipmentTier": 2, "_craftRecipe": {"_craftItems": {"ember": 1}}},
    {"EquipmentData": "oathstone", "_equipmentSlotType": "LimitBreak", "_craftRecipe": {"_craftItems": {"ember": 1}}}
])";

struct ClientCharacterUtilityTest : RulesTest {
    ClientCharacterUtilityTest()
        : RulesTest(WORLD) {
        anna.UnitDataID = "anna";
    }

    Character anna;
    UserAccount account;
};

TEST_F(ClientCharacterUtilityTest, HowClassesAreShown) {
    using Utility = ClientCharacterUtility;
    // The Tank role borrows the icon of the HeavyMelee category. Any has no icon and gives an
    // empty path, while asking for its name throws.
    EXPECT_EQ(Utility::GetColorIconForRole(ClassRoleType::Tank).Path, "icons/tank");
    EXPECT_EQ(Utility::GetColorIconForClass(ClassCategoryType::Any).Path, "");
    EXPECT_EQ(Utility::GetDisplayString(ClassCategoryType::HeavyMelee), "Tank");
    EXPECT_THROW(Utility::GetDisplayString(ClassCategoryType::Any), std::logic_error);
    EXPECT_EQ(Utility::GetSortOrderForClass(Get<CharacterClassData>("knight")), 6);
    EXPECT_EQ(Utility::GetSortOrderForClass(Get<ClassData>("beast")), 0);
    // Rarity makes the difference between the heroes: duelist is Epic, so dora comes from events,
    // while knight sets no rarity and is recruited.
    for (auto [unit, method] : {std::pair("anna", CharacterUnlockMethod::Recruit),
                                {"dora", CharacterUnlockMethod::Event},
                                {"wolf", CharacterUnlockMethod::None}})
        EXPECT_EQ(Utility::GetCharacterUnlockMethod(Get<UnitData>(unit)), method) << unit;
}

TEST_F(ClientCharacterUtilityTest, RulesOfBattleSlots) {
    BattleData battle;
    auto& squads = battle._characterRestrictionList;
    // All vectors get their size before the expectations take addresses of their elements; a later
    // resize could move them.
    squads.resize(3);
    squads[1].RequirementsList.resize(1);
    squads[1].RequirementsList[0]._roleRestriction = ClassRoleType::Support;
    squads[2].RequirementsList.resize(2);
    squads[2].RequirementsList[1]._tierRestriction = 5;
    squads[2].RequirementsList[0]._roleRestriction = ClassRoleType::Damage;

    // Starts as true to show that the call resets it even when it finds no requirement.
    bool isLeader = true;
    EXPECT_EQ(ClientCharacterUtility::FirstCharacterRequirement(&battle, &isLeader), nullptr);
    EXPECT_FALSE(isLeader);
    EXPECT_TRUE(ClientCharacterUtility::CharacterRequirementsAllowed(&anna, &battle));
    // Up to here the filled list had no effect, as the switch was off. Now the empty squad 0 is
    // skipped, and the first rule is that of squad 1, slot 0.
    battle._useCharacterRestrictions = true;
    EXPECT_EQ(ClientCharacterUtility::FirstCharacterRequirement(&battle, &isLeader), &squads[1].RequirementsList[0]);
    EXPECT_TRUE(isLeader);
    // One requirement met anywhere is enough. anna is a tank, so both role rules fail, and only
    // the tier 5 of squad 2, slot 1 can let her in. The empty squad 0 is no free pass.
    EXPECT_FALSE(ClientCharacterUtility::CharacterRequirementsAllowed(&anna, &battle));
    anna.CurrentTier = 5;
    EXPECT_TRUE(ClientCharacterUtility::CharacterRequirementsAllowed(&anna, &battle));
    EXPECT_EQ(ClientCharacterUtility::GetCharacterRequirementForSquadSlot(&battle, 2, 1), &squads[2].RequirementsList[1]);
    // An index past the end, be it slot or squad, gives nullptr.
    EXPECT_EQ(ClientCharacterUtility::GetCharacterRequirementForSquadSlot(&battle, 2, 2), nullptr);
    EXPECT_EQ(ClientCharacterUtility::GetCharacterRequirementForSquadSlot(&battle, 3, 0), nullptr);
}

TEST_F(ClientCharacterUtilityTest, GearToCraft) {
    auto can = [&](StringIntDictionary materials) {
        // Replaces the whole stock, so each call is judged by its own materials alone.
        account.CraftItems.Edit().Items = std::move(materials);
        return ClientCharacterUtility::CanCraftBetterEquipment(account, &anna);
    };
    // helm1, the next helmet, takes 2 iron and 1 silk, and the silk is missing.
    EXPECT_FALSE(can({{"iron", 2}}));
    EXPECT_TRUE(can({{"iron", 2}, {"silk", 1}}));
    // helm2 takes an ember too, but it is tier 2 and helm1 comes before it, so it can't be the
    // reason.
    EXPECT_TRUE(can({{"ember", 1}})) << "for the limit break";
    EXPECT_FALSE(ClientCharacterUtility::CanCraftBetterEquipment(account, nullptr));

    // silk goes into helm1, the next helmet, so it is needed now; ember is of use later, for
    // helm2. needNow starts with the wrong value, so an output left unwritten would fail.
    for (auto [item, can, now] : {std::tuple("silk", true, true), {"ember", true, false}}) {
        bool needNow = !now;
        EXPECT_EQ(ClientCharacterUtility::CanUseCraftItem(&anna, Get<CraftItemData>(item), &needNow), can) << item;
        EXPECT_EQ(needNow, now) << item;
    }
    EXPECT_FALSE(ClientCharacterUtility::CanUseCraftItem(&anna, nullptr));
}

TEST_F(ClientCharacterUtilityTest, StonesForEmptySlots) {
    auto stone = [](const char* kind, const char* wearer) {
        auto mod = std::make_shared<Mod>();
        mod->ModDataId = kind;
        mod->CharacterEquipped = wearer;
        return mod;
    };
    account.Mods.Edit().AllMods = {stone("star", "dora"), stone("circle", "")};
    auto has = [&] { return ClientCharacterUtility::EmptyModSlotHasAvailableMod(&anna, account); };
    anna.ModBoards["board"].ModBoardLevel = 2;
    EXPECT_FALSE(has()) << "the feature is locked";
    // The key is the unlock that _mods names in the FeatureUnlockGlobalsData.
    account.FeatureUnlocks.Edit()["stones"] = true;
    EXPECT_TRUE(has());
    // EquippedMods runs parallel to _modSlots, and 0 stands for an empty slot. The star's slot is
    // free, but the one star is worn by dora; the free circle finds its slot taken by mod 7.
    anna.ModBoards["board"].EquippedMods = {0, 7};
    EXPECT_FALSE(has()) << "the circle's slot is taken";
    anna.ModBoards.clear();
    EXPECT_FALSE(has()) << "the circle's slot opens with level 2";
    // Even without an entry for the board its first slot is open, so a star that nobody wears
    // fits.
    account.Mods.Edit().AllMods.push_back(stone("star", ""));
    EXPECT_TRUE(has());
}

TEST_F(ClientCharacterUtilityTest, TrainingNeedsMoreThanItTakes) {
    // The level costs 100 and 30 are done, so 70 are missing. A pool of exactly 70 is refused, 71
    // will do. With account level 1 the same 71 don't help, because the account's level limits
    // hers.
    for (auto [accountLevel, pool, can] : {std::tuple(2, 70, false), {2, 71, true}, {1, 71, false}}) {
        account.AccountProgress.Edit().AccountLevel = accountLevel;
        account.TrainingXPInfo.Edit().TrainingXP = pool;
        anna.XPProgress = 30;
        EXPECT_EQ(ClientCharacterUtility::CanLevelUpFromTrainingXP(account, &anna), can) << accountLevel << " " << pool;
    }
}

TEST_F(ClientCharacterUtilityTest, WeaponQuestsByCharacterLevel) {
    auto quest = [&](const char* worn) {
        anna.Equipment[EquipmentSlotType::Weapon] = worn;
        const BattleData* battle = ClientCharacterUtility::GetNextWeaponQuest(&anna, account);
        return battle ? battle->_guid : "";
    };
    EXPECT_EQ(quest(""), "quest1");
    EXPECT_EQ(quest("sword1"), "quest1") << "still open, and on the way to the second";
    account.AccountBattleProgress.Edit()["quest1"].Progress = BattleProgressState::Star1;
    EXPECT_EQ(quest(""), "") << "not beyond the next weapon";
    // The way to the next weapon goes by _minCharacterLevel: sword1 at 1, sword3 at 5, sword2 at
    // 10. The next tier after sword1 is sword2, and with quest1 won, quest3 is the first open one
    // on the way there.
    EXPECT_EQ(quest("sword1"), "quest3") << "the second sword asks for a higher level than the third";
    // No sword has a higher tier, so there is no quest, though quest2 hasn't been won.
    EXPECT_EQ(quest("sword3"), "");
    // A won quest is done with if its weapon has a recipe. sword2 has none, so quest2 stays on
    // offer after the victory.
    for (const char* won : {"quest2", "quest3"})
        account.AccountBattleProgress.Edit()[won].Progress = BattleProgressState::Star1;
    EXPECT_EQ(quest("sword1"), "quest2") << "no smith makes it, so each hero goes for his own";
    account.AccountBattleProgress.Edit().clear();

    anna.Equipment.clear();
    EXPECT_TRUE(ClientCharacterUtility::WeaponQuestAvailable(account, &anna, false));
    // The last argument asks for the energy as well: quest1 costs 5 torches.
    EXPECT_FALSE(ClientCharacterUtility::WeaponQuestAvailable(account, &anna, true)) << "no torches";
    anna.Equipment[EquipmentSlotType::Weapon] = "sword1";
    // sword2, the next tier, asks for level 10, so she is one short.
    anna.CurrentLevel = 9;
    EXPECT_FALSE(ClientCharacterUtility::WeaponQuestAvailable(account, &anna, false));
}

TEST_F(ClientCharacterUtilityTest, HeartsThatABattleFurthers) {
    account.AchievementInfo.Edit().Achievements["done"].State = AchievementState::ReadyToCollect;
    EXPECT_TRUE(ClientCharacterUtility::CanHeartUp(account, &anna));
    // Gives the id of the achievement that the battle would advance. The return value must be true
    // exactly when the output was set.
    auto advanced = [&](const char* battle) {
        AchievementData* achievement = nullptr;
        EXPECT_EQ(ClientCharacterUtility::LoyaltyPossible(&anna, account, Get<BattleData>(battle), &achievement),
                  achievement != nullptr);
        return achievement ? achievement->_guid : "";
    };
    // cave is a raid because it costs torches, the _raidEnergy, and belongs to the main campaign
    // through land. quest1 costs the same but lies in no campaign. forest has a wolf among its
    // units, which is what hunter wants defeated.
    EXPECT_EQ(advanced("cave"), "raider");
    EXPECT_EQ(advanced("quest1"), "") << "no battle of a campaign";
    EXPECT_EQ(advanced("forest"), "hunter");
    EXPECT_EQ(advanced("meadow"), "");
    // guard opens at tier 3, and using it is raider's second goal, so a battle with neither raid
    // nor wolf now helps too.
    anna.CurrentTier = 3;
    EXPECT_EQ(advanced("meadow"), "raider") << "the ability is there now";
}

TEST_F(ClientCharacterUtilityTest, LeaderAndTierBuffs) {
    auto squad = [](std::vector<const char*> units) {
        std::vector<Shared<Character>> characters;
        for (const char* unit : units) {
            auto character = std::make_shared<Character>();
            character->UnitDataID = unit;
            characters.push_back(character);
        }
        return ClientCharacterUtility::GetMainTank(characters)->UnitDataID;
    };
    // The class decides, not the place in the squad: first a tank, then a fighter who isn't
    // ranged. If there are only archers, one of them still has to be returned, since squad
    // dereferences the result.
    EXPECT_EQ(squad({"arne", "dora", "anna"}), "anna");
    EXPECT_EQ(squad({"arne", "dora"}), "dora");
    EXPECT_EQ(squad({"arne", "arne"}), "arne");
    // Tier 1 reads index 0 of _characterTierBuffs and tier 2 index 1. Tier 0 shares the list of
    // tier 1 instead of reading before the start.
    for (auto [tier, buffs] : {std::pair(0, 1u), {1, 1u}, {2, 2u}}) {
        anna.CurrentTier = tier;
        EXPECT_EQ(ClientCharacterUtility::GetTierBuffs(&anna, manager).size(), buffs) << tier;
    }
}

TEST_F(ClientCharacterUtilityTest, HealthInTheCloneTower) {
    auto left = [&](int floor) { return ClientCharacterUtility::GetCloneTowerHealthPercent(floor, manager, account, &anna); };
    EXPECT_TRUE(ClientCharacterUtility::GetCloneTowerIsAlive(account, &anna));
    // Without a tracked entry she counts as alive and at full health.
    EXPECT_EQ(left(1), 1) << "she hasn't fought yet";

    account.CloneTowerInfo.Edit().TrackedCharacters["anna"].Health = 100;
    EXPECT_FALSE(ClientCharacterUtility::GetCloneTowerIsAlive(account, &anna)) << "the server says so, not her health";
    // Full health includes the tower's buffs: 100 from the curve and 100 from blessing. Floors
    // count from 1, so floor 2 is attic, which adds giant: 100 * 3 + 100 = 400. The factor applies
    // to the base alone; otherwise it would be 600.
    EXPECT_EQ(left(1), 100 / 200.0f);
    EXPECT_EQ(left(2), 100 / 400.0f);
    // Tier 2 brings buff two with 50 more, so full health is 100 + 100 + 50.
    anna.CurrentTier = 2;
    EXPECT_EQ(left(1), 100 / 250.0f);
}

TEST_F(ClientCharacterUtilityTest, CharactersFromTemplates) {
    // Neither a missing wrapper nor one without a unit gives a character, and each case reports
    // its own error.
    EXPECT_EQ(ClientCharacterUtility::GenerateCharacterFromUnitWrapper(nullptr), nullptr);
    EXPECT_TRUE(TookError("null unit wrapper"));
    UnitWrapperData wrapper;
    EXPECT_EQ(ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&wrapper), nullptr);
    EXPECT_TRUE(TookError("null unit data"));
    wrapper._unit = Get<UnitData>("anna");
    wrapper._abilityUpgradeLevel = 2;
    wrapper._equipmentTier = 2;
    auto character = ClientCharacterUtility::GenerateCharacterFromUnitWrapper(&wrapper);
    // ASSERT stops the test here, as the lines below dereference the pointer.
    ASSERT_TRUE(character);
    EXPECT_EQ(character->SkinId, "plain");
    // slash, guard and oath all get the wrapper's level, guard too, although its _minTier is 3 and
    // no tier is set here. The size is read before [] could add an entry.
    EXPECT_EQ(character->AbilityUpgrades.size(), 3u);
    EXPECT_EQ(character->AbilityUpgrades["oath"], 2);
    EXPECT_EQ(character->AbilityUpgrades["guard"], 2);
    EXPECT_EQ(character->Equipment[EquipmentSlotType::Head], "helm2");
    EXPECT_EQ(character->Equipment[EquipmentSlotType::Weapon], "sword2");
    // Gear is filled in by tier, and the limit break stays out of it. Contains is asked because []
    // could create the slot.
    EXPECT_FALSE(character->Equipment.Contains(EquipmentSlotType::LimitBreak));
}
