#pragma once

struct AllianceInfo;
struct AllianceStatueData;
struct AllianceStatueGlobalsData;
struct LootBoxData;
struct StaticData;
struct UserAllianceInfo;
class StaticDataManager;

/// Who may do what in an alliance, by the time that has passed.
struct AllianceUtility {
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
