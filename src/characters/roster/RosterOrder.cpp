/*
 * Turns a character into a key by which the roster can be sorted, greatest first. KeyOf picks the
 * numbers for the chosen order, and these compare from left to right, so each number matters only
 * when those before it are equal. Several orders put their own number in front and append
 * SortByDefault, which itself begins with power and goes on with SortByLevel. Characters not owned
 * get numbers of their own, except when sorting by faction.
 */
#include "characters/roster/RosterOrder.h"
#include "model/account/UserAccount.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/data/Records.h"
#include "model/data/SortText.h"
#include "model/stats/StatCurveData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"

namespace RosterOrder {

using Numbers = std::vector<int>;

static Numbers Then(Numbers first, const Numbers& rest) {
    first.insert(first.end(), rest.begin(), rest.end());
    return first;
}

static int ClassOrder(const Character& character) {
    return ClientCharacterUtility::GetSortOrderForClass(CharacterUtils::GetUnitData(&character)->_class);
}

static Numbers SortByLevel(const Character& character) {
    // Level decides first: level 50 at tier 3 stands before level 49 at tier 7.
    return {character.CurrentLevel, character.CurrentTier, CharacterUtils::EquipmentFloor(&character), ClassOrder(character)};
}

static Numbers SortByDefault(const Character& character, const UserAccount& account) {
    return Then({CharacterUtils::CalculatePowerLevel(&character, account, Records())}, SortByLevel(character));
}

static Numbers SortByGear(const Character& character) {
    using enum EquipmentSlotType;
    Numbers tiers;
    for (EquipmentSlotType slot : {Body, Head, Legs, Weapon})
        if (const EquipmentData* worn = CharacterUtils::GetEquipmentInSlot(&character, slot))
            tiers.push_back(worn->_equipmentTier);
    // Counts the pieces better than the worst one worn: tiers 5, 5, 6 and 7 give 4 - 2 = 2. Empty
    // slots are left out, and no gear at all gives 0.
    const int aboveLowest = tiers.empty() ? 0 : int(std::ssize(tiers) - std::ranges::count(tiers, std::ranges::min(tiers)));
    return {CharacterUtils::EquipmentFloor(&character), aboveLowest};
}

static Numbers DamageTypes(const Character& character) {
    const CharacterClassData* heroClass = CharacterUtils::GetCharacterClass(&character);
    if (!heroClass)
        return {0, 0, 0};
    auto at = [&](const StatCurveData* curve) { return curve ? curve->Evaluate(character.CurrentLevel) : 0; };
    return {int(heroClass->_damageType), at(heroClass->_magicalDefenseMultiplier), at(heroClass->_physicalDefenseMultiplier)};
}

static Numbers SortByDefaultUnowned(const Character& character, const UserAccount& account) {
    const int EPIC = 10;  // the enumeration has it second
    auto collected = std::ranges::find(*account.Characters, character.UnitDataID, &Character::UnitDataID);
    // Without an entry in the account he counts as having no shards.
    const int shards = collected == account.Characters->end() ? 0 : (*collected)->ShardProgress;
    const CharacterRarity rarity = CharacterUtils::GetCharacterClass(&character)->_characterRarity;
    // Epic's own value is replaced because the greater number stands first.
    return Then({shards, ClassOrder(character), rarity == CharacterRarity::Epic ? EPIC : int(rarity)}, SortByLevel(character));
}

static Numbers NumbersOf(const Character& character, SortMethod method, const UserAccount& account) {
    switch (method) {
    case SortMethod::Gear: return SortByGear(character);
    case SortMethod::Level: return SortByLevel(character);
    case SortMethod::Stars:
        return {character.CurrentTier, character.ShardProgress, character.CurrentLevel, ClassOrder(character)};
    case SortMethod::Loyalty:
        return Then({CharacterUtils::GetTotalHearts(&character, account)}, SortByDefault(character, account));
    case SortMethod::Role: return Then({ClassOrder(character)}, SortByDefault(character, account));
    case SortMethod::DamageType: return Then(DamageTypes(character), SortByDefault(character, account));
    default: return SortByDefault(character, account);
    }
}

Key KeyOf(const Character& character, bool isOwned, SortMethod method, const UserAccount& account) {
    const bool byFaction = method == SortMethod::Faction;
    const FactionData* faction = byFaction ? CharacterUtils::GetUnitData(&character)->_faction.Data() : nullptr;
    // An empty optional compares as less than any value, so those without a faction stand last in
    // the faction order. In the other orders it is empty for everybody and decides nothing.
    return {faction ? std::optional(SortText(faction->_displayCode)) : std::nullopt,
            isOwned || byFaction ? NumbersOf(character, method, account) : SortByDefaultUnowned(character, account),
            SortText(character.UnitDataID)};
}

}  // namespace RosterOrder
