/*
 * Checks the raid rules: which difficulties are open, what prizes and ranks a raid earns, how
 * nodes are walked, when modifiers act and when simulation unlocks. The fixture loads WORLD
 * through RulesTest; the tests fetch records by id with Get, build the alliance or raid state by
 * hand and compare what AllianceRaidUtility returns. The last test needs no records and feeds
 * battle results straight into a node's info.
 */
#include "model/alliance/AllianceRaidUtility.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidGroupData.h"
#include "model/battle/BattleData.h"
#include "tests/model/RulesTest.h"

// The nodes form a graph that can trip a walk: b leads back to a, d is reached through both b and
// c, and easy names its start a twice. The battle gate belongs to both b and entry. The prize
// tiers of easy overlap at 2 nodes and leave 6 uncovered.
static const char* const WORLD = R"([
    {"BattleData": "gate"}, {"BattleData": "throne"}, {"BattleData": "elsewhere"},
    {"AllianceRaidBattleNodeData": "a", "_exitNodes": ["b", "c"]},
    {"AllianceRaidBattleNodeData": "b", "_exitNodes": ["d", "a"], "_battle": "gate"},
    {"AllianceRaidBattleNodeData": "c", "_exitNodes": ["d"]},
    {"AllianceRaidBattleNodeData": "d", "_battle": "throne"},
    {"AllianceRaidBattleNodeData": "entry", "_exitNodes": ["d"], "_battle": "gate"},
    {"AllianceRaidData": "empty"},
    {"AllianceRaidData": "easy", "_starterNodes": ["a", "a"], "_raidSimmingRequiredWinCount": 2, "_raidNodePrizeTiers": [
        {"_minNodes": 0, "_maxNodes": 2, "_prizeTiers": [{"_minRank": 1, "_maxRank": 1}, {"_minRank": 2, "_maxRank": 9}]},
        {"_minNodes": 2, "_maxNodes": 5}, {"_minNodes": 7, "_maxNodes": 9}]},
    {"AllianceRaidData": "hard", "_starterNodes": ["entry"]},
    {"AllianceRaidData": "worst"},
    {"AllianceRaidData": "closed", "_isLocked": true},
    {"AllianceRaidGroupData": "castle", "_raidDifficulties": ["easy", "hard", "worst", "closed"]}
])";

struct AllianceRaidUtilityTest : RulesTest {
    AllianceRaidUtilityTest()
        : RulesTest(WORLD) {}
};

TEST_F(AllianceRaidUtilityTest, DifficultiesOpenOneAfterAnother) {
    // A win opens more than the next difficulty: with hard won and easy not, hard stays open and
    // worst follows, and a win at worst opens hard below it. The record closed has _isLocked set
    // and stays shut even after its own win, while empty is not in the castle group and is open in
    // every row.
    struct {
        std::vector<const char*> won;
        const char* open;
    } table[] = {
        {{}, "easy empty "},
        {{"easy"}, "easy hard empty "},
        {{"hard"}, "easy hard worst empty "},
        {{"worst", "closed"}, "easy hard worst empty "},
    };
    for (auto& row : table) {
        Alliance alliance;
        // A raid in the history without a victory must not open hard. Set before the row's wins,
        // so that a win at easy can replace it.
        alliance.RaidHistory["easy"].Victory = false;
        for (const char* id : row.won)
            alliance.RaidHistory[id].Victory = true;
        std::string open;
        for (const char* id : {"easy", "hard", "worst", "closed", "empty"})
            if (!AllianceRaidUtility::IsLocked(Get<AllianceRaidGroupData>("castle"), Get<AllianceRaidData>(id), alliance))
                open += std::string(id) + " ";
        EXPECT_EQ(open, row.open);
    }
}

TEST_F(AllianceRaidUtilityTest, PrizeTiersByNodes) {
    auto* easy = Get<AllianceRaidData>("easy");
    // Both ends of a range count, and the first tier that fits is taken: 2 nodes lie in 0 to 2 and
    // in 2 to 5 and give tier 0. The -1 stands for no tier, as in the gap at 6 and past the end at
    // 10.
    for (auto [nodes, tier] : {std::pair(0, 0), {2, 0}, {3, 1}, {6, -1}, {9, 2}, {10, -1}})
        EXPECT_EQ(AllianceRaidUtility::GetAlliancePrizeTier(nodes, easy), tier < 0 ? nullptr : &easy->_raidNodePrizeTiers[tier])
            << nodes;
}

TEST_F(AllianceRaidUtilityTest, MembersRankByStars) {
    auto* easy = Get<AllianceRaidData>("easy");
    AllianceRaid raid;
    // Dungeon and boss stars are summed: ann 3, bob 5, cay 5, dee 0. The tie still gives two
    // separate ranks, and more boss stars don't put cay ahead.
    for (auto [id, dungeon, boss] : {std::tuple("ann", 1, 2), {"bob", 4, 1}, {"cay", 3, 2}, {"dee", 0, 0}}) {
        raid.MemberInfos[id].TotalDungeonStarsEarned = dungeon;
        raid.MemberInfos[id].TotalRaidStarsEarned = boss;
    }
    int rank = -1;
    auto& prizes = easy->_raidNodePrizeTiers[0]._prizeTiers;
    for (auto [id, expected] : {std::pair("bob", 1), {"cay", 2}, {"ann", 3}, {"dee", 4}}) {
        // No node of this raid is completed, so the prizes come from the first node tier. There
        // rank 1 has index 0 to itself, and ranks 2 to 9 share index 1.
        EXPECT_EQ(AllianceRaidUtility::GetMemberPrizeRank(raid, easy, *raid.MemberInfos.Find(id), &rank), &prizes[expected > 1]);
        EXPECT_EQ(rank, expected) << id;
    }
    // Someone outside MemberInfos gets rank 0, written over the 4 left by the loop.
    AllianceRaidMemberInfo stranger;
    EXPECT_EQ(AllianceRaidUtility::GetMemberPrizeRank(raid, easy, stranger, &rank), nullptr);
    EXPECT_EQ(rank, 0);
    EXPECT_EQ(AllianceRaidUtility::GetMemberPrizeRank(raid, Get<AllianceRaidData>("hard"), *raid.MemberInfos.Find("bob"), &rank),
              nullptr);
    EXPECT_EQ(rank, 1) << "without a tier too";
    EXPECT_EQ(AllianceRaidUtility::StarCountEarned(raid, "bob"), 5);
    EXPECT_EQ(AllianceRaidUtility::StarCountEarned(raid, "eve"), 0);
}

TEST_F(AllianceRaidUtilityTest, NodesOnceEachTheNearestFirst) {
    std::string names;
    // a comes first, then its exits b and c, then d behind them. Going deep first would give abdc.
    for (auto* node : AllianceRaidUtility::GetAllRaidNodes(Get<AllianceRaidData>("easy")))
        names += node->_guid;
    EXPECT_EQ(names, "abcd");
    EXPECT_EQ(AllianceRaidUtility::GetAllianceRaidNodeFromBattle(Get<BattleData>("gate"))->_guid, "b")
        << "the first difficulty's";
    EXPECT_EQ(AllianceRaidUtility::GetAllianceRaidNodeFromBattle(Get<BattleData>("throne"))->_guid, "d");
    EXPECT_EQ(AllianceRaidUtility::GetAllianceRaidNodeFromBattle(Get<BattleData>("elsewhere")), nullptr);
}

TEST_F(AllianceRaidUtilityTest, AChainOfDiamondsStaysSmall) {
    constexpr int DIAMONDS = 40;  // 2 ways through each: 2^40 paths
    std::string records = "[";
    for (int i = 0; i < DIAMONDS; i++)
        records += Format(R"({"AllianceRaidBattleNodeData": "top{0}", "_exitNodes": ["left{0}", "right{0}"]},)"
                          R"({"AllianceRaidBattleNodeData": "left{0}", "_exitNodes": ["top{1}"]},)"
                          R"({"AllianceRaidBattleNodeData": "right{0}", "_exitNodes": ["top{1}"]},)",
                          i, i + 1);
    // The records so far end in a comma; this adds the last top without exits, the raid and the
    // closing bracket.
    Load(records +
         Format(R"({"AllianceRaidBattleNodeData": "top{0}"}, {"AllianceRaidData": "chain", "_starterNodes": ["top0"]}])",
                DIAMONDS));
    EXPECT_EQ(AllianceRaidUtility::GetAllRaidNodes(Get<AllianceRaidData>("chain")).size(), 3u * DIAMONDS + 1);
}

TEST_F(AllianceRaidUtilityTest, ModifiersFollowTheirNode) {
    AllianceRaidBattleEncounterModifier modifier;
    AllianceRaid raid;
    auto active = [&](EncounterModifierType type, const AllianceRaid* of) {
        modifier._modifierType = type;
        return AllianceRaidUtility::IsEncounterModifierActive(modifier, of);
    };
    auto expect = [&](const AllianceRaid* of, bool enable, bool disable) {
        EXPECT_EQ(active(EncounterModifierType::EncounterParameterEnableOnClear, of), enable);
        EXPECT_EQ(active(EncounterModifierType::EncounterParameterDisableOnClear, of), disable);
        EXPECT_FALSE(active(EncounterModifierType(7), of));
    };
    // No raid, no unlock node, a node without an entry in NodeInfos and one still in battle all
    // count as not cleared.
    expect(nullptr, false, true);
    expect(&raid, false, true);
    modifier._unlockNode = Get<AllianceRaidBattleNodeData>("a");
    expect(&raid, false, true);
    raid.NodeInfos["a"].State = AllianceRaidNodeState::BattleInProgress;
    expect(&raid, false, true);
    raid.NodeInfos["a"].State = AllianceRaidNodeState::Completed;
    expect(&raid, true, false);
    EXPECT_EQ(AllianceRaidUtility::AllianceRaidNodesCompleted(raid), 1);
}

TEST_F(AllianceRaidUtilityTest, WinsUnlockSimulation) {
    Alliance alliance;
    // Starts as true to show that the call writes it even when no progress is found.
    bool unlocked = true;
    EXPECT_EQ(AllianceRaidUtility::AllianceRaidSimmingProgress(alliance, Get<AllianceRaidData>("hard"), &unlocked), 0);
    EXPECT_FALSE(unlocked) << "none needed, but nothing noted either";
    for (int wins : {1, 2}) {
        alliance.AllianceProgression.AllianceRaidSimmingProgress["easy"] = wins;
        EXPECT_EQ(AllianceRaidUtility::AllianceRaidSimmingProgress(alliance, Get<AllianceRaidData>("easy"), &unlocked), wins);
        EXPECT_EQ(unlocked, wins == 2);
    }
}

TEST(AllianceRaid, DamageCountsOnce) {
    auto boss = [](int health) {
        EnemyResult result;
        result.EnemyUnitDataId = "boss";
        result.MaxHealth = 300;
        result.FinalHealth = health;
        return std::vector{result};
    };
    AllianceRaidNodeInfo node;
    // Damage is the maximum less the lowest health reported: 300 - 100 = 200, then 300 - 40 = 260.
    // Sending 40 again adds nothing, and the later 90 neither lowers the damage nor raises the
    // kept health.
    for (auto [health, dealt] : {std::pair(100, 200), {40, 260}, {40, 260}, {90, 260}}) {
        node.StoreEnemyDamageAndHealth("ann", boss(health));
        EXPECT_EQ(node.PlayerDamageDealt["ann"], dealt);
    }
    ASSERT_EQ(node.EnemyState.size(), 1u);
    EXPECT_EQ(node.EnemyState[0].FinalHealth, 40);
}
