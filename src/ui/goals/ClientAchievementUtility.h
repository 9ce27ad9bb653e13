#pragma once
#include <functional>
#include <vector>

enum class BattleType : int;
struct AchievementData;
struct BattleData;
struct UnitData;

/// Takes the player to where he can get on with an achievement, by its first goal, or tells him why not.
struct ClientAchievementUtility {
    /// Not for a goal that no place furthers, nor for one whose screen isn't built.
    static bool CanDisplayGoButton(const AchievementData* achievementData);
    /// Closes the screens of achievements, unless it refuses.
    static void AchievementDeepLink(const AchievementData* achievementData);
    static void BattleDeepLink(const BattleData* battleData);
    /// The battle may be none.
    static void BattleDeepLink(BattleType battleType, const BattleData* battleData);
    /// The main quest's shorter way, which asks for no feature and closes nothing. Empty when it leads nowhere.
    static std::function<void()> MainQuestLink(const AchievementData* achievementData);
    /// Of the main campaign; nothing if none of them appears there.
    static BattleData* GetFirstBattleWithUnits(const std::vector<UnitData*>& enemies);
};
