/*
 * Answers questions about powerstones by joining an account's stones, which hold only a record id
 * and roll indices, with the static records that hold the actual values. A stone's modifiers come
 * from two tables: the primary ones from its own record, the substats from the shared globals. The
 * other helpers choose a stone for a slot, find the next tier, test a board's level and format the
 * range of a roll.
 */
#include "model/characters/ModsUtility.h"
#include "model/account/UserAccount.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModInventory.h"
#include "model/data/Records.h"
#include "model/stats/StatTypeUtility.h"

// The leading :: is needed because this method's name hides the record type inside the struct.
ModData* ModsUtility::ModData(const Mod* mod) { return mod ? Records().Get<::ModData>(mod->ModDataId, true) : nullptr; }

/// Power and defence come in pairs: a substat of one also gives the other.
static const StatType* TwinOf(StatType stat) {
    static constexpr StatType TWINS[][2] = {
        {StatType::MagicalPower, StatType::PhysicalPower},
        {StatType::PhysicalPower, StatType::MagicalPower},
        {StatType::PhysicalDefense, StatType::MagicalDefense},
        {StatType::MagicalDefense, StatType::PhysicalDefense},
    };
    // The binding must be a reference: the returned address then points into the static table and
    // stays valid after the return.
    for (auto& [own, twin] : TWINS)
        if (own == stat)
            return &twin;
    return nullptr;
}

std::vector<StatModifier> ModsUtility::GetStatModifiers(const Mod* mod, const StaticDataManager& dataManager) {
    std::vector<StatModifier> modifiers;
    const ::ModData* data = mod ? dataManager.Get<::ModData>(mod->ModDataId, true) : nullptr;
    if (!data)
        return modifiers;
    // An index outside the list gives null, and the callers below then skip that modifier.
    auto rolled = [](const StatModifierWeightedList& rolls, int index) {
        return index >= 0 && index < int(rolls.List.size()) ? &rolls.List[index]._statModifier : nullptr;
    };
    // The one primary index is applied to the list of each stat.
    for (auto& [stat, rolls] : data->_primaryStatModifiers)
        if (const StatModifier* modifier = rolled(rolls, mod->PrimaryStatModifierIndex))
            modifiers.push_back(*modifier);
    if (mod->SubStats.empty())
        return modifiers;

    const ModGlobalsData* globals = dataManager.Get<ModGlobalsData>();
    for (auto& [stat, index] : mod->SubStats) {
        auto* rolls = globals->_substatList.Find(stat);
        const StatModifier* modifier = rolls ? rolled(*rolls, index) : nullptr;
        if (!modifier)
            continue;
        // The twin copies type and value: a PhysicalPower substat of 50 yields MagicalPower 50,
        // then PhysicalPower 50. Primary modifiers get no twin.
        if (const StatType* twin = TwinOf(modifier->StatType))
            modifiers.emplace_back(*twin, modifier->ModifierType, modifier->Value);
        modifiers.push_back(*modifier);
    }
    return modifiers;
}

std::shared_ptr<const Mod> ModsUtility::GetBestModForSlot(const UserAccount& account, ModShape shape) {
    std::shared_ptr<const Mod> best;
    int bestTier = 0;
    // Stones worn by a character are passed over, so the result is free to equip.
    for (auto& mod : account.Mods->AllMods) {
        if (!mod || !mod->CharacterEquipped.empty())
            continue;
        const ::ModData* data = ModData(mod.get());
        // On equal tiers the earlier stone stays. Testing for no best yet lets a stone of tier 0
        // be chosen too.
        if (data && data->_modShape == shape && (!best || data->_tier > bestTier)) {
            best = mod;
            bestTier = data->_tier;
        }
    }
    return best;
}

ModData* ModsUtility::GetNextTierMod(const ::ModData* modData) {
    // Only shape and tier are compared, not the primary stat; the first match wins, and the top
    // tier gives null.
    for (::ModData* next : AllRecords<::ModData>())
        if (next->_modShape == modData->_modShape && next->_tier == modData->_tier + 1)
            return next;
    return nullptr;
}

bool ModsUtility::CanLevelUpBoard(int currentLevel, const ModGlobalsData* modGlobals) {
    // With four costs, a board of level 4 can still be raised and one of level 5 can't. Character
    // level and funds aren't looked at here.
    return int(modGlobals->_modBoardLevelUpCosts._costs.size()) >= currentLevel;
}

std::string ModsUtility::BuildMinMaxString(const StatModifierWeightedList& list, const CombatGlobalsData* globals,
                                           bool formatText) {
    // Starting from opposite extremes lets the first entry set both bounds, and leaves smallest
    // above largest when the list is empty.
    float smallest = std::numeric_limits<float>::max(), largest = std::numeric_limits<float>::lowest();
    bool isMultiplicative = false, isPercent = false;
    float divider = 1;
    for (const StatModifierWeighted& entry : list.List) {
        const StatModifier& modifier = entry._statModifier;
        smallest = std::min(smallest, modifier.Value);
        largest = std::max(largest, modifier.Value);
        // The last entry decides the format for the whole range, so a list should hold modifiers
        // of one kind.
        isMultiplicative = modifier.ModifierType == StatModifierType::Multiplicative;
        isPercent = StatTypeUtility::DisplayPercent(modifier.StatType, globals, &divider);
    }
    // An empty list or a single distinct value has no range to show.
    if (smallest >= largest)
        return "";
    if (isMultiplicative) {
        // Multipliers are shown as their distance from 1. For 0.8 to 0.9 the rounded sizes are 20
        // and 10, so min and max turn them round to "10 - 20%".
        int64_t from = std::abs(RoundToLong((smallest - 1) * 100)), to = std::abs(RoundToLong((largest - 1) * 100));
        return Format(formatText ? " <size=70%>({0} - {1}%)</size>" : "{0} - {1}%", std::min(from, to), std::max(from, to));
    }
    // The divider comes from DisplayPercent: with 1000, a value of 50 shows as 5. Only the upper
    // bound carries the percent sign.
    std::string from = isPercent ? Format("{0}", RoundToLong(smallest / divider * 100)) : Format("{0}", smallest);
    std::string to = isPercent ? Format("{0}%", RoundToLong(largest / divider * 100)) : Format("{0}", largest);
    return Format(formatText ? " <size=70%>({0} - {1})</size>" : "{0} - {1}", from, to);
}

const StatModifier* ModsUtility::PrimaryStatModifier(const Mod& mod, const ::ModData& data) {
    const StatModifierWeightedList* rolls = data._primaryStatModifiers.Find(data._primaryStat);
    if (!rolls || rolls->List.empty())
        return nullptr;
    // A negative index becomes a huge size_t, so one test catches both ends. A bad index falls
    // back to the first roll here, whereas GetStatModifiers leaves it out.
    size_t index = size_t(mod.PrimaryStatModifierIndex);
    return &rolls->List[index < rolls->List.size() ? index : 0]._statModifier;
}
