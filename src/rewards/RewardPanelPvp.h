#pragma once
#include "rewards/RewardPanel.h"

struct LeaderboardData;

/// A leaderboard's prize, under the rank that earned it.
class RewardPanelPvp : public RewardPanel {
    OBJECT(RewardPanelPvp, RewardPanel)
public:
    /// After Initialize. Without an icon there is none, and no rank below 1.
    void SetPvpRank(const LeaderboardData* leaderboardData, const std::string& prizeTier, const AssetReference& icon, int rank);

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    Optional<Image> _pvpRankIcon;
    Optional<Text> _pvpRankTitle, _rankText;
    Optional<Object> _rankGroup;

    std::shared_ptr<void> _alone;  // other rewards wait
};
