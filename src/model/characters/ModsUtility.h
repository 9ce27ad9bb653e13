#pragma once
#include "model/characters/ModData.h"

struct Mod;
struct ModGlobalsData;
struct UserAccount;
class StaticDataManager;

/// What powerstones do, and which is the one to take.
struct ModsUtility {
    static ::ModData* ModData(const Mod* mod);
    static std::vector<StatModifier> GetStatModifiers(const Mod* mod, const StaticDataManager& dataManager);
    /// What it rolled for its primary stat; the first possible roll if it names none. Nothing if its kind has no rolls.
    static const StatModifier* PrimaryStatModifier(const Mod& mod, const ::ModData& data);
    /// Of those that nobody wears, the one of the highest tier.
    static std::shared_ptr<const Mod> GetBestModForSlot(const UserAccount& account, ModShape shape);
    static ::ModData* GetNextTierMod(const ::ModData* modData);
    static bool CanLevelUpBoard(int currentLevel, const ModGlobalsData* modGlobals);
    /// From the least to the most that a roll can give; nothing if it always gives the same.
    static std::string BuildMinMaxString(const StatModifierWeightedList& list, const CombatGlobalsData* globals, bool formatText);
};
