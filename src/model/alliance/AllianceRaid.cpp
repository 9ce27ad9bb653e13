/*
 * Lists the fields of a raid's records and merges battle results into a node: the enemies'
 * remaining health carries over, and what they lost is credited to the member who fought.
 */
#include "model/alliance/AllianceRaid.h"
#include "engine/base/Math.h"

JSON_NAMESPACE("Common.Alliance")
FIELDS(AllianceRaidNodeInfo, RaidNodeId, State, TotalEarnedStars, InProgressMemberId, CurrentAttemptTimeStamp, OfficerNote,
       OfficerCommand, EnemyState, PlayerDamageDealt, PreviousBattleResults, RaidNodeCharactersUsed)
FIELDS(AllianceRaidMemberInfo, MemberId, TotalDungeonStarsEarned, TotalRaidStarsEarned, UsedDungeonCharacters, RewardsGiven)
FIELDS(AllianceRaid, Id, RaidId, State, isSimmed, ScheduleStartTime, StartTime, EndTime, EndResultsTime, Victory, NodeInfos,
       MemberInfos)
FIELDS(AllianceRaidSummary, AllianceRaidId, TotalNodesCleared, Victory)

void AllianceRaidNodeInfo::StoreEnemyDamageAndHealth(const std::string& memberId,
                                                     const std::vector<EnemyResult>& newEnemyHealth) {
    for (const EnemyResult& result : newEnemyHealth) {
        auto known = std::find_if(EnemyState.begin(), EnemyState.end(),
                                  [&](const EnemyResult& enemy) { return enemy.EnemyUnitDataId == result.EnemyUnitDataId; });
        if (known == EnemyState.end()) {
            EnemyState.push_back(result);
            AddPlayerDamageDealt(memberId, result.MaxHealth - result.FinalHealth);
        } else if (int lost = known->FinalHealth - result.FinalHealth; lost > 0) {
            known->FinalHealth = result.FinalHealth;
            AddPlayerDamageDealt(memberId, lost);
        }
    }
}

void AllianceRaidNodeInfo::AddPlayerDamageDealt(const std::string& memberId, int damageDealt) {
    // A member's first damage creates his entry at 0, and the sum stops at the limit of int
    // instead of wrapping.
    AddSaturating(PlayerDamageDealt[memberId], damageDealt);
}
