#pragma once
#include "ui/Panel.h"

class BattleHistoryItem;
class LeaderboardEventPanelListItem;
struct LeaderboardData;
struct LeaderboardResult;

/// Who leads on the boards of an event or a battle, a tab for each.
class LeaderboardEventPanel : public Panel {
    OBJECT(LeaderboardEventPanel, Panel)
public:
    void Init() override;
    /// After opening it.
    void Initialize(std::vector<LeaderboardData*> leaderboardData);

protected:
    void OnOpen() override;

private:
    void OnListItemSelected(LeaderboardEventPanelListItem* selected);
    Task<> UpdateLeaderboard(const LeaderboardData* data);
    void ShowBoard(const LeaderboardResult& board);

    std::vector<Ref<Button>> _closeButtons;
    std::vector<Ref<BattleHistoryItem>> _topLeaders;
    std::vector<Ref<LeaderboardEventPanelListItem>> _listItems;
    Ref<BattleHistoryItem> _bestRun;
    Ref<Object> _noRank, _ownRankGroup, _noEntriesGroup, _loadingGroup, _noLeaderboardsGroup;

    int _requests = 0;
};
