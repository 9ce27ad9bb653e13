/*
 * Keeps the nodes of an alliance's raid: who holds one, what his fight did to it, and when it
 * falls. A member chooses a node with SelectNode, RequireHeldNode checks that it is still his,
 * NoteFight stores the node as he met it in raid_begun, and SettleFight takes that note back and
 * hands the outcome to KeepFight. The state lives in the alliance's RaidInfo and must be stored
 * with the alliance after each change; fights for the history have a table of their own. Dungeon
 * nodes fall by stars, the others by the wounds of their enemies.
 */
#include "server/RaidBattles.h"
#include "engine/base/Clone.h"
#include "model/account/MailBox.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/alliance/AllianceUtility.h"
#include "model/battle/BattleData.h"
#include "model/loot/LootBoxData.h"
#include "model/loot/LootUtility.h"
#include "model/net/AllianceRequests.h"
#include "model/net/BattleRequests.h"
#include "model/time/UnixTimeUtility.h"
#include "server/AllianceLife.h"
#include "server/ArenaLadder.h"
#include "server/GameServer.h"
#include "server/OwnAlliance.h"
#include "server/Raids.h"
#include "server/ReadStored.h"

// Both how many fights a node keeps and how many FindFights gives out at once, so that a node's
// whole history fits into one request.
static constexpr size_t REMEMBERED_FIGHTS = 10;

// Who holds them.

const AllianceRaidBattleNodeData* RaidNode(const std::string& id) { return RecordNamedBy<AllianceRaidBattleNodeData>(id); }

// Without a record or a battle the limit is 0, and a hold on such a node lapses as soon as its
// stamp is past.
static double SecondsFor(const AllianceRaidNodeInfo& node) {
    const AllianceRaidBattleNodeData* record = RaidNode(node.RaidNodeId);
    return record && record->_battle ? record->_battle->_timeLimitSeconds : 0;
}

// Clears the holder and the stamp along with the state, since some checks look at the holder
// alone. Wounds, stars and used heroes stay.
void FreeNode(AllianceRaidNodeInfo& node) {
    node.State = AllianceRaidNodeState::Available;
    node.InProgressMemberId.clear();
    node.CurrentAttemptTimeStamp = 0;
}

AllianceRaidNodeInfo* NodeHeldBy(AllianceRaid& raid, const std::string& memberId) {
    const auto found = std::ranges::find_if(raid.NodeInfos, [&](const auto& entry) {
        return entry.second.State == AllianceRaidNodeState::BattleInProgress && entry.second.InProgressMemberId == memberId;
    });
    return found == raid.NodeInfos.end() ? nullptr : &(*found).second;
}

// A member holds one node at most. The loop also frees this very node if he had it already, and it
// ends because each turn leaves him one fewer. NoteFight relies on this when it looks for the node
// by its holder.
void HoldNode(AllianceRaid& raid, AllianceRaidNodeInfo& node, const std::string& memberId, double now) {
    while (AllianceRaidNodeInfo* other = NodeHeldBy(raid, memberId))
        FreeNode(*other);
    node.State = AllianceRaidNodeState::BattleInProgress;
    node.InProgressMemberId = memberId;
    node.CurrentAttemptTimeStamp = now;
    raid.MemberInfos[memberId].MemberId = memberId;
}

/// The stamp lies ahead, so that whoever knows only the battle's limit gives him twice that.
void BeginFight(AllianceRaidNodeInfo& node, double now) { node.CurrentAttemptTimeStamp = now + SecondsFor(node); }

// The furthest stamp that can be right is the one BeginFight sets, now plus the limit. With a
// limit of 180 and now at 1000, a stamp of 5000 becomes 1180, while one of 1100 stays.
void ForgetFutureFights(GameServer& server, AllianceRaid& raid, double now) {
    for (auto& [id, node] : raid.NodeInfos)
        node.CurrentAttemptTimeStamp = std::min(node.CurrentAttemptTimeStamp, now + SecondsFor(node));
    // The + 0 makes SQLite compare with a number, though the time is handed over as text.
    server.Data.Run("UPDATE raid_company SET until = ?2 WHERE raid = ?1 AND until > ?2 + 0", {raid.Id, NumberText(now)});
}

// With a limit of 180, a node chosen at 1000 is free after 1180. If the fight begins at 1000, the
// stamp is 1180 and the node is kept until 1360.
void FreeLapsedNodes(AllianceRaid& raid, double now) {
    for (auto& [id, node] : raid.NodeInfos)
        if (node.State == AllianceRaidNodeState::BattleInProgress && node.CurrentAttemptTimeStamp + SecondsFor(node) < now)
            FreeNode(node);
}

// What comes of a fight.

static EnemyResult Left(const std::string& enemyId, int most, int left) {
    EnemyResult result;
    result.EnemyUnitDataId = enemyId;
    result.MaxHealth = most;
    result.FinalHealth = left;
    return result;
}

/// Of what is reported only what can be: nobody heals, and no other enemies count. `kept`: from how he met them to how he left
/// them.
static std::vector<EnemyResult> CredibleWounds(const AllianceRaidNodeInfo& node, const BattleData& battle,
                                               const std::vector<EnemyResult>& reported, std::vector<EnemyResult>& kept) {
    std::vector<EnemyResult> wounds;
    // Goes through the enemies the battle places, not through the report, so that invented ones
    // drop out.
    for (const UnitDataLocatorPair& placed : battle._initialUnits) {
        const std::string& id = placed._unit._guid;
        const auto now = std::ranges::find(reported, id, &EnemyResult::EnemyUnitDataId);
        const auto known = std::ranges::find(node.EnemyState, id, &EnemyResult::EnemyUnitDataId);
        // A unit that is placed twice gets one entry, as health is kept by the unit's id. Enemies
        // that weren't reported keep what is stored.
        if (now == reported.end() || std::ranges::count(wounds, id, &EnemyResult::EnemyUnitDataId) > 0)
            continue;
        const bool isKnown = known != node.EnemyState.end();
        // The first report sets the full health, at least 1; from then on the stored value holds,
        // whatever is reported.
        const int most = isKnown ? known->MaxHealth : std::max(now->MaxHealth, 1), met = isKnown ? known->FinalHealth : most;
        // An enemy met at 400 and reported at 700 stays at 400; reported at -5, it is at 0.
        const int left = std::clamp(now->FinalHealth, 0, met);
        wounds.push_back(Left(id, most, left));
        // Here the health he met stands as the highest, so that the history shows this fight
        // alone: 400 down to 250, even if the enemy once had 1000.
        kept.push_back(Left(id, met, left));
    }
    return wounds;
}

/// On a node with bosses, stars go by who has wounded them most.
static void CountWounds(AllianceRaid& raid) {
    // Stars are worked out anew for the whole raid, because one more wound can push others down in
    // rank. Without the reset they would pile up with each fight.
    for (auto& [id, member] : raid.MemberInfos)
        member.TotalRaidStarsEarned = 0;
    const AllianceRaidData& difficulty = RequireRecord<AllianceRaidData>(raid.RaidId, "raid");
    for (const auto& [id, node] : raid.NodeInfos) {
        std::vector<std::pair<int, std::string>> dealt;
        for (const auto& [member, damage] : node.PlayerDamageDealt)
            if (damage > 0)
                dealt.emplace_back(damage, member);
        // Damage of 500, 300 and 300 gives the ranks 1, 2 and 3. Equals don't share a rank; the
        // sort leaves them in the order in which the node lists them.
        std::ranges::stable_sort(dealt, std::greater(), &std::pair<int, std::string>::first);
        for (int rank = 0; const auto& [damage, member] : dealt)
            raid.MemberInfos[member].TotalRaidStarsEarned += difficulty._maxStarsPerRaidNodeRanking.Get(++rank);
    }
}

static bool IsBeaten(const AllianceRaidNodeInfo& node, const AllianceRaidBattleNodeData& record) {
    if (record._nodeType == AllianceRaidNodeType::Dungeon)
        return node.TotalEarnedStars >= record._totalStars;
    // An enemy without an entry has not been wounded yet, so the node stands until each one placed
    // there is known and at 0.
    return std::ranges::all_of(record._battle->_initialUnits, [&](const UnitDataLocatorPair& placed) {
        const auto enemy = std::ranges::find(node.EnemyState, placed._unit._guid, &EnemyResult::EnemyUnitDataId);
        return enemy != node.EnemyState.end() && enemy->FinalHealth == 0;
    });
}

void CompleteNode(AllianceRaid& raid, AllianceRaidNodeInfo& node) {
    FreeNode(node);
    // After FreeNode, which would otherwise make the node available again.
    node.State = AllianceRaidNodeState::Completed;
    // Opens the ways out, but only where they were still closed: a neighbour that is being fought
    // for or already taken keeps its state.
    if (const AllianceRaidBattleNodeData* record = RaidNode(node.RaidNodeId))
        for (const AllianceRaidBattleNodeDataReference& exit : record->_exitNodes)
            if (AllianceRaidNodeInfo* next = raid.NodeInfos.Find(exit._guid);
                next && next->State == AllianceRaidNodeState::NotAvailable)
                next->State = AllianceRaidNodeState::Available;
}

// The newest fight stands first. An eleventh drops the oldest from the list and its row from the
// table; the row goes first, since its id is read from the end of the list.
static void KeepForHistory(GameServer& server, const AllianceRaid& raid, AllianceRaidNodeInfo& node, const BattleResult& result) {
    server.Data.Run("INSERT OR REPLACE INTO raid_fight VALUES (?, ?, ?)", {result.Id, raid.Id, ToJson(result)});
    std::vector<std::string>& fights = node.PreviousBattleResults;
    fights.insert(fights.begin(), result.Id);
    for (; fights.size() > REMEMBERED_FIGHTS; fights.pop_back())
        server.Data.Run("DELETE FROM raid_fight WHERE id = ?", {fights.back()});
}

void ForgetFights(GameServer& server, const AllianceRaid& raid) {
    server.Data.Run("DELETE FROM raid_fight WHERE raid = ?", {raid.Id});
    server.Data.Run("DELETE FROM raid_company WHERE raid = ?", {raid.Id});
}

void ForgetLostRaids(GameServer& server) {
    // The CASE keeps SQLite from reading a field out of broken JSON, which would fail the whole
    // statement. The ids that are NULL must go, since NOT IN is never true for a list with a NULL
    // in it, and then no row would be deleted.
    static constexpr const char* UNDER_WAY =  // of a damaged alliance nobody knows
        "(SELECT id FROM (SELECT CASE WHEN json_valid(data) THEN data ->> '$.RaidInfo.Id' END AS id FROM alliance) "
        "WHERE id IS NOT NULL)";
    for (const char* table : {"raid_fight", "raid_company", "raid_begun"})
        server.Data.Run(Format("DELETE FROM {0} WHERE raid NOT IN {1}", table, UNDER_WAY).c_str());
}

// For those who fought on the node and are still in the alliance. The winner gets no letter, as
// SettleFight gives him the same loot box directly.
static void SendBonus(GameServer& server, const Alliance& alliance, const AllianceRaidNodeInfo& node,
                      const AllianceRaidBattleNodeData& record, const std::string& winnerId) {
    if (!record._completionReward)
        return;
    MailMessage letter;
    letter.SenderName = letter.Subject = record._battle->_name;
    letter.Message = "That place is ours. This is your share of what we found there.";
    // Opened once, before the loop, so that everybody finds the same items in his letter.
    letter.ItemsToClaim = LootUtility::OpenLootBox(record._completionReward, UserAccount());
    for (const auto& [fighterId, heroes] : node.RaidNodeCharactersUsed) {
        const std::optional<Alliances::Member> fighter = server.Groups.Find(fighterId);
        if (fighterId != winnerId && fighter && fighter->IsPlayed && fighter->AllianceId == alliance.Id)
            PostLetter(server, fighterId, letter);
    }
}

// Enters one fight into the raid and answers whether the node fell by it. The caller stores the
// alliance. What it is given must already allow for the wounds of others, as AddWoundsOfOthers
// does.
bool KeepFight(GameServer& server, const Alliance& alliance, AllianceRaid& raid, AllianceRaidNodeInfo& node,
               const UserAccount& member, BattleResult result) {
    const AllianceRaidBattleNodeData& record = *RaidNode(node.RaidNodeId);
    AllianceRaidMemberInfo& fighter = raid.MemberInfos[member.Id];
    fighter.MemberId = member.Id;
    // If his time ran out and somebody else holds the node now, that hold stays.
    if (node.InProgressMemberId == member.Id)
        FreeNode(node);
    // Heroes are noted whether he won or lost.
    std::vector<std::string>& heroesUsed = node.RaidNodeCharactersUsed[member.Id];
    for (const CharacterBattleResult& hero : result.CharacterResults)
        heroesUsed.push_back(hero.Character->UnitDataID);
    std::vector<EnemyResult> kept;
    if (record._nodeType == AllianceRaidNodeType::Dungeon) {
        // The node's stars stop at its total, the fighter's own do not: at 5 of 6, a fight with 3
        // stars brings the node to 6 and him 3 more.
        node.TotalEarnedStars = std::min(node.TotalEarnedStars + int(result.Result), record._totalStars);
        fighter.TotalDungeonStarsEarned += int(result.Result);
        fighter.UsedDungeonCharacters.insert(heroesUsed.begin(), heroesUsed.end());
    } else {
        node.StoreEnemyDamageAndHealth(member.Id, CredibleWounds(node, *record._battle, result.EnemyResults, kept));
        CountWounds(raid);
    }
    // What was reported gives way to what was credited. For a dungeon the list is empty, as no
    // wounds are kept there.
    result.EnemyResults = kept;
    result.AllianceId = alliance.Id;
    result.AllianceName = alliance.Name;
    result.BattleId = record._battle->_guid;
    KeepForHistory(server, raid, node, result);
    if (!IsBeaten(node, record))
        return false;
    // The node is completed before letters and news go out; a fight that doesn't finish it has
    // returned above and announces nothing.
    CompleteNode(raid, node);
    SendBonus(server, alliance, node, record, member.Id);
    ChatMessage news;
    news.MessageType = ChatMessageType::AllianceRaid;
    news.Message = Format("{0} has taken {1}!", member.UserInfo->GuildName, record._battle->_name);
    server.Tell(member, std::move(news), alliance.Id, result.TimeCompleted);
    return true;
}

// What players do there.

static AllianceRaid& EditRaid(OwnAlliance& alliance) {
    Require(alliance->RaidInfo && alliance->RaidInfo->State == AllianceRaidState::InProgress, 409, "There is no raid under way.");
    return alliance->RaidInfo.Edit();
}

static AllianceRaidNodeInfo& RequireNode(AllianceRaid& raid, const std::string& id) {
    AllianceRaidNodeInfo* node = raid.NodeInfos.Find(id);
    Require(node != nullptr, 404, "Your alliance's map has no such place.");
    return *node;
}

static AllianceRaidBattleSelectionResponse SelectNode(GameServer& server, const Caller& player,
                                                      const AllianceRaidBattleSelectionRequest& request) {
    OwnAlliance alliance(server, player);
    AllianceRaid& raid = EditRaid(alliance);
    AllianceRaidNodeInfo& node = RequireNode(raid, request.AllianceRaidNodeId);
    const bool isMine = node.InProgressMemberId == player.Account.Id;
    // Giving up a node that isn't his changes nothing and is no error; he just gets the alliance
    // as it is.
    if (request.CancelSelection) {
        if (isMine)
            FreeNode(node);
    } else {
        Require(!AllianceUtility::IsOnCooldown(*player.Account.AllianceInfo, Records()), 403,
                "You have only just joined. The next raid will be yours, too.");
        Require(node.State != AllianceRaidNodeState::NotAvailable, 409, "The way there isn't open yet.");
        Require(node.State != AllianceRaidNodeState::Completed, 409, "Your alliance has taken that place already.");
        // He may choose his own node again, which starts its time anew.
        Require(node.State == AllianceRaidNodeState::Available || isMine, 409, "Somebody else is fighting there.");
        HoldNode(raid, node, player.Account.Id, UnixTimeUtility::Now());
    }
    AllianceRaidBattleSelectionResponse response;
    response.AllianceInfo = alliance.Keep();
    return response;
}

static UpdateAllianceRaidNodeOfficerNoteResponse UpdateNote(GameServer& server, const Caller& player,
                                                            const UpdateAllianceRaidNodeOfficerNoteRequest& request) {
    OwnAlliance alliance(server, player, AllianceRole::Officer);
    AllianceRaidNodeInfo& node = RequireNode(EditRaid(alliance), request.AllianceRaidNodeId);
    Require(AllianceRaidUtility::IsNoteValid(request.OfficerNote), 400, "Message too long.");
    // The sign comes from the request as a number, and an enum can hold values that have no name,
    // so both ends are checked.
    Require(request.OfficerCommand >= AllianceRaidNodeOfficerCommand::None &&
                request.OfficerCommand <= AllianceRaidNodeOfficerCommand::Detail,
            400, "There is no such sign.");
    node.OfficerNote = request.OfficerNote;
    node.OfficerCommand = request.OfficerCommand;
    UpdateAllianceRaidNodeOfficerNoteResponse response;
    response.AllianceInfo = alliance.Keep();
    return response;
}

// Only checks; nothing is kept. The node must still be held by him, and no hero may be used up for
// it.
static void RequireHeldNode(GameServer& server, const Caller& player, const BattleData& battle,
                            const std::vector<std::string>& heroes) {
    OwnAlliance alliance(server, player);
    const AllianceRaid& raid = EditRaid(alliance);
    const AllianceRaidNodeInfo* node = raid.NodeInfos.Find(AllianceRaidUtility::GetAllianceRaidNodeFromBattle(&battle)->_guid);
    Require(node && node->State == AllianceRaidNodeState::BattleInProgress && node->InProgressMemberId == player.Account.Id, 403,
            "That place isn't kept for you any more. Choose it again.");
    for (const std::string& hero : heroes)
        Require(!AllianceRaidUtility::IsUsedUp(&raid, *node, player.Account.Id, hero), 403, "That hero has done his part there.");
}

static void NoteFight(GameServer& server, const Caller& player) {
    OwnAlliance alliance(server, player);
    AllianceRaid& raid = EditRaid(alliance);
    AllianceRaidNodeInfo* held = NodeHeldBy(raid, player.Account.Id);
    Require(held, 403, "That place isn't kept for you any more. Choose it again.");
    AllianceRaidNodeInfo& node = *held;
    BeginFight(node, UnixTimeUtility::Now());
    // Written after BeginFight, with the enemies' health as he meets it, which SettleFight needs
    // later. The account is the key, so a new fight replaces a note that was never settled.
    server.Data.Run("INSERT OR REPLACE INTO raid_begun VALUES (?, ?, ?)", {player.Account.Id, raid.Id, ToJson(node)});
    alliance.Keep();
}

/// The alliance whose raid he fought in, if that still goes on. Once another has come to the node, only wounds count there.
static std::shared_ptr<Alliance> FindRaid(GameServer& server, const std::string& memberId, const std::string& raidId,
                                          const std::string& nodeId) {
    const std::optional<Alliances::Member> member = server.Groups.Find(memberId);
    const auto alliance = member && member->IsIn() ? AllianceOfNow(server, member->AllianceId) : nullptr;
    if (!alliance || !alliance->RaidInfo || alliance->RaidInfo->Id != raidId ||
        alliance->RaidInfo->State != AllianceRaidState::InProgress)
        return nullptr;
    const AllianceRaidNodeInfo* node = alliance->RaidInfo->NodeInfos.Find(nodeId);
    // A free node is open to him even after his hold has lapsed. If another member is fighting
    // there, a boss node still takes his wounds, but a dungeon doesn't take his stars. A completed
    // node takes neither.
    const bool isOpen =
        node &&
        (node->State == AllianceRaidNodeState::Available || node->InProgressMemberId == memberId ||
         (node->State == AllianceRaidNodeState::BattleInProgress && RaidNode(nodeId)->_nodeType == AllianceRaidNodeType::Raid));
    return isOpen ? alliance : nullptr;
}

/// He left them as if nobody else had wounded them since he began: whoever came to the node after his time was over.
static void AddWoundsOfOthers(std::vector<EnemyResult>& left, const AllianceRaidNodeInfo& begun,
                              const AllianceRaidNodeInfo& now) {
    // Takes off what the enemy lost to others meanwhile. He met it at 1000 and left it at 600,
    // while it stands at 700 today: 600 - 300 = 300, so his 400 count in full. A result below 0 is
    // raised to 0 by CredibleWounds.
    for (EnemyResult& enemy : left) {
        const auto today = std::ranges::find(now.EnemyState, enemy.EnemyUnitDataId, &EnemyResult::EnemyUnitDataId);
        if (today == now.EnemyState.end())
            continue;
        const auto met = std::ranges::find(begun.EnemyState, enemy.EnemyUnitDataId, &EnemyResult::EnemyUnitDataId);
        // An enemy that had no entry when he began was unhurt, so its full health is what he met.
        enemy.FinalHealth -= (met == begun.EnemyState.end() ? today->MaxHealth : met->FinalHealth) - today->FinalHealth;
    }
}

static std::vector<LootData> SettleFight(GameServer& server, const Caller& player, const BattleDeed& deed) {
    // Reads and deletes the note in one statement, so that a fight is settled once at most; a
    // second try finds no note and gets nothing.
    const auto noted = server.Data.Run("DELETE FROM raid_begun WHERE account = ? RETURNING raid, node", {player.Account.Id});
    if (noted.empty())
        return {};
    const auto begun = FromJson<AllianceRaidNodeInfo>(noted[0][1]);
    const auto alliance = FindRaid(server, player.Account.Id, noted[0][0], begun.RaidNodeId);
    if (!alliance)
        return {};
    // Looks the fighters up among the account's own heroes, so that the record shows them as the
    // account has them.
    std::vector<Shared<Character>> squad;
    for (const CharacterBattleResult* fighter : deed.Fighters)
        for (const Shared<Character>& hero : player.Account.UnlockedCharacters())
            if (hero->UnitDataID == fighter->Character->UnitDataID)
                squad.push_back(hero);
    BattleResult result = ArenaLadder::RecordOf(player.Account, squad);
    result.Id = deed.Result->Id;
    result.Result = BattleProgressState(deed.Stars);
    result.TimeCompleted = UnixTimeUtility::Now();
    result.TimeToCompletion = deed.Result->TimeToCompletion;
    result.EnemyResults = deed.Result->EnemyResults;
    AllianceRaid& raid = alliance->RaidInfo.Edit();
    AllianceRaidNodeInfo& node = raid.NodeInfos[begun.RaidNodeId];
    // Must come before KeepFight, which compares with the health of today and would otherwise lose
    // part of his damage.
    AddWoundsOfOthers(result.EnemyResults, begun, node);
    const bool isBeaten = KeepFight(server, *alliance, raid, node, player.Account, std::move(result));
    // The raid moves on before the alliance is stored, so that the fight and whatever follows from
    // it are written together.
    GoOnWithRaid(server, *alliance);
    server.Groups.Store(*alliance);
    LootBoxData* reward = isBeaten ? RaidNode(begun.RaidNodeId)->_completionReward.Data() : nullptr;
    return reward ? std::vector<LootData>{{LootType::LootBox, 1, reward}} : std::vector<LootData>();
}

// Ids that are no longer stored, or whose data can't be read, are left out, so the answer can be
// shorter than the request.
static BattleResultsResponse FindFights(GameServer& server, const BattleResultsRequest& request) {
    Require(request.BattleRequests.size() <= REMEMBERED_FIGHTS, 400, "That is too much at once");
    BattleResultsResponse response;
    for (const std::string& id : request.BattleRequests)
        for (const Database::Row& row : server.Data.Run("SELECT data FROM raid_fight WHERE id = ?", {id}))
            if (const auto fight = ReadStored<BattleResult>("Fight " + id, row[0]))
                response.BattleResults.push_back(fight);
    return response;
}

void AddRaidBattleCalls(GameServer& server) {
    // The primary keys carry the rules that INSERT OR REPLACE relies on: one begun fight for an
    // account, one row for a fight's id.
    server.Data.Run("CREATE TABLE IF NOT EXISTS raid_begun (account TEXT PRIMARY KEY, raid TEXT, node TEXT) WITHOUT ROWID");
    server.Data.Run("CREATE TABLE IF NOT EXISTS raid_fight (id TEXT PRIMARY KEY, raid TEXT, data TEXT)");
    server.Data.Run("CREATE TABLE IF NOT EXISTS raid_company (raid TEXT PRIMARY KEY, until REAL) WITHOUT ROWID");
    server.On(SELECT_ALLIANCE_RAID_BATTLE, std::bind_front(SelectNode, std::ref(server)));
    server.On(UPDATE_ALLIANCE_RAID_NOTE, std::bind_front(UpdateNote, std::ref(server)));
    server.OnAnybody(BATTLE_RESULTS, std::bind_front(FindFights, std::ref(server)));
    // Ties raid battles to the functions above: the check that he may fight, the note at the
    // beginning, and the settling that gives the reward.
    server.Modes[BattleType::AllianceRaid] = {.RequireOpen = std::bind_front(RequireHeldNode, std::ref(server)),
                                              .Begin = std::bind_front(NoteFight, std::ref(server)),
                                              .Settle = std::bind_front(SettleFight, std::ref(server)),
                                              .BindsDevelopers = true};
}
