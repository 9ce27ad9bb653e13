#include "account/AccountManager.h"
#include "model/account/UserAccount.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleUtility.h"
#include "model/data/StaticDataManager.h"
#include "model/net/AllianceRequests.h"
#include "model/net/BattleResult.h"
#include "net/HttpManager.h"
#include "services/ServiceLocator.h"

Task<HttpResponse<AllianceInfo>> HttpManager::GetAllianceInfo(bool includeMembers) {
    return Ask<AllianceInfo>(CallOf(GET_ALLIANCE_INFO, {CurrentAccount().Id, includeMembers}));
}

void HttpManager::AddAllianceRaidVictoryAnalytics(const BattleData* battleData, const BattleResult& battleResult) const {
    if (BattleUtility::GetBattleType(battleData) != BattleType::AllianceRaid ||
        battleResult.Result == BattleProgressState::NotCompleted)
        return;
    const AllianceRaid* raid = _accountManager->AllianceRaid();
    auto* raidData = raid ? ServiceLocator::Get<StaticDataManager>()->Get<AllianceRaidData>(raid->RaidId) : nullptr;
    auto* node = AllianceRaidUtility::GetAllianceRaidNodeFromBattle(battleData);
    if (!raidData || !node || node->_guid != raidData->_winNode._guid)
        return;
    const Alliance& alliance = *_accountManager->AllianceInfo()->Alliance;
    Track("AllianceRaidVictoryEvent", {{"RaidId", raidData->_guid},
                                       {"AllianceId", alliance.Id},
                                       {"AllianceName", alliance.Name},
                                       {"RaidNodesCompleted", NumberText(AllianceRaidUtility::AllianceRaidNodesCompleted(*raid))},
                                       {"TotalMembersContributed", NumberText(raid->MemberInfos.size())}});
}
