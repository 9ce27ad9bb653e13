/*
 * Holds the state of one raid run: AllianceRaid keeps a record for each node and each member,
 * found by string keys. A node remembers its enemies' health and the damage by member between
 * attempts, while a member's record counts his stars and used characters. AllianceRaidSummary is a
 * much smaller record with just the outcome and the nodes cleared.
 */
#pragma once
#include "model/data/Dictionaries.h"
#include "model/net/BattleResult.h"

ENUM_IN("Common.Alliance", AllianceRaidState, NotStarted, Scheduled, InProgress, WaitForFinalResults, Completed)
ENUM_IN("Common.Alliance", AllianceRaidNodeState, NotAvailable, Available, BattleInProgress, Completed)
ENUM_IN("Common.Alliance", AllianceRaidNodeOfficerCommand, None, Attack, Avoid, Notice, Asterisk, Axe, Detail)

/// How far the alliance is with one node of the map.
struct AllianceRaidNodeInfo {
    RECORD(AllianceRaidNodeInfo)
    std::string RaidNodeId;
    AllianceRaidNodeState State = AllianceRaidNodeState::NotAvailable;
    int TotalEarnedStars = 0;
    std::string InProgressMemberId;
    double CurrentAttemptTimeStamp = 0;
    std::string OfficerNote;
    AllianceRaidNodeOfficerCommand OfficerCommand = AllianceRaidNodeOfficerCommand::None;
    // StoreEnemyDamageAndHealth looks entries up by EnemyUnitDataId and lowers only their
    // FinalHealth; the rest stays as first reported.
    std::vector<EnemyResult> EnemyState;    // carried from attempt to attempt
    StringIntDictionary PlayerDamageDealt;  // these by account id
    std::vector<std::string> PreviousBattleResults;
    StringStringListDictionary RaidNodeCharactersUsed;

    /// Enemies of one kind share an entry.
    void StoreEnemyDamageAndHealth(const std::string& memberId, const std::vector<EnemyResult>& newEnemyHealth);
    // Adds to the member's total over all his attempts at this node, so pass only new damage.
    void AddPlayerDamageDealt(const std::string& memberId, int damageDealt);
};
// Declared before AllianceRaid, which holds this dictionary by value.
DICTIONARY(StringAllianceRaidNodeInfo, std::string, AllianceRaidNodeInfo)

struct AllianceRaidMemberInfo {
    RECORD(AllianceRaidMemberInfo)
    std::string MemberId;
    int TotalDungeonStarsEarned = 0;
    int TotalRaidStarsEarned = 0;
    // Being a set, it holds a character once however often it is added.
    std::set<std::string> UsedDungeonCharacters;
    bool RewardsGiven = false;

    // Worked out on each call, so it can't drift from the two counts: 7 and 5 give 12.
    int TotalStarsEarned() const { return TotalDungeonStarsEarned + TotalRaidStarsEarned; }
};
DICTIONARY(StringAllianceRaidMemberInfo, std::string, AllianceRaidMemberInfo)

/// One run of a raid.
struct AllianceRaid {
    RECORD(AllianceRaid)
    std::string Id;
    std::string RaidId;  // of its AllianceRaidData
    AllianceRaidState State = AllianceRaidState::NotStarted;
    bool isSimmed = false;
    double ScheduleStartTime = 0;
    double StartTime = 0;
    double EndTime = 0;
    // Unlike the other times it doesn't start at 0, which would make a fresh run look as if its
    // results were long over.
    double EndResultsTime = 253402300800;  // never
    bool Victory = false;
    StringAllianceRaidNodeInfo NodeInfos;
    StringAllianceRaidMemberInfo MemberInfos;
};

struct AllianceRaidSummary {
    RECORD(AllianceRaidSummary)
    std::string AllianceRaidId;
    int TotalNodesCleared = 0;
    bool Victory = false;
};
DICTIONARY(StringAllianceRaidSummaryDictionary, std::string, AllianceRaidSummary)
