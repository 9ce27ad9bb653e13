/*
 * Sums up what one unit did in a battle's log and words the result. AggregateResults filters the
 * events and collects totals by ability and by target. LinesOf turns these into one ordered list
 * of ability lines, which both BuildDetailsUIText, for the screen, and BuildNiceResultsString, as
 * plain text, then format in their own way. The prefix and the order of an ability come from
 * StandingOf, which looks it up in the class of the unit.
 */
#include "battle_hud/results/BattleLogUtility.h"
#include "engine/base/MemberName.h"
#include "model/abilities/AbilityData.h"
#include "model/characters/CharacterClassData.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"

namespace BattleLogUtility {

using Results = BattleEventLogAggregateResults;

// For an ability without an entry in the unit's class, so that it comes after those of lower
// tiers.
static constexpr int LAST_SORT_ORDER = 99;

// Drops the sign, so -40 and 40 both count as 40. The detour through double lets the lowest
// integer lose its sign without overflow.
static int SizeOf(const BattleEventLogItem& event) { return ToInt(std::abs(double(event.Amount))); }

// A `least` of 0 is taken to mean that there is no amount yet; otherwise the initial 0 would win
// every comparison. Amounts of 30, 10 and 50 give a total of 90, a least of 10 and a most of 50.
static void Count(int amount, int& total, int& least, int& most) {
    AddSaturating(total, amount);
    least = least == 0 ? amount : std::min(least, amount);
    most = std::max(most, amount);
}

static void AddHealing(Results& sums, const BattleEventLogItem& event) {
    Count(SizeOf(event), sums.TotalHealing, sums.MinHealing, sums.MaxHealing);
    AddSaturating(sums.healingPerAbility[event.AbilityGUID], SizeOf(event));
    AddSaturating(sums.healingByTarget[event.TargetName], SizeOf(event));
}

static void AddDamage(Results& sums, const BattleEventLogItem& event) {
    Count(SizeOf(event), sums.TotalDamage, sums.MinDamageHit, sums.MaxDamageHit);
    AddSaturating(sums.damagePerAbility[event.AbilityGUID], SizeOf(event));
    AddSaturating(sums.damageByTarget[event.TargetName], SizeOf(event));
    // A tag is added only if the ability doesn't have it yet, so repeated hits don't repeat it.
    // The tags stay in the order in which they first appeared.
    for (StatType tag : event.DamageTags)
        if (auto& tags = sums.tagsPerAbility[event.AbilityGUID]; std::ranges::find(tags, tag) == tags.end())
            tags.push_back(tag);
}

Results AggregateResults(const std::vector<BattleEventLogItem>& results, const std::string& unitId, bool playerControlled,
                         float combatDuration) {
    Results sums;
    for (const BattleEventLogItem& event : results) {
        // A player's unit is matched by id and also gets the deeds of what it summoned. Any other
        // is matched by the caster's name alone, so units that share a name are summed together.
        const bool isOfUnit =
            playerControlled ? event.CasterGUID == unitId || event.SummonerGUID == unitId : event.CasterName == unitId;
        // An event without an ability is left out of the totals too, so that the totals and the
        // sums by ability cover the same events.
        if (event.CasterIsPlayer != playerControlled || !isOfUnit || event.AbilityGUID.empty())
            continue;
        if (event.EventType == BattleEventType::AbilityComplete)
            sums.abilityUsageCount[event.AbilityGUID]++;
        else if (event.EventType == BattleEventType::Healing)
            AddHealing(sums, event);
        else if (event.EventType == BattleEventType::Damage)
            AddDamage(sums, event);
    }
    // Without a positive duration both rates stay 0, which avoids a division by zero. 600 damage
    // in 40 seconds gives a DPS of 15.
    if (combatDuration > 0) {
        sums.DPS = float(sums.TotalDamage) / combatDuration;
        sums.HPS = float(sums.TotalHealing) / combatDuration;
    }
    return sums;
}

// Callers must expect null for an id without a record.
static const AbilityData* AbilityOf(const StaticDataManager& staticData, const std::string& guid) {
    return staticData.Get<AbilityData>(guid, true);
}

// Null for no unit, and also when its class data is missing or of another type, as dynamic_cast
// passes null through.
static const CharacterClassData* ClassOf(const UnitData* unit) {
    return unit ? dynamic_cast<CharacterClassData*>(unit->_class.Data()) : nullptr;
}

/// The entry of the unit's class that is this ability, or else the last that becomes it at some level.
static const IUnlockableAbility* StandingOf(const StaticDataManager& staticData, const std::string& guid, const UnitData* unit) {
    const CharacterClassData* kind = ClassOf(unit);
    if (!kind || !AbilityOf(staticData, guid))
        return nullptr;
    // These point into the class's own record and not to copies. The result therefore stays valid
    // after the return, and GetAbilityPrefix can compare addresses. The class's _abilities aren't
    // among them, so a basic ability that no entry names or becomes has no standing.
    std::vector<const IUnlockableAbility*> entries;
    for (const auto* list : {&kind->_unlockableAbilities, &kind->_unlockableSpawnAbilities})
        for (const UnlockableAbilityWrapper& entry : *list)
            entries.push_back(&entry);
    // Put last, so it wins over the other entries when several become the same ability.
    entries.push_back(&kind->_activeAbility);

    const IUnlockableAbility* becomesIt = nullptr;
    for (const IUnlockableAbility* entry : entries) {
        // An exact match ends the search at once, even if an earlier entry becomes this ability at
        // some level.
        if (entry->Ability() && entry->Ability()->_guid == guid)
            return entry;
        for (const AbilityLevelData& level : entry->LevelData())
            if (level._overrideAbility._guid == guid)
                becomesIt = entry;
    }
    return becomesIt;
}

std::string GetAbilityPrefix(const StaticDataManager& staticData, const std::string& guid, const UnitData* sourceUnit) {
    const IUnlockableAbility* entry = StandingOf(staticData, guid, sourceUnit);
    if (!entry)
        return "";
    // An entry exists only if the unit has a class, so ClassOf can't give null here. An ability
    // that the active one becomes is marked "[L] " as well, because StandingOf returns the active
    // entry for it.
    return entry == &ClassOf(sourceUnit)->_activeAbility ? "[L] " : Format("[{0}*] ", entry->MinTier());
}

int GetSortOrder(const StaticDataManager& staticData, const std::string& guid, const UnitData* sourceUnit) {
    const IUnlockableAbility* entry = StandingOf(staticData, guid, sourceUnit);
    // An ability that an entry becomes sorts by the tier of that entry.
    return entry ? entry->MinTier() : LAST_SORT_ORDER;
}

std::string BuildAbilityName(const StaticDataManager& staticData, const std::string& guid, const UnitData* sourceUnit) {
    return AbilityOf(staticData, guid) ? GetAbilityPrefix(staticData, guid, sourceUnit) + guid : "???";
}

// Short words for five of the damage ratings; the rest go by the name of their enum member.
static std::string TagName(StatType tag) {
    switch (tag) {
    case StatType::CastDamageMultiplierRating: return "Cast";
    case StatType::BuffDamageMultiplierRating: return "Buff";
    case StatType::SummonDamageMultiplierRating: return "Summon";
    case StatType::ProjectileDamageMultiplierRating: return "Projectile";
    case StatType::MeleeDamageMultiplierRating: return "Melee";
    default: return MemberName(tag);
    }
}

std::string BuildDamageTagsString(const std::vector<StatType>& tags) {
    std::string names;
    // Cast and Melee give "[Cast, Melee]", and no tags give "[]".
    for (StatType tag : tags)
        names += (names.empty() ? "" : ", ") + TagName(tag);
    return "[" + names + "]";
}

// 50 of 200 gives 0.25. A total of 0 gives 0 instead of dividing by it.
static float Share(int part, int total) { return total > 0 ? float(part) / float(total) : 0; }

namespace {
/// An ability's line in a breakdown.
struct Line {
    // The id, which the callers turn into a name.
    std::string Ability;
    std::string Casts;  // "?" for one that was never cast to its end
    // The damage, the healing or both, each with a space in front; empty if the ability did
    // neither.
    std::string Deeds;
};
}  // namespace

/// Those that were cast, by their tiers; then the others' healing, then their damage. `part` words an amount and its share.
static std::vector<Line> LinesOf(const Results& results, const UnitData* unit, std::string_view part) {
    // `part` gets the amount as {0} and the share as {1}, so each caller chooses its own number
    // format.
    auto damage = [&](int amount) { return " damage: " + Format(part, amount, Share(amount, results.TotalDamage)); };
    auto heal = [&](int amount) { return " heal: " + Format(part, amount, Share(amount, results.TotalHealing)); };
    std::vector<Line> lines;
    for (const auto& [ability, casts] : results.abilityUsageCount) {
        const int dealt = results.damagePerAbility.Get(ability), healed = results.healingPerAbility.Get(ability);
        lines.push_back({ability, NumberText(casts), (dealt > 0 ? damage(dealt) : "") + (healed > 0 ? heal(healed) : "")});
    }
    // Runs before the uncast abilities are added, so those stay at the end. It is stable:
    // abilities of equal tier keep the order of abilityUsageCount.
    std::ranges::stable_sort(lines, {}, [&](const Line& line) { return GetSortOrder(Records(), line.Ability, unit); });
    // An uncast ability that both healed and dealt damage gets two lines, one from this loop and
    // one from the next.
    for (const auto& [ability, healed] : results.healingPerAbility)
        if (!results.abilityUsageCount.Contains(ability))
            lines.push_back({ability, "?", " " + heal(healed)});
    for (const auto& [ability, dealt] : results.damagePerAbility)
        if (!results.abilityUsageCount.Contains(ability))
            lines.push_back({ability, "?", " " + damage(dealt)});
    return lines;
}

std::string BuildDetailsUIText(const Results& results, const UnitData* sourceUnit) {
    auto figure = [](const char* name, int value) { return Format("<style=\"orange\">{0}:</style> {1:N0}\n", name, value); };
    std::string text = figure("Total Damage", results.TotalDamage) + figure("Max Hit", results.MaxDamageHit) +
                       figure("Min Hit", results.MinDamageHit) + "\n";
    text += figure("Total Heal", results.TotalHealing) + figure("Max Heal", results.MaxHealing) +
            figure("Min Heal", results.MinHealing) + "\n";
    text += "Abilities:\n";
    for (const Line& line : LinesOf(results, sourceUnit, "{0:N0} ({1:P2})")) {
        const AbilityData* ability = AbilityOf(Records(), line.Ability);
        if (!ability)
            continue;
        const std::string name = GetAbilityPrefix(Records(), line.Ability, sourceUnit) + ability->_displayName;
        text += Format("x{0} <indent=8%><style=\"yellow\">{1}</indent></style>", line.Casts, name);
        // The deeds start at a fixed indent, so they line up whatever the length of the name.
        text += line.Deeds.empty() ? "\n" : "<indent=40%>" + line.Deeds + "</indent>\n";
    }
    return text + "\n";
}

// `total` must be the sum that belongs to this map, damage with damage and healing with healing,
// or the shares are meaningless.
static std::string Breakdown(const Results::Sums& byTarget, int total) {
    std::string text;
    for (const auto& [target, amount] : byTarget)
        text += Format("{0} {1} ({2:P2})\n", target, amount, Share(amount, total));
    return text;
}

std::string BuildNiceResultsString(const Results& results, const UnitData* sourceUnit) {
    std::string text = Format("total damage {0}\nmax hit {1}\nmin hit {2}\nDPS {3}\n", results.TotalDamage, results.MaxDamageHit,
                              results.MinDamageHit, results.DPS);
    text += Format("total heal {0}\nmax heal {1}\nmin heal {2}\nHPS {3}\n", results.TotalHealing, results.MaxHealing,
                   results.MinHealing, results.HPS);
    text += "\nAbilities:\n";
    // Passes a pattern without digit grouping, unlike the one for the screen.
    for (const Line& line : LinesOf(results, sourceUnit, "{0} ({1:P2})"))
        text += Format("x{0} {1}{2} tags: {3}\n", line.Casts, BuildAbilityName(Records(), line.Ability, sourceUnit), line.Deeds,
                       BuildDamageTagsString(results.tagsPerAbility.Get(line.Ability)));
    text += "\nDamage breakdown:\n" + Breakdown(results.damageByTarget, results.TotalDamage);
    return text + "Healing breakdown:\n" + Breakdown(results.healingByTarget, results.TotalHealing);
}

}  // namespace BattleLogUtility
