/*
 * Answers questions about an alliance's raids by setting saved raid state against the static
 * difficulty records: what is open, which prizes are reached, which heroes are spent and when
 * farming is possible again. Nothing here changes the raid or the alliance. A member's prize
 * builds on the alliance's prize tier, which in turn follows from the number of completed nodes.
 * The search from a battle to its node goes through an index built over all difficulties.
 */
#include "model/alliance/AllianceRaidUtility.h"
#include "engine/base/Sign.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidGroupData.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/data/StaticDataIndex.h"
#include "model/globals/GlobalsData.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/time/UnixTimeUtility.h"
#include <unordered_set>

bool AllianceRaidUtility::IsLocked(const AllianceRaidGroupData* group, const AllianceRaidData* difficulty,
                                   const Alliance& alliance) {
    if (difficulty->_isLocked)
        return true;
    // Both start at -1, so with nothing won only index 0 is open: 0 > 0 fails, while 1 > 0 locks
    // the second. With index 2 won, everything up to index 3 is open. A difficulty that isn't in
    // the group keeps position -1 and is not locked by this test.
    int position = -1, highestWon = -1;
    for (int i = 0; i < int(group->_raidDifficulties.size()); i++) {
        const std::string& id = group->_raidDifficulties[i]._guid;
        if (position < 0 && id == difficulty->_guid)
            position = i;
        if (auto* summary = alliance.RaidHistory.Find(id); summary && summary->Victory)
            highestWon = i;
    }
    return position > highestWon + 1;
}

// Both bounds are inclusive and the first matching tier wins, so the order of the tiers matters if
// ranges overlap. The result points into the difficulty's own list; it is null when no range holds
// the count.
const AllianceRaidPrizeTierData* AllianceRaidUtility::GetAlliancePrizeTier(int clearedNodes, const AllianceRaidData* difficulty) {
    for (const AllianceRaidPrizeTierData& tier : difficulty->_raidNodePrizeTiers)
        if (tier._minNodes <= clearedNodes && clearedNodes <= tier._maxNodes)
            return &tier;
    return nullptr;
}

const AllianceRaidPrizeTierData* AllianceRaidUtility::GetAlliancePrizeTier(const AllianceRaid& raid,
                                                                           const AllianceRaidData* difficulty) {
    return GetAlliancePrizeTier(AllianceRaidNodesCompleted(raid), difficulty);
}

int AllianceRaidUtility::AllianceRaidNodesCompleted(const AllianceRaid& raid) {
    return int(
        std::ranges::count_if(raid.NodeInfos, [](auto& node) { return node.second.State == AllianceRaidNodeState::Completed; }));
}

int AllianceRaidUtility::StarCountEarned(const AllianceRaid& raid, const std::string& memberId) {
    auto* member = raid.MemberInfos.Find(memberId);
    return member ? member->TotalStarsEarned() : 0;
}

int AllianceRaidUtility::AllianceRaidSimmingProgress(const Alliance& alliance, const AllianceRaidData* difficulty,
                                                     bool* simmingUnlocked) {
    const int* wins = alliance.AllianceProgression.AllianceRaidSimmingProgress.Find(difficulty->_guid);
    // Without an entry for this difficulty the flag is false, even if the required count were 0.
    if (simmingUnlocked)
        *simmingUnlocked = wins && *wins >= difficulty->_raidSimmingRequiredWinCount;
    return wins ? *wins : 0;
}

// The latest farmed raid is picked by EndTime, but the wait runs from its EndResultsTime. With a
// cooldown of 12 hours, results that ended 10000 seconds ago leave 43200 - 10000 = 33200. A wait
// already over is raised to 0.
double AllianceRaidUtility::FarmCooldown(const Alliance& alliance) {
    const AllianceRaid* last = nullptr;
    for (const Shared<AllianceRaid>& raid : alliance.RecentCompletedRaidHistory)
        if (raid && raid->isSimmed && (!last || raid->EndTime > last->EndTime))
            last = raid.get();
    if (!last)
        return 0;
    const double end = last->EndResultsTime + Records().Globals()->_allianceSimCooldownHours * 3600.0;
    return std::max(0.0, std::round(end - UnixTimeUtility::Now()));
}

// On a raid node the heroes are listed per member in the node itself, so `raid` may be null there.
// Any other node, including one whose record isn't found, looks at the member's set shared by the
// whole raid.
bool AllianceRaidUtility::IsUsedUp(const AllianceRaid* raid, const AllianceRaidNodeInfo& node, const std::string& memberId,
                                   const std::string& heroId) {
    const auto* record = Records().Get<AllianceRaidBattleNodeData>(node.RaidNodeId, true);
    if (record && record->_nodeType == AllianceRaidNodeType::Raid) {
        const std::vector<std::string>* used = node.RaidNodeCharactersUsed.Find(memberId);
        return used && std::ranges::count(*used, heroId) > 0;
    }
    const AllianceRaidMemberInfo* member = raid ? raid->MemberInfos.Find(memberId) : nullptr;
    return member && member->UsedDungeonCharacters.contains(heroId);
}

const PrizeTierData* AllianceRaidUtility::GetMemberPrizeRank(const AllianceRaid& raid, const AllianceRaidData* difficulty,
                                                             const AllianceRaidMemberInfo& member, int* rank) {
    std::vector<const AllianceRaidMemberInfo*> members;
    for (auto& [id, info] : raid.MemberInfos)
        members.push_back(&info);
    // Stable, so members with equal stars keep the order of MemberInfos and still get different
    // ranks: 9, 12 and 12 stars give ranks 3, 1 and 2.
    std::ranges::stable_sort(members, std::greater(), [](auto* info) { return info->TotalStarsEarned(); });
    // Compares addresses, not contents: a copy of a member's info isn't found and gets rank 0, and
    // so no prize.
    auto found = std::ranges::find(members, &member);
    int memberRank = found == members.end() ? 0 : int(found - members.begin()) + 1;
    if (rank)
        *rank = memberRank;

    const PrizeTierData* earned = nullptr;
    if (auto* tier = GetAlliancePrizeTier(raid, difficulty); tier && memberRank > 0)
        LeaderboardUtility::GetPrizeTierIndex(tier->_prizeTiers, memberRank, int(members.size()), &earned);
    return earned;
}

// A breadth-first walk in which `nodes` is both the result and the queue. `known` drops repeated
// nodes, which also ends the walk if exits lead back in a circle.
std::vector<AllianceRaidBattleNodeData*> AllianceRaidUtility::GetAllRaidNodes(const AllianceRaidData* difficulty) {
    std::vector<AllianceRaidBattleNodeData*> nodes;
    std::unordered_set<const AllianceRaidBattleNodeData*> known;
    auto add = [&](const std::vector<AllianceRaidBattleNodeDataReference>& next) {
        for (AllianceRaidBattleNodeData* node : next)
            if (node && known.insert(node).second)
                nodes.push_back(node);
    };
    add(difficulty->_starterNodes);
    // Goes by index because add() appends to `nodes` while the loop runs; growth would invalidate
    // iterators.
    for (size_t i = 0; i < nodes.size(); i++)
        add(nodes[i]->_exitNodes);
    return nodes;
}

// When several nodes share a battle, the first one met keeps it, so the order of the difficulties
// decides. Nodes without a battle are left out.
static auto NodesByBattle() {
    OrderedMap<std::string, AllianceRaidBattleNodeData*> nodes;
    for (AllianceRaidData* difficulty : AllRecords<AllianceRaidData>())
        for (AllianceRaidBattleNodeData* node : AllianceRaidUtility::GetAllRaidNodes(difficulty))
            if (const std::string& battle = node->_battle._guid; !battle.empty() && !nodes.Contains(battle))
                nodes[battle] = node;
    return nodes;
}

AllianceRaidBattleNodeData* AllianceRaidUtility::GetAllianceRaidNodeFromBattle(const BattleData* battle) {
    return battle ? StaticDataIndex<NodesByBattle>().Get(battle->_guid) : nullptr;
}

bool AllianceRaidUtility::IsEncounterModifierActive(const AllianceRaidBattleEncounterModifier& modifier,
                                                    const AllianceRaid* raid) {
    // A missing raid or node counts as not cleared, which leaves DisableOnClear modifiers active
    // and EnableOnClear ones inactive.
    const AllianceRaidNodeInfo* node = raid ? raid->NodeInfos.Find(modifier._unlockNode._guid) : nullptr;
    bool cleared = node && node->State == AllianceRaidNodeState::Completed;
    switch (modifier._modifierType) {
    case EncounterModifierType::EncounterParameterEnableOnClear: return cleared;
    case EncounterModifierType::EncounterParameterDisableOnClear: return !cleared;
    }
    return false;
}

/// Those beyond the usual alphabets, such as emoji, count as two.
bool AllianceRaidUtility::IsNoteValid(std::string_view note) {
    static constexpr int LONGEST_NOTE = 280;
    int length = 0;
    // Sign::Next moves `at` forward itself, hence no step in the loop. 140 emoji make exactly 280
    // and pass; 141 make 282 and fail.
    for (size_t at = 0; at < note.size();)
        length += Sign::Next(note, at) > 0xFFFF ? 2 : 1;
    return length <= LONGEST_NOTE;
}
