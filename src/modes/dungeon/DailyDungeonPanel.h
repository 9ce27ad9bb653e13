#pragma once
#include "ui/Panel.h"

class BattleHistoryItem;
class PrizeTierItem;
struct ClaimLeaderboardRewardResponse;
struct LeaderboardData;
struct LeaderboardEntry;
struct LeaderboardResult;

/// Before the daily dungeon: what this day brings, and the ladder of those who went down. It first hands out what the player has
/// earned there the day before.
class DailyDungeonPanel : public Panel {
    OBJECT(DailyDungeonPanel, Panel)
public:
    // For a developer. The prize is asked for at each visit anyway.
    static inline bool Debug_TestRewardUI = false;

    void Init() override;

protected:
    void OnOpen() override;
    void OnFrame() override;

private:
    void Begin();
    void ShowPrizes();
    void ShowDailyBuff();
    void ShowSkipAhead();
    void OnGoButton();

    /// Whether this is still the visit that a reply was asked for.
    bool IsCurrent(int visit) const { return State() == PanelState::Open && visit == _visits; }
    Task<> CheckLeaderboardReward(int visit);
    Task<Shared<ClaimLeaderboardRewardResponse>> ClaimReward();
    void ShowPrize(const LeaderboardResult& earned) const;
    Task<> UpdateLeaderboard(int visit, Shared<LeaderboardResult> result);
    void ShowTopLeaders(const std::vector<LeaderboardEntry>& entries);
    void ShowOwnRank(const LeaderboardEntry* own);

    Ref<Button> _backButton, _goButton;
    std::vector<Ref<BattleHistoryItem>> _leaderboardTopLeaders;
    std::vector<Ref<PrizeTierItem>> _prizeTiers;
    Ref<BattleHistoryItem> _currentBestRun;
    Ref<Object> _yourRankGroup, _noUsersGroup, _leaderboardLoadingGroup;
    Ref<Text> _noRankForYou, _leaderboardTimer, _dailyBuff, _skipAheadText;
    Ref<Image> _dailyBuffIcon;
    Ref<Toggle> _skipAheadCheckbox;

    const LeaderboardData* _leaderboardData = nullptr;
    bool _checkForReward = false;  // the first visit of a day
    int _visits = 0;
};
