#pragma once
#include "model/alliance/Alliance.h"

class GameServer;
struct AllianceRaidBattleNodeData;
struct UserAccount;

// The nodes of a raid under way: who holds them, and what comes of the fights there.

/// The record of a node, if there still is one.
const AllianceRaidBattleNodeData* RaidNode(const std::string& id);
/// Or nothing.
AllianceRaidNodeInfo* NodeHeldBy(AllianceRaid& raid, const std::string& memberId);
/// One node for each member: he gives back any other.
void HoldNode(AllianceRaid& raid, AllianceRaidNodeInfo& node, const std::string& memberId, double now);
/// He has as long again.
void BeginFight(AllianceRaidNodeInfo& node, double now);
void FreeNode(AllianceRaidNodeInfo& node);
/// After a clock that ran ahead, nobody holds a node or has fought there later than now.
void ForgetFutureFights(GameServer& server, AllianceRaid& raid, double now);
/// Those whose holder has let his time pass.
void FreeLapsedNodes(AllianceRaid& raid, double now);

/// Stars and wounds count for the node and the member, and his heroes are used up. The battle is kept for the node's history.
/// Answers whether the node is beaten by it: then all other players who have fought there find its bonus in a letter. `raid` is
/// the alliance's, being changed.
bool KeepFight(GameServer& server, const Alliance& alliance, AllianceRaid& raid, AllianceRaidNodeInfo& node,
               const UserAccount& member, BattleResult result);
/// The ways on are open.
void CompleteNode(AllianceRaid& raid, AllianceRaidNodeInfo& node);
void ForgetFights(GameServer& server, const AllianceRaid& raid);
/// Those whose alliance is gone.
void ForgetLostRaids(GameServer& server);

/// The members whom nobody plays fight, too: seven of them about once an hour, each time with another favourite hero. Alone they
/// clear half of the map.
void LetCompanyFight(GameServer& server, Alliance& alliance, double now);
/// Where no player decides, they begin a raid as soon as the alliance can pay for it: the hardest that a player there is well up
/// to.
void LetCompanyBegin(GameServer& server, Alliance& alliance);
