/*
 * Works out what the screens show and hint about a character: icons, names and sort order, and
 * whether something can be crafted, collected, levelled or fought for right now. The rules about
 * the character itself come from CharacterUtils; this code joins them with the account's state,
 * such as craft items, mods, achievements, battles won and clone tower health. The look-ups by
 * category share one constant table and read their icons from the global assets. Neither the
 * account nor the characters given are changed, and the one character built here is new.
 */
#include "model/characters/ClientCharacterUtility.h"
#include "engine/base/MemberName.h"
#include "model/account/AccountBattleProgress.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/CloneTowerInfo.h"
#include "model/account/TrainingXPInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterRequirementData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/ModsUtility.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsAssetsData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/CraftItemData.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/modes/CloneTowerUtility.h"
#include "model/modes/EvilCloneTowerGlobalsData.h"
#include "model/modes/WeaponQuestUtility.h"
#include "model/stats/StatCurveData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"

// Needs the global records to be loaded already, since it follows them without a check.
static const GlobalsAssetsData& Assets() { return *Records().Globals()->_globalAssetsData; }

namespace {

using Icons = GlobalsAssetsData;

// The icons are pointers to members: a row says which field to read, and the asset itself is read
// at each look-up. So the table can be constant and still follow the loaded assets.
struct CategoryLook {
    ClassCategoryType Category;
    const char* Name;
    int SortOrder;
    AssetReference Icons::* Icon;
    AssetReference Icons::* ColorIcon;
};

// Sort orders start at 1, because GetSortOrderForClass gives 0 where there is no row. A new
// category needs a row here, or it has no icons and GetDisplayString throws for it.
constexpr CategoryLook CATEGORIES[] = {
    {ClassCategoryType::MagicalRanged, "Magic DPS", 1, &Icons::_categoryIconRangedMagicalAsset,
     &Icons::_colorIconRangedMagicalAsset},
    {ClassCategoryType::PhysicalRanged, "Ranged DPS", 2, &Icons::_categoryIconRangedPhysicalAsset,
     &Icons::_colorIconRangedPhysicalAsset},
    {ClassCategoryType::MediumMelee, "Medium DPS", 3, &Icons::_categoryIconMediumMeleeAsset, &Icons::_colorIconMediumMeleeAsset},
    {ClassCategoryType::LightMelee, "Light DPS", 4, &Icons::_categoryIconLightMeleeAsset, &Icons::_colorIconLightMeleeAsset},
    {ClassCategoryType::Support, "Support", 5, &Icons::_categoryIconSupportAsset, &Icons::_colorIconSupportAsset},
    {ClassCategoryType::HeavyMelee, "Tank", 6, &Icons::_categoryIconHeavyMeleeAsset, &Icons::_colorIconHeavyMeleeAsset},
};

/// Nothing for Any.
const CategoryLook* LookOf(ClassCategoryType category) {
    // The iterator of a plain array is a pointer to its element, so it can be returned as it is.
    auto found = std::ranges::find(CATEGORIES, category, &CategoryLook::Category);
    return found == std::end(CATEGORIES) ? nullptr : found;
}

}  // namespace

// A category without a row gives an empty reference, as does GetColorIconForClass.
AssetReference ClientCharacterUtility::GetIconForClassCategory(ClassCategoryType category) {
    const CategoryLook* look = LookOf(category);
    return look ? Assets().*look->Icon : AssetReference();
}

AssetReference ClientCharacterUtility::GetColorIconForClass(ClassCategoryType category) {
    const CategoryLook* look = LookOf(category);
    return look ? Assets().*look->ColorIcon : AssetReference();
}

AssetReference ClientCharacterUtility::GetColorIconForRole(ClassRoleType role) {
    switch (role) {
    case ClassRoleType::Tank: return GetColorIconForClass(ClassCategoryType::HeavyMelee);
    // Damage spans several categories, so the light melee icon stands for all of them.
    case ClassRoleType::Damage: return GetColorIconForClass(ClassCategoryType::LightMelee);
    case ClassRoleType::Support: return GetColorIconForClass(ClassCategoryType::Support);
    default: return {};
    }
}

// Shows one icon even if several restrictions are set: class comes before faction, faction before
// category, category before role. A class without a unit, or a first faction without a record,
// gives an empty reference and doesn't fall through to the next kind.
AssetReference ClientCharacterUtility::GetIconForCharacterRequirement(const CharacterRequirementData& restriction) {
    if (const CharacterClassData* characterClass = restriction._classRestriction) {
        const UnitData* unit = CharacterUtils::GetUnitDataFromCharacterClassData(characterClass);
        return unit ? unit->_iconAsset : AssetReference();
    }
    if (!restriction._factionRestrictions.empty()) {
        // IsMatch accepts any faction in the list, but there is room for one icon, so the first
        // one's is taken.
        const FactionData* faction = restriction._factionRestrictions.front();
        return faction ? faction->_iconAsset : AssetReference();
    }
    if (restriction._categoryRestriction != ClassCategoryType::Any)
        return GetColorIconForClass(restriction._categoryRestriction);
    return GetColorIconForRole(restriction._roleRestriction);
}

// Callers must not pass Any or another category without a row, because this throws instead of
// giving an empty text.
std::string ClientCharacterUtility::GetDisplayString(ClassCategoryType category) {
    if (const CategoryLook* look = LookOf(category))
        return look->Name;
    throw std::logic_error(MemberName(category));
}

// A null character, or one without a character class, counts as not epic.
bool ClientCharacterUtility::IsEpic(const Character* character) {
    const CharacterClassData* heroClass = character ? CharacterUtils::GetCharacterClass(character) : nullptr;
    return heroClass && heroClass->_characterRarity == CharacterRarity::Epic;
}

// Compares the defence curves at this level with the usual rating. It has to be exceeded: if 100
// is usual, 100 doesn't count and 101 does. Magical is tested first and wins if both exceed it,
// and Any means that neither does. A missing curve counts as usual.
ClassDamageType ClientCharacterUtility::ArmouredAgainst(const CharacterClassData& heroClass, int level) {
    int usual = Records().Globals()->_combatGlobals->_damageTypeRatingDefaultValue;
    auto excels = [&](const StatCurveData* curve) { return curve && curve->Evaluate(level) > usual; };
    return excels(heroClass._magicalDefenseMultiplier)    ? ClassDamageType::Magical
           : excels(heroClass._physicalDefenseMultiplier) ? ClassDamageType::Physical
                                                          : ClassDamageType::Any;
}

// Null, another kind of class and a category without a row all give 0, which is lower than any
// order in the table.
int ClientCharacterUtility::GetSortOrderForClass(const ClassData* classData) {
    auto* characterClass = dynamic_cast<const CharacterClassData*>(classData);
    const CategoryLook* look = characterClass ? LookOf(characterClass->_categoryType) : nullptr;
    return look ? look->SortOrder : 0;
}

CharacterUnlockMethod ClientCharacterUtility::GetCharacterUnlockMethod(const UnitData* data) {
    // Null data, debug characters and units without a character class all end up as None.
    auto* characterClass = data && !data->_isDebugCharacter ? dynamic_cast<CharacterClassData*>(data->_class.Data()) : nullptr;
    if (!characterClass)
        return CharacterUnlockMethod::None;
    return characterClass->_characterRarity == CharacterRarity::Epic ? CharacterUnlockMethod::Event
                                                                     : CharacterUnlockMethod::Recruit;
}

// Gives every unit of the class, debug characters included. The class is compared by id and may be
// of any kind.
std::vector<UnitData*> ClientCharacterUtility::GetUnitDataFromClass(const ClassData* classdata) {
    auto units = AllRecords<UnitData>();
    std::erase_if(units, [&](UnitData* unit) { return unit->_class._guid != classdata->_guid; });
    return units;
}

const CharacterRequirementData* ClientCharacterUtility::GetCharacterRequirementForSquadSlot(const BattleData* battleData,
                                                                                            int squadIndex, int slotIndex) {
    auto& squads = battleData->_characterRestrictionList;
    // The casts to size_t also catch negative indices: -1 becomes a huge number and fails the same
    // comparison. The squad has to be checked before its slots are counted.
    if (!battleData->_useCharacterRestrictions || size_t(squadIndex) >= squads.size() ||
        size_t(slotIndex) >= squads[squadIndex].RequirementsList.size())
        return nullptr;
    return &squads[squadIndex].RequirementsList[slotIndex];
}

// Takes the first squad that has any requirements and gives the first of them. `isLeader` is
// written whether or not one is found, and is true if that squad has exactly one requirement.
const CharacterRequirementData* ClientCharacterUtility::FirstCharacterRequirement(const BattleData* battleData, bool* isLeader) {
    auto& squads = battleData->_characterRestrictionList;
    auto squad = std::ranges::find_if(squads, [](auto& rules) { return !rules.RequirementsList.empty(); });
    bool isThere = battleData->_useCharacterRestrictions && squad != squads.end();
    // `isThere` has to come first, since `squad` may be the end of the list and must not be
    // followed then.
    if (isLeader)
        *isLeader = isThere && squad->RequirementsList.size() == 1;
    return isThere ? &squad->RequirementsList.front() : nullptr;
}

// One matching slot in any squad is enough. The battle's switch for restrictions isn't looked at
// here; CharacterRequirementsAllowed does that.
bool ClientCharacterUtility::IsCharacterRequiredForBattle(const Character* character, const BattleData* battle) {
    for (const CharacterRequirementList& squad : battle->_characterRestrictionList)
        for (const CharacterRequirementData& requirement : squad.RequirementsList)
            if (CharacterUtils::IsMatch(character, requirement))
                return true;
    return false;
}

bool ClientCharacterUtility::CharacterRequirementsAllowed(const Character* character, const BattleData* battleData) {
    return !battleData->_useCharacterRestrictions || IsCharacterRequiredForBattle(character, battleData);
}

bool ClientCharacterUtility::IsAbilityUnlocked(const Character* character, const IUnlockableAbility* ability) {
    return character->CurrentTier >= ability->MinTier();
}

bool ClientCharacterUtility::CanCraftEquipment(const UserAccount& account, const EquipmentData* data) {
    auto& recipe = data->_craftRecipe._craftItems;
    // An empty recipe means that the piece can't be crafted, not that it is free; all_of alone
    // would be true for it. An item without an entry counts as not owned: if 3 of one and 1 of
    // another are needed, owning 3 of the first alone isn't enough.
    return !recipe.empty() && std::ranges::all_of(recipe, [&](auto& needed) {
        const int* owned = account.CraftItems->Items.Find(needed.first._guid);
        return owned && *owned >= needed.second;
    });
}

/// The next piece for a slot, if the character may wear it by now.
static EquipmentData* NextWearable(const Character* character, EquipmentSlotType slot) {
    // Level and tier limit count here, and generic pieces are refused. Crafting hints rely on this
    // to stay quiet about pieces that can't be worn yet.
    EquipmentData* next = CharacterUtils::GetNextBestEquipment(character, slot);
    return next && CharacterUtils::CanEquip(character, next, false, true) ? next : nullptr;
}

// One slot is enough: its next piece must be wearable and all its ingredients owned. A null
// character gives false.
bool ClientCharacterUtility::CanCraftBetterEquipment(const UserAccount& account, const Character* character) {
    return character && std::ranges::any_of(EQUIPMENT_SLOTS, [&](EquipmentSlotType slot) {
               const EquipmentData* next = NextWearable(character, slot);
               return next && CanCraftEquipment(account, next);
           });
}

static bool IsMadeFrom(const EquipmentData& equipment, const CraftItemData& craftItem) {
    return std::ranges::any_of(equipment._craftRecipe._craftItems,
                               [&](auto& needed) { return needed.first._guid == craftItem._guid; });
}

// Asks twice: first whether the next wearable piece of a slot needs the item, then whether any
// piece valid for the character does, whatever its tier or level. `needNow` gets the first answer,
// also when the result is false.
bool ClientCharacterUtility::CanUseCraftItem(const Character* character, const CraftItemData* craftItem, bool* needNow) {
    auto isUsedIn = [&](auto condition) {
        // The check for a null item protects both conditions below, which follow the pointer.
        return craftItem && std::ranges::any_of(EQUIPMENT_SLOTS, [&](EquipmentSlotType slot) {
                   return slot != EquipmentSlotType::LimitBreak && condition(slot);
               });
    };
    bool isNeededNow = isUsedIn([&](EquipmentSlotType slot) {
        const EquipmentData* next = NextWearable(character, slot);
        return next && IsMadeFrom(*next, *craftItem);
    });
    if (needNow)
        *needNow = isNeededNow;
    return isNeededNow || isUsedIn([&](EquipmentSlotType slot) {
               // What the character wears plays no part here, so pieces below its present gear
               // count as well.
               return std::ranges::any_of(CharacterUtils::GetAllValidEquipmentForSlot(character, slot),
                                          [&](EquipmentData* equipment) { return IsMadeFrom(*equipment, *craftItem); });
           });
}

bool ClientCharacterUtility::EmptyModSlotHasAvailableMod(const Character* character, const UserAccount& account) {
    if (!account.FeatureUnlocks->Get(Records().Get<FeatureUnlockGlobalsData>()->_mods._guid))
        return false;
    // A copy, because the id may be replaced below. If the character has neither chosen nor
    // touched a board, the first one of its unit is used.
    std::string boardId = CharacterUtils::BoardInUse(character);
    if (boardId.empty())
        if (const UnitData* unit = CharacterUtils::GetUnitData(character); unit && !unit->_modBoards.list.empty())
            boardId = unit->_modBoards.list.front()._guid;
    const ModBoardData* board = boardId.empty() ? nullptr : Records().Get<ModBoardData>(boardId);
    if (!board)
        return false;

    const ModBoard* own = character->ModBoards.Find(boardId);
    // The board's level is the number of open slots, up to those that it has: level 3 of 8 slots
    // opens 3. A board not touched yet counts as level 1. A negative level is raised to 0 first,
    // or the cast would turn it into a huge number and open everything.
    size_t open = std::min(board->_modSlots.size(), size_t(own ? std::max(own->ModBoardLevel, 0) : 1));
    std::set<ModShape> emptySlots;
    // The list of equipped mods may be shorter than the open slots; what lies past its end is
    // empty, just like an id of 0. The set keeps shapes, since the shape alone decides which mod
    // fits.
    for (size_t i = 0; i < open; i++)
        if (!own || i >= own->EquippedMods.size() || own->EquippedMods[i] == 0)
            emptySlots.insert(board->_modSlots[i]);
    if (emptySlots.empty())
        return false;
    return std::ranges::any_of(account.Mods->AllMods, [&](auto& mod) {
        // Mods that some character wears don't count as available. Empty entries and mods without
        // data are passed over.
        const ModData* data = mod && mod->CharacterEquipped.empty() ? ModsUtility::ModData(mod.get()) : nullptr;
        return data && emptySlots.contains(data->_modShape);
    });
}

// Looks for a heart that is finished but not yet collected; those already claimed are counted by
// CharacterUtils::GetTotalHearts.
bool ClientCharacterUtility::CanHeartUp(const UserAccount& account, const Character* character) {
    const UnitData* unit = CharacterUtils::GetUnitData(character);
    return unit && std::ranges::any_of(unit->_heartAchievements.list, [&](const AchievementDataReference& heart) {
               return AchievementUtility::StateOf(account, heart._guid) == AchievementState::ReadyToCollect;
           });
}

bool ClientCharacterUtility::CanLevelUpFromTrainingXP(const UserAccount& account, const Character* character) {
    // The account's level is the ceiling for its characters, so at that level no amount of
    // training XP helps.
    if (!character || character->CurrentLevel >= account.AccountProgress->AccountLevel)
        return false;
    // Held in 64 bits, so that taking the progress away can't overflow.
    int64_t needed = CharacterUtils::GetCharacterXPTotalNeeded(character);
    return needed - character->XPProgress < account.TrainingXPInfo->TrainingXP;
}

BattleData* ClientCharacterUtility::GetNextWeaponQuest(const Character* character, const UserAccount& userAccount) {
    // Sorting needs a copy, because the list returned is the cache's own. A stable sort leaves
    // weapons with the same minimum level in their order by tier.
    std::vector<EquipmentData*> weapons = CharacterUtils::GetAllValidEquipmentForSlot(character, EquipmentSlotType::Weapon);
    std::ranges::stable_sort(weapons, {}, &EquipmentData::_minCharacterLevel);
    // If there is no next weapon, the search finds nothing and there is no quest.
    auto next = std::ranges::find(weapons, CharacterUtils::GetNextBestEquipment(character, EquipmentSlotType::Weapon));
    if (next == weapons.end())
        return nullptr;
    // Goes from the first weapon up to and including the next one, so older quests that are still
    // open come first. If the weapons start at levels 1, 10 and 20 and the last is next, an
    // unfinished battle of the level 10 weapon is returned before that of level 20. Weapons
    // without a battle are passed over.
    for (auto weapon = weapons.begin(); weapon <= next; ++weapon)
        if (BattleData* battle = (*weapon)->_unlockCraftingBattle)
            if (!CampaignUtility::IsBattleComplete(userAccount, battle) ||
                (weapon == next && WeaponQuestUtility::IsEarned(**weapon)))  // each hero has to go for his own
                return battle;
    return nullptr;
}

// The level must suffice for the next weapon, even if the quest found belongs to an earlier one.
// With `checkCanAfford` false the price is left out, while the other conditions still hold.
bool ClientCharacterUtility::WeaponQuestAvailable(const UserAccount& account, const Character* character, bool checkCanAfford) {
    const EquipmentData* next = CharacterUtils::GetNextBestEquipment(character, EquipmentSlotType::Weapon);
    if (!next || character->CurrentLevel < next->_minCharacterLevel)
        return false;
    const BattleData* quest = GetNextWeaponQuest(character, account);
    return quest && WeaponQuestUtility::MayGo(character, *quest) &&
           (!checkCanAfford || CostUtility::CanAfford(account, quest->_cost)) &&
           CampaignUtility::MeetsBattleRequirements(account, quest);
}

// An empty list means that the goal accepts any battle.
static bool IsAmong(const BattleDataList& battles, const BattleData& battle) {
    return battles.list.empty() || Holds(battles.list, &battle);
}

// A goal that names no units can be met in any battle. Otherwise one of its units must be among
// the enemies that the battle may bring.
static bool CanMeetEnemy(const AchievementData& achievement, const AchievementGoal& goal, const BattleData& battle) {
    if (goal._validUnits._unitList.empty())
        return true;
    // Collected by id once, so that each unit of the goal takes a single look-up.
    std::set<std::string> enemies;
    for (const UnitData* enemy : BattleUtility::GetAllPossibleEnemies(&battle, true))
        enemies.insert(enemy->_guid);
    for (const UnitWrapperData& valid : goal._validUnits._unitList)
        if (valid._unit._guid.empty())
            Log::Error("null entry in achievemnt goal {0}", achievement._guid);
        else if (enemies.contains(valid._unit._guid))
            return true;
    return false;
}

// Decides by the kind of goal whether this battle could bring it forward, not whether it surely
// will. Kinds without a case count as not possible, so a new kind gives no hint until it has one
// here.
static bool CanAdvance(const AchievementData& achievement, const AchievementGoal& goal, const Character* character,
                       const BattleData& battle, BattleType type) {
    using Kind = AchievementCalculationType;
    const GlobalsData& globals = *Records().Globals();
    auto costs = [&](const EnergyDataReference& energy) {
        // Counts campaign battles that cost this very energy. The check for an empty id keeps a
        // battle without an energy from matching a global energy that isn't set.
        return type == BattleType::Campaign && !energy._guid.empty() && battle._cost._energy._guid == energy._guid;
    };
    switch (goal._calculationType) {
    case Kind::DailyDungeonAttempts: return type == BattleType::DailyDungeon;
    case Kind::CloneTowerBattleAttempts: return type == BattleType::CloneTower;
    case Kind::CampaignDungeonsCompleted: return costs(globals._campaignEnergy);
    case Kind::RaidsCompleted: return costs(globals._raidEnergy);
    case Kind::AttemptBattle:
    case Kind::WinBattle: return IsAmong(goal._validBattles, battle);
    case Kind::DefeatEnemies: return CanMeetEnemy(achievement, goal, battle);
    case Kind::UseAbility:
        // One usable ability is enough: the character must have it and its tier must have unlocked
        // it. An ability reference without a record finds no entry and so doesn't count.
        return std::ranges::any_of(goal._validAbilities.list, [&](AbilityData* ability) {
            const IUnlockableAbility* own = CharacterUtils::GetUnlockableAbility(character, ability);
            return own && ClientCharacterUtility::IsAbilityUnlocked(character, own);
        });
    case Kind::DealDamageAmount:
    case Kind::HealAmount:
    case Kind::ReceiveDamageAmount: return true;
    case Kind::ChallengeAttempts: return type == BattleType::Challenge && IsAmong(goal._validBattles, battle);
    default: return false;
    }
}

bool ClientCharacterUtility::LoyaltyPossible(const Character* character, const UserAccount& account, const BattleData* battle,
                                             AchievementData** loyaltyAchievement) {
    // Cleared first, so that it is null whenever the result is false.
    if (loyaltyAchievement)
        *loyaltyAchievement = nullptr;
    const UnitData* unit = CharacterUtils::GetUnitData(character);
    if (!unit)
        return false;
    BattleType type = BattleUtility::GetBattleType(battle);
    for (AchievementData* achievement : unit->_heartAchievements.list) {
        // Hearts that are finished, claimed or without a record can't gain from a battle.
        if (!achievement || AchievementUtility::StateOf(account, achievement->_guid) != AchievementState::InProgress)
            continue;
        for (const AchievementGoal& goal : achievement->_goals)
            if (CanAdvance(*achievement, goal, character, *battle, type)) {
                if (loyaltyAchievement)
                    *loyaltyAchievement = achievement;
                // Stops at the first achievement with a fitting goal, so the order of the unit's
                // list decides which one is reported.
                return true;
            }
    }
    return false;
}

// A character that the tower doesn't track yet counts as alive; GetCloneTowerHealthPercent gives
// it full health to match.
bool ClientCharacterUtility::GetCloneTowerIsAlive(const UserAccount& userAccount, const Character* character) {
    auto* tracked = userAccount.CloneTowerInfo->TrackedCharacters.Find(character->UnitDataID);
    return !tracked || tracked->IsAlive;
}

// The greatest health on this floor, by which the remaining health is divided. It gathers the
// tower's base buffs, those that the floor adds and those of the character's tier. Leaving a group
// out would change the divisor and with it the share shown.
static float CloneTowerHealth(int floor, StaticDataManager& staticDataManager, const Character* character) {
    const EvilCloneTowerGlobalsData* tower = staticDataManager.Get<EvilCloneTowerGlobalsData>();
    std::vector<BuffData*> buffs(tower->_baseBuffs.begin(), tower->_baseBuffs.end());
    // A floor without data adds no buffs; the base ones still apply.
    if (const CloneTowerFloorData* data = CloneTowerUtility::GetFloorData(tower, floor))
        buffs.insert(buffs.end(), data->_additionalEnemyBuffs.begin(), data->_additionalEnemyBuffs.end());
    for (BuffData* buff : ClientCharacterUtility::GetTierBuffs(character, staticDataManager))
        buffs.push_back(buff);
    return float(CharacterStats::GetStatValueWithEquipment(character, StatType::HitPoints, character->CurrentLevel,
                                                           staticDataManager, &buffs));
}

// The result is a fraction rather than a number up to 100: 300 of 1200 health left gives 0.25, and
// an untracked character gives 1.
float ClientCharacterUtility::GetCloneTowerHealthPercent(int floor, StaticDataManager& staticDataManager,
                                                         const UserAccount& userAccount, const Character* character) {
    auto* tracked = userAccount.CloneTowerInfo->TrackedCharacters.Find(character->UnitDataID);
    return tracked ? float(tracked->Health) / CloneTowerHealth(floor, staticDataManager, character) : 1;
}

// Takes the health and the character from a battle's result, so it doesn't depend on what the
// account tracks.
float ClientCharacterUtility::GetCloneTowerHealthPercent(int floor, StaticDataManager& staticDataManager,
                                                         const CharacterBattleResult& characterResult) {
    return float(characterResult.FinalHealth) / CloneTowerHealth(floor, staticDataManager, characterResult.Character.get());
}

// Prefers the first character with the Tank role, then the first melee damage dealer, then simply
// the first of the list. The list must not be empty, or at(0) throws.
std::shared_ptr<const Character> ClientCharacterUtility::GetMainTank(
    const std::vector<std::shared_ptr<const Character>>& characters) {
    auto first = [&](auto fits) {
        return std::ranges::find_if(characters, [&](auto& character) {
            const CharacterClassData* characterClass = CharacterUtils::GetCharacterClass(character.get());
            // Characters without a class are passed over, but may still be returned as the last
            // resort.
            return characterClass && fits(*characterClass);
        });
    };
    auto tank = first([](auto& characterClass) { return characterClass._role == ClassRoleType::Tank; });
    if (tank == characters.end())
        tank = first([](auto& characterClass) {
            return characterClass._role == ClassRoleType::Damage && characterClass._rangeType == ClassRangeType::Melee;
        });
    return tank == characters.end() ? characters.at(0) : *tank;
}

// Builds a fresh character from the level, tier, skin and gear tier that the wrapper sets. A
// missing wrapper or unit is logged and gives null, so callers have to check.
std::shared_ptr<Character> ClientCharacterUtility::GenerateCharacterFromUnitWrapper(const UnitWrapperData* unitWrapper) {
    if (!unitWrapper) {
        Log::Error("null unit wrapper");
        return nullptr;
    }
    const UnitData* unit = unitWrapper->_unit;
    if (!unit) {
        Log::Error("null unit data");
        return nullptr;
    }
    auto character = std::make_shared<Character>();
    character->UnitDataID = unit->_guid;
    character->CurrentLevel = unitWrapper->_level;
    character->CurrentTier = unitWrapper->_tier;
    // Each ability gets the same level, also those that the character's tier hasn't unlocked.
    for (const IUnlockableAbility* entry :
         CharacterUtils::GetAllAbilities(dynamic_cast<CharacterClassData*>(unit->_class.Data())))
        if (const AbilityData* ability = entry->Ability())
            character->AbilityUpgrades[ability->_guid] = unitWrapper->_abilityUpgradeLevel;
    character->SkinId = unitWrapper->_skin._guid.empty() ? unit->_defaultSkin._guid : unitWrapper->_skin._guid;
    // Needs UnitDataID to be set already, because the unit, and through it the fitting gear, is
    // found by that id.
    character->Equipment = CharacterUtils::GetEquipmentForGivenTier(character.get(), unitWrapper->_equipmentTier);
    return character;
}
