/*
 * Handles the player's dealings with an alliance: joining one, giving materials to its altars and
 * fighting in its raid. SeeAlliance fetches the current state into _alliance, and VisitAltars and
 * FightInRaid begin with it, so that they decide on fresh data. What they decide goes out as
 * requests through Ask.
 */
#include "account/AccountManager.h"
#include "battle/session/BattleStartParameters.h"
#include "engine/base/Clone.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserInventory.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/loot/CraftItemData.h"
#include "model/net/AllianceRequests.h"
#include "server/RaidBattles.h"
#include "services/ServiceLocator.h"
#include "tools/fight/MonthPlayer.h"
#include <ranges>

// Divided by what one piece is worth to find how many to keep: of a material worth 50, 80 pieces
// stay.
static constexpr int KEEPS_WORTH = 4000;  // in gold, of each material, for gear and for the pedlar
static constexpr size_t LEAST_RAIDERS = 3;

/// The one of highest level that has an open door and a free chair.
void MonthPlayer::JoinAlliance() {
    if (!_account->FeatureUnlocks->Get(Records().Get<FeatureUnlockGlobalsData>()->_alliances._guid) ||
        !_account->AllianceInfo->AllianceId.empty())
        return;
    const auto found = FromJson<FindAlliancesResponse>(Send("/api/alliance/findalliances/0/30/True/%20", "", "").value());
    const Alliance* best = nullptr;
    // The comparison is strict, so among alliances of equal level the first in the reply wins.
    for (const Shared<Alliance>& alliance : found.Results)
        if (!alliance->IsFull && (!best || alliance->AllianceProgression.CurrentLevel > best->AllianceProgression.CurrentLevel))
            best = alliance.get();
    if (!best)
        return;
    JoinAllianceRequest request;
    request.AllianceId = best->Id;
    Ask(JOIN_ALLIANCE, request);
}

// The returned pointer belongs to _alliance and holds only until the next call replaces it.
// Without a reply _alliance is cleared, so callers must check for null.
const Alliance* MonthPlayer::SeeAlliance() {
    const auto reply = Send(Format("/api/alliance/allianceInfo/{0}/True", _account->Id), "", "");
    _alliance = reply ? std::make_shared<AllianceInfo>(FromJson<AllianceInfo>(*reply)) : nullptr;
    return _alliance ? _alliance->Alliance.get() : nullptr;
}

/// The day's rewards, and what can be spared for the altar that needs it most.
void MonthPlayer::VisitAltars() {
    if (AllianceUtility::CanClaimAllianceStatueRewards(*_account->AllianceInfo))
        Ask(CLAIM_ALLIANCE_STATUE_REWARDS);
    const Alliance* alliance = SeeAlliance();
    if (!alliance)
        return;
    const AllianceStatueInfo& altars = alliance->AllianceStatueInfo;
    const AllianceStatue* neediest = nullptr;
    // Empty places and altars at their highest level are passed over; of several at the same
    // lowest level, the first is taken.
    for (const AllianceStatue& altar : altars.Statues)
        if (!altar.StatueId.empty() && altar.Level < altars.MaxUpgradeLevel && (!neediest || altar.Level < neediest->Level))
            neediest = &altar;
    if (!neediest)
        return;
    // What the day's limit still allows, less what this player has given already.
    int left = Records().Get<AllianceStatueGlobalsData>()->_maxStatueXPContributionPerDay -
               altars.DailyMemberStatueContributions.Get(_account->Id);
    AddAllianceStatueXPRequest request;
    request.StatueSlotId = neediest->GUID;
    StringIntDictionary& gifts = request.CraftingMatsToConvert.emplace();
    for (const auto& [id, amount] : _account->CraftItems->Items)
        if (const int worth = AllianceUtility::AltarXPOf(Records().Get<CraftItemData>(id, true)); worth > 0)
            if (const int spared = std::min(amount - KEEPS_WORTH / worth, left / worth); spared > 0) {
                gifts[id] = spared;
                left -= spared * worth;
            }
    if (gifts.size() > 0)
        Ask(ADD_ALLIANCE_STATUE_XP, request);
}

/// Each hero has one fight in all the dungeons of a raid, and one against each boss.
void MonthPlayer::LeaveOutUsedUp(Squad& heroes, const BattleData& battle) const {
    // Reads _alliance without a check, so SeeAlliance must have found an alliance with a raid
    // before this is called, and the battle must belong to one of the raid's nodes.
    const AllianceRaid& raid = *_alliance->Alliance->RaidInfo;
    const AllianceRaidNodeInfo* node = raid.NodeInfos.Find(AllianceRaidUtility::GetAllianceRaidNodeFromBattle(&battle)->_guid);
    std::erase_if(heroes,
                  [&](const auto& hero) { return AllianceRaidUtility::IsUsedUp(&raid, *node, _account->Id, hero->UnitDataID); });
}

/// As far on as the alliance has come.
bool MonthPlayer::FightInRaid() {
    const Alliance* alliance = SeeAlliance();
    if (!alliance || !alliance->RaidInfo || alliance->RaidInfo->State != AllianceRaidState::InProgress ||
        AllianceUtility::IsOnCooldown(*_account->AllianceInfo, Records()))
        return false;
    // Goes backwards through the nodes and fights at the first that is available, has enough
    // heroes and is granted by the server.
    for (const auto& [id, node] : alliance->RaidInfo->NodeInfos | std::views::reverse) {
        BattleData* battle = RaidNode(id)->_battle;
        const auto squads = Lineup(*battle);
        AllianceRaidBattleSelectionRequest request;
        request.AllianceRaidNodeId = id;
        // Ask stands last because it makes the selection on the server. The checks before it must
        // have passed, or a battle would be selected that isn't going to be fought.
        if (node.State != AllianceRaidNodeState::Available || squads.empty() || squads.front().size() < LEAST_RAIDERS ||
            !Ask(SELECT_ALLIANCE_RAID_BATTLE, request))
            continue;
        ServiceLocator::Get<AccountManager>()->UpdateAllianceInfo(_alliance, true);
        // The fight gets its own clone of the node, so nothing it does to it reaches the one in
        // _alliance.
        Play({.BattleData = battle,
              .AllianceRaidNodeInfo = std::make_shared<AllianceRaidNodeInfo>(Cloned(node)),
              .PlayerComp = squads});
        // One battle a call; the caller learns from the result whether there was one.
        return true;
    }
    return false;
}
