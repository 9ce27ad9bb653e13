#pragma once
#include <string>

struct AllianceInfo;
struct AllianceStatueData;
struct AllianceStatueGlobalsData;
struct LootBoxData;
struct StaticData;
struct UserAllianceInfo;
class StaticDataManager;
enum class AllianceRole : int;

/// What an alliance may be, and who may do what in it.
struct AllianceUtility {
    static constexpr int MOST_MEMBERS = 30;
    static constexpr size_t MOST_EMBLEM_LAYERS = 64;

    /// Why an alliance can't be called so, as the player is told; empty for a name that is allowed.
    static std::string GetNameObjection(std::string_view name);
    /// Equals can't touch one another, but a leader can.
    static bool CanPromote(AllianceRole own, AllianceRole other);
    static bool CanLower(AllianceRole own, AllianceRole other);
    /// Just joined: no raids and no raid tokens yet.
    static bool IsOnCooldown(const UserAllianceInfo& user, StaticDataManager& dataManager);
    static bool NoLeaderHasLoggedInRecently(const AllianceInfo& alliance);
    /// Once a day of the server's clock.
    static bool CanClaimAllianceStatueRewards(const UserAllianceInfo& user);
    /// Does any level of the alliance unlock this altar?
    static bool IsAllianceStatueSlotBuildable(int index, const AllianceStatueGlobalsData* globals,
                                              int* allianceLevelToUnlock = nullptr);

    /// What one of it is worth to an altar; 0 for what none takes.
    static int AltarXPOf(const StaticData* item);
    /// What every member gets a day; nothing when its function has no rewards.
    static const LootBoxData* DailyRewardOf(const AllianceStatueData& function, int level);
};
