/*
 * Adds a rank to the reward panel and, while open, holds a handle from RewardState that keeps
 * other rewards from being shown at home.
 */
#include "rewards/RewardPanelPvp.h"
#include "rewards/RewardState.h"
#include "services/GameStateManager.h"
#include "ui/IfThere.h"

FIELDS(RewardPanelPvp, _pvpRankIcon, _pvpRankTitle, _rankText, _rankGroup)

void RewardPanelPvp::OnOpen() {
    RewardPanel::OnOpen();
    _alone = _gameStateManager->GetState<RewardState>()->HoldBack();
}

void RewardPanelPvp::OnClose() {
    // Released here, as a handle kept by the closed panel would go on blocking the queue.
    _alone = nullptr;
    RewardPanel::OnClose();
}

void RewardPanelPvp::SetPvpRank(const LeaderboardData*, const std::string& prizeTier, const AssetReference& icon, int rank) {
    IfThere::Show(_pvpRankIcon, icon.HasPath());
    IfThere::SetSprite(_pvpRankIcon, icon);
    IfThere::SetText(_pvpRankTitle, prizeTier + " Rewards!");
    IfThere::Show(_rankGroup, rank > 0);
    IfThere::SetText(_rankText, Format("Rank: {0:N0}", rank));
}
