#pragma once
#include "engine/base/Fields.h"

struct Alliance;
struct AllianceRaid;
struct AllianceRaidBattleEncounterModifier;
struct AllianceRaidBattleNodeData;
struct AllianceRaidData;
struct AllianceRaidGroupData;
struct AllianceRaidMemberInfo;
struct AllianceRaidNodeInfo;
struct AllianceRaidPrizeTierData;
struct BattleData;
struct PrizeTierData;

/// How far an alliance is with a raid, and what that earns.
struct AllianceRaidUtility {
    /// A difficulty opens when the one before it is won, or any later one.
    static bool IsLocked(const AllianceRaidGroupData* group, const AllianceRaidData* difficulty, const Alliance& alliance);
    static const AllianceRaidPrizeTierData* GetAlliancePrizeTier(const AllianceRaid& raid, const AllianceRaidData* difficulty);
    static int AllianceRaidNodesCompleted(const AllianceRaid& raid);
    static int StarCountEarned(const AllianceRaid& raid, const std::string& memberId);
    static int AllianceRaidSimmingProgress(const Alliance& alliance, const AllianceRaidData* difficulty,
                                           bool* simmingUnlocked = nullptr);
    /// Whole seconds until the alliance may farm again.
    static double FarmCooldown(const Alliance& alliance);
    static const AllianceRaidPrizeTierData* GetAlliancePrizeTier(int clearedNodes, const AllianceRaidData* difficulty);
    /// `member` is one of the raid's own; any other has rank 0.
    static const PrizeTierData* GetMemberPrizeRank(const AllianceRaid& raid, const AllianceRaidData* difficulty,
                                                   const AllianceRaidMemberInfo& member, int* rank = nullptr);
    /// From the starters on, each once, the nearest first.
    static std::vector<AllianceRaidBattleNodeData*> GetAllRaidNodes(const AllianceRaidData* difficulty);
    static AllianceRaidBattleNodeData* GetAllianceRaidNodeFromBattle(const BattleData* battle);
    static bool IsEncounterModifierActive(const AllianceRaidBattleEncounterModifier& modifier, const AllianceRaid* raid);
    /// Has the member's hero done his part? Once for each raid node, and once for all dungeons together.
    static bool IsUsedUp(const AllianceRaid* raid, const AllianceRaidNodeInfo& node, const std::string& memberId,
                         const std::string& heroId);
    /// An officers' note on a node, of 280 letters at most.
    static bool IsNoteValid(std::string_view note);
};
