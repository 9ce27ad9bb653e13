/*
 * Answers questions about one character by joining its own state, such as level, tier, shards and
 * the ids of what it wears, with the static records that those ids name. GetUnitData turns the
 * character into its unit, ClassOf turns the unit into its class, and the abilities, requirements
 * and gear rules build on those two steps. Either step can give null, and the methods that build
 * on them turn that into null, an empty list, 0 or false. Questions about which gear suits a slot
 * go to CharacterEquipmentCache. The characters passed in are not changed; DeepCopy hands out a
 * new one.
 */
#include "model/characters/CharacterUtils.h"
#include "engine/base/Clone.h"
#include "engine/base/MemberName.h"
#include "model/abilities/AbilityData.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/achievements/AchievementUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterEquipmentCache.h"
#include "model/characters/CharacterRequirementData.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/ModBoardData.h"
#include "model/characters/ModInventory.h"
#include "model/characters/SkinData.h"
#include "model/costs/CostCollectionData.h"
#include "model/costs/CostUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatCurveData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"

// A null character gives null, so GetCharacterClass and GetAbilityForTier can take one without a
// check of their own.
UnitData* CharacterUtils::GetUnitData(const Character* character) {
    return character ? Records().Get<UnitData>(character->UnitDataID) : nullptr;
}

// A unit's class may be some other kind of ClassData; the cast then gives null, and callers treat
// the unit as having no character class.
static CharacterClassData* ClassOf(const UnitData* unit) {
    return unit ? dynamic_cast<CharacterClassData*>(unit->_class.Data()) : nullptr;
}

CharacterClassData* CharacterUtils::GetCharacterClass(const Character* character) { return ClassOf(GetUnitData(character)); }

// Walks the units until one refers to this class. If several units share the class, the first
// record wins; ClientCharacterUtility::GetUnitDataFromClass gives them all.
UnitData* CharacterUtils::GetUnitDataFromCharacterClassData(const CharacterClassData* classData) {
    for (UnitData* unit : AllRecords<UnitData>())
        if (unit->_class._guid == classData->_guid)
            return unit;
    return nullptr;
}

std::vector<UnitData*> CharacterUtils::GetFactionMembers(const FactionData* faction, const StaticDataManager& dataManager) {
    // A local vector, so erasing from it leaves the records themselves alone. Debug units are
    // dropped even if their faction fits.
    auto units = AllRecords<UnitData>(dataManager);
    std::erase_if(units, [&](UnitData* unit) { return unit->_isDebugCharacter || unit->_faction._guid != faction->_guid; });
    return units;
}

bool CharacterUtils::IsOnExpedition(const Character* character) { return !character->ExpeditionId.empty(); }

SkinData* CharacterUtils::GetCurrentEquippedSkin(const Character* character) {
    const UnitData* unit = GetUnitData(character);
    if (!unit)
        return nullptr;
    // The chosen skin counts if the unit still lists it and it has a record. Any other id, like an
    // empty one, falls through to the unit's default skin.
    if (!character->SkinId.empty())
        for (const SkinDataReference& skin : unit->_skins.list)
            if (skin._guid == character->SkinId && skin)
                return skin;
    return unit->_defaultSkin;
}

int CharacterUtils::GetCharacterXPTotalNeeded(const Character* character) {
    return Records().Globals()->_characterXPCurve->Evaluate(character->CurrentLevel);
}

// Subtracts as double, since an int could overflow when progress is negative. Progress beyond the
// need gives 0 rather than a negative number: 100 needed with 130 collected is -30, so 0.
static int Remaining(int needed, int progress) { return ToInt(std::max(0.0, double(needed) - progress)); }

int CharacterUtils::GetCharacterXPRemaining(const Character* character) {
    return Remaining(GetCharacterXPTotalNeeded(character), character->XPProgress);
}

int CharacterUtils::GetCharacterShardsTotalNeeded(const Character* character) {
    return Records().Globals()->_characterShardCurve->Evaluate(character->CurrentTier);
}

int CharacterUtils::GetCharacterShardsRemaining(const Character* character) {
    return Remaining(GetCharacterShardsTotalNeeded(character), character->ShardProgress);
}

// The shard curve has one value for each tier that can still be left, so its length is the highest
// tier. With 7 values, tier 6 can still go up and tier 7 can't.
bool CharacterUtils::MaxTier(const Character* character) {
    return character->CurrentTier >= int(Records().Globals()->_characterShardCurve->_values.size());
}

// MaxTier is asked first, so that the curve isn't read for a tier beyond its last value.
bool CharacterUtils::CanTierUp(const Character* character) {
    return !MaxTier(character) && character->ShardProgress >= GetCharacterShardsTotalNeeded(character);
}

// Below the highest tier the shards still count towards the next one, so none are left over.
// Negative progress gives 0.
int CharacterUtils::OverflowShards(const Character* character) {
    return MaxTier(character) ? std::max(0, character->ShardProgress) : 0;
}

// Hearts that are ready but not yet collected don't count here; ClientCharacterUtility::CanHeartUp
// looks for those.
int CharacterUtils::GetTotalHearts(const Character* character, const UserAccount& account) {
    const UnitData* unit = GetUnitData(character);
    if (!unit)
        return 0;
    return int(std::ranges::count_if(unit->_heartAchievements.list, [&](const AchievementDataReference& heart) {
        return AchievementUtility::StateOf(account, heart._guid) == AchievementState::Claimed;
    }));
}

int CharacterUtils::AbilityUpgradeLevel(const Character* character, const std::string& abilityID) {
    return character->AbilityUpgrades.Get(abilityID);
}

// The order matters to GetAbilityWrapper, which takes the first entry that fits: active, epic,
// tier unlocks, then spawn abilities. The pointers lead into the class record, so they are good
// for as long as that record is.
std::vector<const IUnlockableAbility*> CharacterUtils::GetAllAbilities(const CharacterClassData* characterClass) {
    std::vector<const IUnlockableAbility*> abilities;
    if (!characterClass)
        return abilities;
    abilities.push_back(&characterClass->_activeAbility);
    if (characterClass->_epicAbility._ability)
        abilities.push_back(&characterClass->_epicAbility);
    for (auto* entries : {&characterClass->_unlockableAbilities, &characterClass->_unlockableSpawnAbilities})
        for (const UnlockableAbilityWrapper& entry : *entries)
            abilities.push_back(&entry);
    return abilities;
}

// Fits an entry by its base ability or by the override of any of its levels, so the id of an
// upgraded form leads back to the entry it came from.
static bool BecomesAbility(const IUnlockableAbility& entry, const std::string& abilityId) {
    if (const AbilityData* ability = entry.Ability(); ability && ability->_guid == abilityId)
        return true;
    return std::ranges::any_of(entry.LevelData(), [&](const AbilityLevelData& level) {
        // Without the check for an empty id, an empty one would fit the first level whose override
        // id is empty too.
        return !abilityId.empty() && level._overrideAbility._guid == abilityId;
    });
}

// A class of null has no entries to search, so the answer is null as well.
const IUnlockableAbility* CharacterUtils::GetAbilityWrapper(const CharacterClassData* characterClass,
                                                            const std::string& abilityId) {
    for (const IUnlockableAbility* entry : GetAllAbilities(characterClass))
        if (BecomesAbility(*entry, abilityId))
            return entry;
    return nullptr;
}

// The ability must not be null, because its id is read at once.
const IUnlockableAbility* CharacterUtils::GetAbilityWrapper(const CharacterClassData* characterClass,
                                                            const AbilityData* ability) {
    return GetAbilityWrapper(characterClass, ability->_guid);
}

// Null means that the character has no class or that the class has no such ability. Otherwise the
// list belongs to the class record and must not outlive it.
const std::vector<AbilityLevelData>* CharacterUtils::GetAbilityLevels(const Character* character, const std::string& abilityID) {
    const IUnlockableAbility* entry = GetAbilityWrapper(GetCharacterClass(character), abilityID);
    return entry ? &entry->LevelData() : nullptr;
}

AbilityData* CharacterUtils::GetAbilityAtLevel(const IUnlockableAbility* wrapper, int level) {
    return GetAbilityAtLevel(wrapper->Ability(), wrapper->LevelData(), level);
}

// Levels count from 1, so level 3 reads levels[2]; level 0 and levels past the end give the base
// ability. An override holds for its own level alone: if level 2 has one and level 3 has none,
// level 3 gives the base ability again.
AbilityData* CharacterUtils::GetAbilityAtLevel(AbilityData* ability, const std::vector<AbilityLevelData>& levels, int level) {
    if (level >= 1 && level <= int(levels.size()))
        if (AbilityData* other = levels[level - 1]._overrideAbility)
            return other;
    return ability;
}

const IUnlockableAbility* CharacterUtils::GetAbilityForTier(const Character* character, int tier) {
    return GetAbilityForTier(GetUnitData(character), tier);
}

// Searches what tiers unlock and what runs on spawning, not the active or epic ability. If two
// entries name the same tier, the first is returned, with the unlockable list before the spawn
// list.
const IUnlockableAbility* CharacterUtils::GetAbilityForTier(const UnitData* unitData, int tier) {
    if (const CharacterClassData* characterClass = ClassOf(unitData))
        for (auto* entries : {&characterClass->_unlockableAbilities, &characterClass->_unlockableSpawnAbilities})
            for (const UnlockableAbilityWrapper& entry : *entries)
                if (entry._minTier == tier)
                    return &entry;
    return nullptr;
}

// Unlike GetAllAbilities, this leaves out entries whose tier is 0 or less, and puts the active and
// epic abilities last.
std::vector<const IUnlockableAbility*> CharacterUtils::GetAllUnlockableAbilities(const Character* character) {
    std::vector<const IUnlockableAbility*> abilities;
    const CharacterClassData* characterClass = GetCharacterClass(character);
    if (!characterClass)
        return abilities;
    for (auto* entries : {&characterClass->_unlockableAbilities, &characterClass->_unlockableSpawnAbilities})
        for (const UnlockableAbilityWrapper& entry : *entries)
            if (entry._minTier > 0)
                abilities.push_back(&entry);
    abilities.push_back(&characterClass->_activeAbility);
    if (characterClass->_epicAbility._ability)
        abilities.push_back(&characterClass->_epicAbility);
    return abilities;
}

// Compares base abilities alone. The id of an upgraded form finds nothing here, although
// GetAbilityWrapper would find its entry.
const IUnlockableAbility* CharacterUtils::GetUnlockableAbility(const Character* character, const AbilityData* ability) {
    if (ability)
        for (const IUnlockableAbility* entry : GetAllUnlockableAbilities(character))
            if (const AbilityData* own = entry->Ability(); own && own->_guid == ability->_guid)
                return entry;
    return nullptr;
}

bool CharacterUtils::CanUpgradeAbility(const Character* character, const UserAccount& account,
                                       const IUnlockableAbility* ability) {
    const AbilityData* data = ability->Ability();
    if (!data || character->CurrentTier < ability->MinTier())
        return false;
    // The level reached is also the index of the next step's data. At level 2 the price is in
    // levels[2] and the tier needed is in tiers[3], because the tier list is indexed by the level
    // to be reached. A level equal to the number of levels has no next step.
    int level = AbilityUpgradeLevel(character, data->_guid);
    const std::vector<AbilityLevelData>* levels = GetAbilityLevels(character, data->_guid);
    if (level < 0 || !levels || level >= int(levels->size()))
        return false;
    // A level for which the list names no tier can't be reached at all.
    const std::vector<int>& tiers = Records().Globals()->_abilityUpgradeTierRequirements;
    if (level + 1 >= int(tiers.size()) || character->CurrentTier < tiers[level + 1])
        return false;
    const CostCollectionData* price = (*levels)[level]._upgradeCostData;
    // A step without price data is free; otherwise the account must be able to pay every cost in
    // it.
    return !price ||
           std::ranges::all_of(price->_costs, [&](const CostData& cost) { return CostUtility::CanAfford(account, cost); });
}

bool CharacterUtils::CanUpgradeAnyAbility(const Character* character, const UserAccount& account) {
    return std::ranges::any_of(GetAllUnlockableAbilities(character),
                               [&](auto* ability) { return CanUpgradeAbility(character, account, ability); });
}

// Takes the enum member's name as the text, so a role of Tank reads "Only Tank Allowed."
template <class Enum> static std::string OnlyAllowed(Enum value) { return "Only " + MemberName(value) + " Allowed."; }

/// Why the character may not stand there, or nothing.
static std::string Mismatch(const Character& character, const UnitData& unit, const CharacterClassData& characterClass,
                            const CharacterRequirementData& requirement) {
    // The first rule that fails gives the message, so the order of the checks decides what the
    // player reads. The class is compared by address, which needs both pointers to come from the
    // same loaded records.
    const CharacterClassData* restriction = requirement._classRestriction;
    if (restriction && restriction != &characterClass)
        return OnlyAllowed(restriction->_characterBaseClass);
    if (requirement._roleRestriction != ClassRoleType::Any && requirement._roleRestriction != characterClass._role)
        return OnlyAllowed(requirement._roleRestriction);
    if (requirement._categoryRestriction != ClassCategoryType::Any &&
        requirement._categoryRestriction != characterClass._categoryType)
        return OnlyAllowed(requirement._categoryRestriction);
    if (requirement._damageTypeRestriction != ClassDamageType::Any &&
        requirement._damageTypeRestriction != characterClass._damageType)
        return OnlyAllowed(requirement._damageTypeRestriction);

    // The factions are alternatives: belonging to one of them is enough, and an empty list
    // restricts nobody.
    auto& factions = requirement._factionRestrictions;
    if (!factions.empty() && std::ranges::none_of(factions, [&](const FactionDataReference& faction) {
            return faction._guid == unit._faction._guid;
        })) {
        // Factions without a record are left out of the text. For two named A and B it reads "Only
        // A,B Allowed."
        std::string names;
        for (const FactionData* faction : factions)
            if (faction)
                names += (names.empty() ? "" : ",") + faction->_name;
        return "Only " + names + " Allowed.";
    }
    if (character.CurrentTier < requirement._tierRestriction)
        return Format("Tier {0} Required", requirement._tierRestriction);
    return "";
}

// A character without a class doesn't match, yet its error is empty. Callers must go by the
// result, not by whether there is a message.
bool CharacterUtils::IsMatch(const Character* character, const CharacterRequirementData& requirement, std::string* error) {
    const UnitData* unit = GetUnitData(character);
    const CharacterClassData* characterClass = ClassOf(unit);
    std::string mismatch = characterClass ? Mismatch(*character, *unit, *characterClass, requirement) : "";
    // Worked out before the message is moved into `error`, since a moved-from string can't be
    // relied on to keep its text.
    bool matches = characterClass && mismatch.empty();
    if (error)
        *error = std::move(mismatch);
    return matches;
}

std::shared_ptr<Character> CharacterUtils::DeepCopy(const Character* character) {
    // The flag is set on the clone alone, so the character given keeps its own. It must not be
    // null.
    auto copy = std::make_shared<Character>(Cloned(*character));
    copy->IsNPC = true;
    return copy;
}

void CharacterUtils::UpdateEquipmentCache() { CharacterEquipmentCache::UpdateEquipmentCache(); }

const std::vector<EquipmentData*>& CharacterUtils::GetAllValidEquipmentForSlot(const Character* character,
                                                                               EquipmentSlotType slotType) {
    return CharacterEquipmentCache::GetEquipmentForCharacter(character, slotType);
}

const std::vector<EquipmentData*>& CharacterUtils::GetAllValidEquipmentForSlot(const CharacterClassData* classData,
                                                                               EquipmentSlotType slotType) {
    return CharacterEquipmentCache::GetEquipmentForCharacter(classData, slotType);
}

EquipmentData* CharacterUtils::GetEquipmentForGeneric(const Character* character, EquipmentData* genericEquipment) {
    return CharacterEquipmentCache::GetEquipmentForGeneric(character, genericEquipment);
}

EquipmentData* CharacterUtils::GetNextBestEquipment(const Character* character, EquipmentSlotType slotType) {
    return CharacterEquipmentCache::GetNextBestEquipment(character, slotType);
}

EquipmentData* CharacterUtils::GetEquipmentInSlot(const Character* character, EquipmentSlotType slotType) {
    // A slot without an entry gives null, and so does an id for which no record comes back;
    // callers have to check.
    const std::string* id = character->Equipment.Find(slotType);
    return id ? Records().Get<EquipmentData>(*id, true) : nullptr;
}

// Compares addresses, so the piece must be the record itself and not a copy of it.
bool CharacterUtils::IsEquipped(const Character* character, const EquipmentData* equipment) {
    return GetEquipmentInSlot(character, equipment->_equipmentSlotType) == equipment;
}

/// The lowest and highest tier of what the character wears. A piece without a record makes both 0.
static std::pair<int, int> WornTiers(const Character& character) {
    // These starting values give way to any real tier: pieces of tiers 3, 4 and 3 end as 3 and 4.
    // With nothing worn they stay as they are.
    std::pair<int, int> tiers{std::numeric_limits<int>::max(), 0};
    for (auto& [slot, id] : character.Equipment) {
        // An empty id is an empty slot, which must not be taken for a piece without a record.
        if (id.empty())
            continue;
        const EquipmentData* equipment = Records().Get<EquipmentData>(id, true);
        if (!equipment)
            return {0, 0};
        tiers.first = std::min(tiers.first, equipment->_equipmentTier);
        tiers.second = std::max(tiers.second, equipment->_equipmentTier);
    }
    return tiers;
}

int CharacterUtils::EquipmentFloor(const Character* character) { return WornTiers(*character).first; }
// 0 means either that nothing is worn or that a worn piece has no record.
int CharacterUtils::EquipmentCeiling(const Character* character) { return WornTiers(*character).second; }

// The next tier opens once all worn pieces are of one tier: 3, 3, 3 allows 4, while 3, 4, 3 also
// stops at 4 until the others catch up. Empty slots don't hold it back. With nothing worn the two
// ends differ and the limit is 0.
int CharacterUtils::CurrentEquipmentTierLimit(const Character* character) {
    auto [floor, ceiling] = WornTiers(*character);
    return floor == ceiling ? ceiling + 1 : ceiling;
}

bool CharacterUtils::CanEquip(const Character* character, const EquipmentData* equipment, bool ignoreTierAndLevel,
                              bool ignoreGeneric) {
    // These rules are measured against the piece already in the slot. If tiers 3, 4 and 3 are
    // worn, the limit is 4: a tier 4 piece may replace a 3, a tier 3 piece may not replace the 4,
    // and tier 5 has to wait.
    if (!ignoreTierAndLevel)
        if (const EquipmentData* worn = GetEquipmentInSlot(character, equipment->_equipmentSlotType))
            if (equipment->_equipmentTier < worn->_equipmentTier || character->CurrentLevel < equipment->_minCharacterLevel ||
                equipment->_equipmentTier > CurrentEquipmentTierLimit(character))
                return false;
    const UnitData* unit = GetUnitData(character);
    if (!unit)
        return false;
    // A generic piece goes by the category of the class, and its class restrictions are not looked
    // at.
    if (equipment->_isGeneric) {
        const CharacterClassData* characterClass = ClassOf(unit);
        return !ignoreGeneric && characterClass && equipment->_genericCategoryType == characterClass->_categoryType;
    }
    const ClassData* own = unit->_class;
    // No restrictions means that any class may wear it, even a unit whose class has no record.
    return equipment->_classRestrictions.empty() || (own && Holds(equipment->_classRestrictions, own));
}

// Level, worn gear and tier limit are ignored, so this also works for a character that wears
// nothing yet; generic pieces are left out. If several pieces of the tier fit a slot, the last one
// stays. A slot that nothing fits gets no entry.
EquipmentSlotTypeStringDictionary CharacterUtils::GetEquipmentForGivenTier(const Character* character, int equipmentTier) {
    EquipmentSlotTypeStringDictionary gear;
    for (EquipmentSlotType slot : EQUIPMENT_SLOTS)
        for (const EquipmentData* equipment : GetAllValidEquipmentForSlot(character, slot))
            if (equipment->_equipmentTier == equipmentTier && CanEquip(character, equipment, true, true))
                gear[slot] = equipment->_guid;
    return gear;
}

// A chosen board that the unit doesn't list, or that has no record, gives way to the unit's first
// board.
ModBoardData* CharacterUtils::GetEquippedModBoard(const Character* character) {
    const UnitData* unit = GetUnitData(character);
    if (!unit || unit->_modBoards.list.empty())
        return nullptr;
    for (const ModBoardDataReference& board : unit->_modBoards.list)
        if (board._guid == character->CurrentModBoard && board)
            return board;
    return unit->_modBoards.list.front();
}

// The result refers to a string inside the character, so copy it if the character may change or go
// away while it is in use.
const std::string& CharacterUtils::BoardInUse(const Character* character) {
    bool usesFirst = character->CurrentModBoard.empty() && !character->ModBoards.empty();
    return usesFirst ? character->ModBoards.begin()->first : character->CurrentModBoard;
}

std::vector<std::shared_ptr<const Mod>> CharacterUtils::GetEquippedMods(const Character* character,
                                                                        const ModInventory& inventory) {
    std::vector<std::shared_ptr<const Mod>> mods;
    if (const ModBoard* board = character->ModBoards.Find(BoardInUse(character)))
        for (int id : board->EquippedMods)
            if (auto mod = id ? inventory.GetMod(id) : nullptr)
                mods.push_back(std::move(mod));
    return mods;
}
