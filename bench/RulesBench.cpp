/*
 * Times two rules over a whole roster: the badge checks and the power rating. A Veteran writes a
 * small world as JSON, reads it into its own StaticDataManager and then fills an account whose ids
 * must match that text. Player() makes one Veteran for both benchmarks, so a change that one made
 * to the account would be seen by the other.
 */
#include "engine/base/Format.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/ModInventory.h"
#include "model/data/CommonServiceProvider.h"
#include "model/data/StaticDataCatalog.h"
#include "model/data/StaticDataManager.h"
#include <benchmark/benchmark.h>

/// A player who has been there for years: 150 characters, 500 powerstones, 1,500 achievements.
struct Veteran : IServiceProvider {
    Veteran() {
        // The provider is this very object and GetService hands out the address of its manager, so
        // a Veteran has to stay where it was built. Fill comes last because it asks the populated
        // manager for the achievements.
        CommonServiceProvider::Provider = this;
        CatalogReader reader;
        reader.ReadFile("world.json", World());
        for (const std::string& fault : reader.Faults())
            throw std::runtime_error(fault);
        manager.Populate(reader.Records());
        Fill();
    }
    // The name is compared as text; a request for another service gets null.
    void* GetService(std::string_view className) override { return className == "StaticDataManager" ? &manager : nullptr; }

    // The order matters: it is also that of the board's _modSlots in World(), and Fill uses the
    // slot number as an index here. Slot 2 therefore gets a Pentagon in both places.
    static std::vector<std::string> Shapes() { return {"Triangle", "Square", "Pentagon", "Star", "Circle", "Diamond"}; }
    static std::string World() {
        // The array stays open at the end of this text. What is added later starts with a comma,
        // and the return adds the closing bracket.
        std::string text = R"([
            {"GlobalsData": "globals", "_characterXPCurve": "curve", "_characterShardCurve": "curve", "_abilityUpgradeTierRequirements": [0, 1, 2, 3],
             "_powerRatingLevelMultiplier": {"1": 2}, "_powerRatingTierMultiplier": {"1": 5}, "_powerRatingAbilityLevelMultiplier": {"1": 3},
             "_powerRatingModTierMultiplier": {"1": 4}, "_powerRatingEquipmentMultiplier": {"Head": {"1": 2}, "Weapon": {"1": 3}}},
            {"StatCurveData": "curve", "_values": {"1": 10, "2": 20, "3": 30, "4": 40, "5": 50, "6": 60}},
            {"FeatureUnlockData": "stones"}, {"FeatureUnlockGlobalsData": "features", "_mods": "stones"},
            {"CurrencyData": "gold"}, {"CostCollectionData": "price", "_costs": [{"_currency": "gold", "_amount": 1000}]},
            {"AbilityData": "strike"}, {"AbilityData": "guard"}, {"CraftItemData": "iron"}, {"BattleData": "quest"},
            {"ModBoardData": "board", "_modSlots": ["Triangle", "Square", "Pentagon", "Star", "Circle", "Diamond"]})";
        for (const std::string& shape : Shapes())
            text += Format(R"(, {"ModData": "{0}", "_modShape": "{0}", "_tier": 3})", shape);
        // The number ties a unit to its class, its heart achievement and its equipment. Fill makes
        // its characters with the same numbers, so the two loops must keep the same bound.
        for (int i = 0; i < 150; i++) {
            text += Format(
                R"(, {"CharacterClassData": "class{0}", "_activeAbility": {"_ability": "strike", "_levelData": [{"_upgradeCostData": "price"}]},
                              "_unlockableAbilities": [{"_ability": "guard", "_minTier": 1, "_levelData": [{"_upgradeCostData": "price"}]}]},
                              {"AchievementData": "heart{0}", "_goals": [{"_calculationType": "HealAmount", "_hpAmount": 100}]},
                              {"UnitData": "unit{0}", "_class": "class{0}", "_modBoards": ["board"], "_heartAchievements": ["heart{0}"]})",
                i);
            // Five slots in eight tiers are 40 pieces for a class and 6,000 in all, so a search
            // for better equipment has many to pass over that belong to other classes.
            for (const char* slot : {"Head", "Body", "Legs", "Weapon", "Accessory"})
                for (int tier = 1; tier <= 8; tier++)
                    text += Format(
                        R"(, {"EquipmentData": "{1}{2}of{0}", "_equipmentSlotType": "{1}", "_equipmentTier": {2}, "_classRestrictions": ["class{0}"],
                                      "_craftRecipe": {"_craftItems": {"iron": 10} }, "_unlockCraftingBattle": "quest"})",
                        i, slot, tier);
        }
        // Together with the 150 heart achievements above, these make 1,500.
        for (int i = 0; i < 1350; i++)
            text += Format(
                R"(, {"AchievementData": "feat{0}", "_goals": [{"_calculationType": "HealAmount", "_hpAmount": 100}]})", i);
        return text + "]";
    }

    /// Everything is nearly there, so that every check goes to its end.
    void Fill() {
        account.AccountProgress.Edit().AccountLevel = 50;
        account.FeatureUnlocks.Edit()["stones"] = true;
        // One short of the 10 iron in each recipe; the 999 gold below is likewise one short of the
        // price of 1,000.
        account.CraftItems.Edit().Items["iron"] = 9;
        account.Currencies.Edit().Items["gold"] = 999;
        auto& mods = account.Mods.Edit().AllMods;
        auto& characters = account.Characters.Edit();
        for (int i = 0; i < 150; i++) {
            auto character = std::make_shared<Character>();
            character->UnitDataID = Format("unit{0}", i);
            character->CurrentTier = 2;
            // The name has to come out as World() spells the ids, slot, tier, "of" and number:
            // Head3of7 for character 7. Wearing tier 3 leaves tiers 4 to 8 as better ones.
            for (auto [slot, name] : {std::pair(EquipmentSlotType::Head, "Head"), {EquipmentSlotType::Weapon, "Weapon"}})
                character->Equipment[slot] = Format("{0}3of{1}", name, i);
            auto& board = character->ModBoards["board"];
            board.ModBoardLevel = 6;
            // Six mods go to a character until there are 500: the first 83 get full boards with
            // 498, the next gets two, and the other 66 have empty slots.
            for (int slot = 0; slot < 6 && mods.size() < 500; slot++) {
                auto mod = std::make_shared<Mod>();
                // The size before the push plus one gives ids from 1 to 500 without a repeat.
                mod->ModId = int(mods.size()) + 1;
                mod->ModDataId = Shapes()[slot];
                // The link is kept on both sides, here by unit id and on the board by mod id, so
                // both must be set together.
                mod->CharacterEquipped = character->UnitDataID;
                board.EquippedMods.push_back(mod->ModId);
                mods.push_back(mod);
            }
            characters.push_back(character);
        }
        std::vector<AchievementData*> all;
        manager.Get(all);
        // One entry of progress for the one goal that each achievement has: 99 of the 100 hit
        // points asked for.
        for (AchievementData* data : all)
            account.AchievementInfo.Edit().Achievements[data->_guid].Progress = {99};
        manager.Get(achievements);
    }

    StaticDataManager manager;
    // Plain pointers got from the manager, gathered beforehand so that the timed loop doesn't
    // include the search for them.
    std::vector<AchievementData*> achievements;
    UserAccount account;
};

// The static is built on the first call. Both benchmarks call this ahead of their loops, which
// keeps the building out of the figures.
static Veteran& Player() {
    static Veteran player;
    return player;
}

/// To reach: under 1 ms.
static void AllBadges(benchmark::State& state) {
    Veteran& player = Player();
    const UserAccount& account = player.account;
    for (auto _ : state) {
        // The sum has no meaning of its own; handing it to DoNotOptimize keeps the compiler from
        // dropping the calls. One round is seven checks for each of 150 characters, then 1,500
        // achievements.
        int badges = 0;
        for (auto& character : *account.Characters) {
            badges += ClientCharacterUtility::CanCraftBetterEquipment(account, character.get());
            badges += ClientCharacterUtility::EmptyModSlotHasAvailableMod(character.get(), account);
            badges += ClientCharacterUtility::CanHeartUp(account, character.get());
            badges += ClientCharacterUtility::CanLevelUpFromTrainingXP(account, character.get());
            badges += ClientCharacterUtility::WeaponQuestAvailable(account, character.get(), true);
            badges += CharacterUtils::CanUpgradeAnyAbility(character.get(), account);
            badges += CharacterUtils::CanTierUp(character.get());
        }
        for (AchievementData* achievement : player.achievements)
            badges += AchievementUtility::AchievementReady(account, achievement);
        benchmark::DoNotOptimize(badges);
    }
}
BENCHMARK(AllBadges)->Unit(benchmark::kMillisecond);

/// To reach: under 0.2 ms.
static void PowerOfTheRoster(benchmark::State& state) {
    Veteran& player = Player();
    // One round rates all 150 characters, so 0.2 ms allows about 1.3 microseconds for each.
    for (auto _ : state) {
        int power = 0;
        for (auto& character : *player.account.Characters)
            power += CharacterUtils::CalculatePowerLevel(character.get(), player.account, player.manager);
        benchmark::DoNotOptimize(power);
    }
}
BENCHMARK(PowerOfTheRoster)->Unit(benchmark::kMillisecond);
