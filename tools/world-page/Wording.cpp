/*
 * Turns game records into short English phrases, reading the numbers and not the records' own
 * descriptions. The overloads of Of hand work down the data: an ability joins its payloads, a
 * payload words its effect and target, and an effect may lead on to buffs, hazards, projectiles,
 * summoned units or another ability's payloads. An empty string stands for "nothing to say", and
 * Each drops such a part along with its separator. No state is kept between calls.
 */
#include "Wording.h"
#include "engine/base/Format.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/HazardData.h"
#include "model/abilities/ProjectileData.h"
#include "model/abilities/PushpullAnimationData.h"
#include "model/account/ProfilePortraitData.h"
#include "model/battle/BattleData.h"
#include "model/battle/DungeonSectionData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/LootBoxData.h"
#include "model/units/UnitData.h"
#include "ui/UIUtility.h"

namespace Wording {

// Declared ahead because the calls run in a circle: an effect words its buffs and hazards, and
// these word their own effects through Effects.
static std::string Of(const EffectData& effect);
static std::string Effects(const std::vector<EffectData>& effects) {
    // The lambda is needed: the Each that takes no words argument looks up Of where the header
    // defines it, and this overload is not declared there.
    return Each(effects, ", ", [](const EffectData& effect) { return Of(effect); });
}

// An empty list gives no text, so a buff or hazard without ticks doesn't show a bare rate.
static std::string Ticks(const std::vector<EffectData>& effects, float rate) {
    return effects.empty() ? "" : Format("{0} every {1} s", Effects(effects), rate);
}

// Lets callers pass "" for a clause that doesn't apply, with no stray comma left behind.
static std::string Listed(std::initializer_list<std::string> parts) { return Each(parts, ", ", std::identity()); }

static std::string Of(const BuffData& buff) {
    std::string does = Listed({Each(buff._statModifiers), Ticks(buff._tickEffects, buff._tickRate),
                               buff._duration > 0 ? Format("for {0} s", buff._duration) : ""});
    // A hidden buff gives only what it does, without its name. Otherwise a buff named Rage with +5
    // power for 3 s reads "Rage (power +5, for 3 s)", or just "Rage" if there is nothing to put in
    // the brackets.
    return buff._hiddenOnUI ? does : does.empty() ? buff._displayName : Format("{0} ({1})", buff._displayName, does);
}

static std::string Of(const HazardData& hazard) {
    // The space before "for" belongs to the optional clause, so an infinite hazard leaves no
    // double gap: "ground of 3 m for 5 s (...)" against "ground of 3 m (...)".
    return Format("ground of {0} m{1} ({2})", hazard._radius,
                  hazard._infiniteDuration ? "" : Format(" for {0} s", hazard._duration),
                  Listed({Ticks(hazard._tickEffects, hazard._tickRate), Effects(hazard._enterEffects)}));
}

// The target type decides first, and the shape counts only for types not named in the first
// switch. An empty result tells Payloads to add no place.
static std::string Of(const AbilityTargeting& area) {
    switch (area._targetType) {
    case TargetingType::Self: return "on itself";
    case TargetingType::AllTargetsInFilter: return "on all";
    case TargetingType::NearestTargetsInFilter: return "on the nearest";
    case TargetingType::RandomTargetsInFilter: return Format("on {0} at random", area._targetCount);
    default: break;
    }
    switch (area._shape) {
    case TargetingShape::Cone:
        // A cone of 360 degrees or more is a full circle, so only its reach is given.
        return area._coneAngle < 360 ? Format("in a cone of {0} m", area._abilityRange)
                                     : Format("within {0} m", area._abilityRange);
    case TargetingShape::Rectangle: return Format("along a line of {0} m", area._abilityRange);
    default: return "";
    }
}

// Picks the effects whose phrase is complete without a target. Without this check, Payloads could
// write "jumps aside on itself".
static bool SaysWhere(const EffectData& effect) {
    using enum EffectType;
    const EffectType type = effect._effectType;
    return type == MoveToMapLocator || type == MoveToLocalOffset || type == MoveToAimingTarget || type == Despawn;
}

static std::string Payloads(const std::vector<AbilityPayload>& payloads) {
    return Each(payloads, "; ", [](const AbilityPayload& payload) {
        const std::string what = Of(*payload._abilityEffect);
        // A wordless effect must not get a place either; otherwise "on all" would stand alone and
        // Each would no longer drop the payload.
        const bool saysWhere = what.empty() || SaysWhere(*payload._abilityEffect);
        const std::string where = payload._additionalTargeting && !saysWhere ? Of(*payload._abilityTargeting) : "";
        return what + (where.empty() ? "" : " " + where);
    });
}

static std::string Units(const std::vector<const UnitData*>& units) {
    // Counting goes by name, so different records that share one are merged: two named Wolf give
    // "Wolf ×2", a single one just "Wolf".
    OrderedMap<std::string, int> counts;
    for (const UnitData* unit : units)
        counts[unit->_name]++;
    return Each(counts, ", ",
                [](auto& entry) { return entry.second > 1 ? Format("{0} ×{1}", entry.first, entry.second) : entry.first; });
}

// Appends without clearing, which lets Wave gather several lists into one. Units reads a name
// through each pointer, so entries that pass the filter need a unit.
static void AddUnits(std::vector<const UnitData*>& units, const UnitDataList& list) {
    for (const UnitWrapperData& entry : list._unitList)
        if (!entry._playerControlled)
            units.push_back(entry._unit);
}

static std::string Amount(const EffectData& effect) {
    // The sign is dropped and the share becomes a percentage: -1.5 gives "150%". Cases that care
    // about direction have to add it in words.
    std::string share = NumberText(std::abs(effect._effectValue) * 100, "0") + "%";
    switch (effect._calculationType) {
    case CalculationType::PhysicalDamage:
        return share + (effect._critType == CritType::Always ? " physical, critical" : " physical");
    case CalculationType::MagicalDamage: return share + " magical";
    case CalculationType::HealPower: return "heals " + share;
    // Here the value is a plain amount, so it is neither multiplied by 100 nor given a percent
    // sign: -40 reads "40".
    case CalculationType::FixedAmount: return NumberText(std::abs(effect._effectValue), "0");
    case CalculationType::NeutralDamage: return share + " past all armour";
    case CalculationType::BestDamage: return share + " of its better kind";
    case CalculationType::PercentageOfCurrent: return share + " of the health left";
    // The sign matters here: -0.5 reads "heals 50% of what it did", while 0.5 leaves out "heals".
    case CalculationType::FromCurrentContext: return (effect._effectValue < 0 ? "heals " : "") + share + " of what it did";
    default: return share + " " + MemberName(effect._calculationType);
    }
}

static std::string Of(const EffectData& effect) {
    switch (effect._effectType) {
    case EffectType::Stat: return Amount(effect);
    case EffectType::Buff: return Each(effect._buffs.list, ", ", [](auto& buff) { return Of(*buff); });
    case EffectType::MoveToMapLocator: return "jumps to another place";
    case EffectType::MoveToLocalOffset: return "jumps aside";
    case EffectType::Despawn: return "leaves the battle";
    case EffectType::Hazard:
    case EffectType::Aura: return Each(effect._hazards.list, ", ", [](auto& hazard) { return Of(*hazard); });
    case EffectType::Projectile:
        return Each(effect._projectiles.list, "; ", [&effect](auto& shot) {
            // A projectile may carry the very effect that fired it, which is how it jumps from
            // target to target. Comparing addresses catches this and ends the wording there;
            // following the payload would recurse without end.
            if (std::ranges::any_of(shot->_payloads, [&](auto& payload) { return payload._abilityEffect.get() == &effect; }))
                return std::string("and leaps on");
            return Each(std::array{Payloads(shot->_payloads), Payloads(shot->_tickPayloads)}, ", and on its way ",
                        std::identity());
        });
    case EffectType::PushPull: {
        // The sign holds the direction: -4 reads "pulls 4 m", 4 reads "pushes 4 m".
        float distance = effect._pushPullAnimationData->_distance;
        return Format("{0} {1} m", distance < 0 ? "pulls" : "pushes", std::abs(distance));
    }
    case EffectType::Summon: {
        std::vector<const UnitData*> units;
        AddUnits(units, effect._spawnUnitList);
        return "summons " + Units(units);
    }
    case EffectType::MoveToAimingTarget:
        // Only the start payloads of the chained ability are worded, by the same recursion as for
        // any other payload.
        return "leaps there" + (effect._chainAbility ? ": " + Payloads(effect._chainAbility->_abilityStartPayloads) : "");
    case EffectType::Nothing:
    case EffectType::StartConversation:
    case EffectType::EventParameter: return "";
    // A type without its own wording shows its enumerator name, so it stays visible on the page.
    default: return MemberName(effect._effectType);
    }
}

std::string Of(const AbilityData& ability) {
    return Each(std::array{Payloads(ability._abilityStartPayloads), Payloads(ability._abilityTickPayloads),
                           Payloads(ability._abilityEndPayloads)},
                "; ", std::identity());
}

std::string Of(const StatModifier& modifier) {
    std::string stat = modifier.StatType == StatType::ClassSpecial ? "power" : MemberName(modifier.StatType);
    // A negative addend brings its own minus from the number, so it gets no sign here: 5 reads
    // "+5", -5 reads "-5", and a factor of 1.2 reads "×1.2".
    const char* sign = modifier.ModifierType == StatModifierType::Multiplicative ? "×" : modifier.Value < 0 ? "" : "+";
    return Format("{0} {1}{2}", stat, sign, modifier.Value);
}

std::string Of(const CostData& cost) {
    return cost._amount > 0 ? Format("{0:N0} {1}", cost._amount, cost.Data()->Name()) : "free";
}

// The loot type must match the record type asked for: a cast to a reference throws std::bad_cast
// on a mismatch. The result refers to the record's own name.
template <class Record> static const std::string& NameIn(const LootData& loot) {
    return dynamic_cast<const Record&>(*loot._data.Data())._name;
}

static std::string Gear(const LootData& loot) {
    const std::string least = UIUtility::ToRoman(loot._gearTierMin), most = UIUtility::ToRoman(loot._gearTierMax);
    // Tiers 2 to 4 read "II to IV"; equal bounds give the numeral once.
    return Format("{0:N0} Gear of tier {1}", loot._amount, least == most ? least : least + " to " + most);
}

// The type decides which fields count. For MinimumCharacterLevel, for instance, _amount is a level
// and not a quantity.
static std::string Of(const LootData& loot) {
    switch (loot._lootType) {
    case LootType::None: return "nothing";
    case LootType::MinimumCharacterLevel: return Format("every hero at level {0} at least", loot._amount);
    case LootType::GuaranteedGear: return Gear(loot);
    case LootType::Character: return "**" + NameIn<UnitData>(loot) + "**";
    case LootType::FeatureUnlock: return "*" + NameIn<FeatureUnlockData>(loot) + "*";
    case LootType::ProfilePortrait: return "the portrait " + NameIn<ProfilePortraitData>(loot);
    case LootType::ProfileTitle: return "the title " + UIUtility::GetItemName(loot);
    case LootType::Mod: return "the stone " + loot._data._guid;
    default: return Format("{0:N0} {1}", loot._amount, UIUtility::GetItemName(loot));
    }
}

std::string Of(const LootBoxData* box) {
    if (!box)
        return "";
    return Each(box->_lootTables, ", ", [](const LootTable& table) {
        // The total includes entries of type None, so the chances of the others stay right
        // although a blank draw is not worded. Weights 3 and 1 give 75% and 25%; if the 1 is None,
        // only the 75% entry appears.
        int weights = 0;
        for (const LootData& loot : table._weightedLoot)
            weights += loot._weight;
        return Each(table._weightedLoot, " or ", [&](const LootData& loot) {
            // An entry that holds the whole weight is certain and gets no percentage. This also
            // catches a table whose weights are all zero, before the division below.
            if (loot._weight == weights)
                return Of(loot);
            return loot._lootType == LootType::None ? "" : Format("{0} ({1:0}%)", Of(loot), 100.0 * loot._weight / weights);
        });
    });
}

// Pools the spawns of all events in the encounter, so their order and triggers don't show.
static std::string Wave(const EncounterData& encounter) {
    std::vector<const UnitData*> units;
    for (const EncounterEventData& event : encounter._triggeredEvents)
        for (const EncounterEventAction& action : event._actions.list)
            AddUnits(units, action._spawnUnits);
    return Units(units);
}

std::string Enemies(const BattleData& battle) {
    if (battle._autoGenerateDungeonSections)
        return "rooms without end";
    std::string waves = Each(battle._encounters, " → ", Wave) +
                        Each(battle._dungeonSections, " → ", [](auto& room) { return Wave(room->_encounter); });
    // Encounters that spawn nobody have dropped out by now, so an empty text means that no enemy
    // units are listed at all.
    return waves.empty() ? "another squad" : waves;
}

}  // namespace Wording
