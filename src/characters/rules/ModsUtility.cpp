/*
 * Answers questions about mods: which record one has, what it does to stats, which spare one suits
 * a slot and which comes a tier higher. It keeps no state and reads records and account afresh on
 * each call. GetStatModifiers is given its data manager, while the other lookups of records take
 * theirs from the common service provider, which must have one by then.
 */
#include "characters/rules/ModsUtility.h"
#include "characters/rules/ModGlobalsData.h"
#include "model/CommonServiceProvider.h"
#include "model/ModInventory.h"
#include "model/StaticDataManager.h"
#include "model/UserAccount.h"

static StaticDataManager& Records() { return *CommonServiceProvider::Get<StaticDataManager>(); }

ModData* ModsUtility::ModData(const Mod* mod) { return mod ? Records().Get<::ModData>(mod->ModDataId, true) : nullptr; }

/// Power and defence come in pairs: a substat of one also gives the other.
static const StatType* TwinOf(StatType stat) {
    static constexpr StatType TWINS[][2] = {
        {StatType::MagicalPower, StatType::PhysicalPower},
        {StatType::PhysicalPower, StatType::MagicalPower},
        {StatType::PhysicalDefense, StatType::MagicalDefense},
        {StatType::MagicalDefense, StatType::PhysicalDefense},
    };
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
    // An index outside the list gives null, and the caller then leaves that modifier out.
    auto rolled = [](const StatModifierWeightedList& rolls, int index) {
        return index >= 0 && index < int(rolls.List.size()) ? &rolls.List[index]._statModifier : nullptr;
    };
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
        // The twin follows the modifier's own stat, not the key it was listed under. A
        // PhysicalPower substat of 20 adds 20 MagicalPower and then its own 20.
        if (const StatType* twin = TwinOf(modifier->StatType))
            modifiers.emplace_back(*twin, modifier->ModifierType, modifier->Value);
        modifiers.push_back(*modifier);
    }
    return modifiers;
}

std::shared_ptr<const Mod> ModsUtility::GetBestModForSlot(const UserAccount& account, ModShape shape) {
    std::shared_ptr<const Mod> best;
    int bestTier = 0;
    for (auto& mod : account.Mods->AllMods) {
        // Mods that a character is wearing are passed over.
        if (!mod || !mod->CharacterEquipped.empty())
            continue;
        const ::ModData* data = ModData(mod.get());
        // The first mod that fits is taken whatever its tier; after that only a higher tier
        // replaces it, so the earlier one wins a tie.
        if (data && data->_modShape == shape && (!best || data->_tier > bestTier)) {
            best = mod;
            bestTier = data->_tier;
        }
    }
    return best;
}

ModData* ModsUtility::GetNextTierMod(const ::ModData* modData) {
    std::vector<::ModData*> all;
    Records().Get(all);
    // Nothing is found for the highest tier of a shape, and the caller gets null.
    for (::ModData* next : all)
        if (next->_modShape == modData->_modShape && next->_tier == modData->_tier + 1)
            return next;
    return nullptr;
}

bool ModsUtility::CanLevelUpBoard(int currentLevel, const ModGlobalsData* modGlobals) {
    // With 5 costs listed, a board at level 5 can still rise and one at level 6 can't.
    return int(modGlobals->_modBoardLevelUpCosts._costs.size()) >= currentLevel;
}
