#pragma once
#include "engine/base/Random.h"
#include "model/battle/BattleBuff.h"

struct BattleBuffRandomizerData;

/// Draws the buffs that a battle offers, and whom they are for. The same seed gives the same.
struct BuffUtility {
    /// By weight; nothing if no entry has one.
    static const BattleBuff* GetRandomBuffFromList(const std::vector<BattleBuff>& possibleBuffs, Random& rand);
    static CharacterRequirementData ChooseRandomRestriction(const BattleBuff& selectedBuff, Random& rand);
    /// Never the same one twice, so there may be fewer.
    static std::vector<BattleBuffWrapper> GetRandomBuffsFromRandomizer(const BattleBuffRandomizerData& randomizerData,
                                                                       int numBuffs, Random& seededRandom);
    static BattleBuffWrapper GetDailyDungeonDailyBuff(int battleSeed);
    static std::string ToDisplayString(const BattleBuffWrapper& buffWrapper);
    /// "[Tank Only]", or nothing.
    static std::string RestrictionToDisplayString(const CharacterRequirementData& requirement);
};
