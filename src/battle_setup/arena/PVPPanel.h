#pragma once
#include "ui/Panel.h"

class ArenaMatchItem;
class CurrencyBar;
class ItemRewardCard;
class PrizeTierItem;
struct LeaderboardData;
struct LeaderboardEntry;
struct LeaderboardResult;
struct PvPArenaMatch;

/// The arena: today's rivals with the player among them, his place on the ladder and in the season, and what they earn. It first
/// hands out what he has earned since his last visit.
class PVPPanel : public Panel {
    OBJECT(PVPPanel, Panel)
public:
    // For a developer: the prize is asked for even if it has been claimed.
    static inline bool Debug_TestRewardUI = false, Debug_TestRewardSeasonUI = false;

    void Init() override;

protected:
    void OnOpen() override;

private:
    struct Waiting;
    struct Cover;

    void OnFrame() override;
    void Begin();
    /// Whether this is still the visit that a reply was asked for.
    bool IsCurrent(int visit) const { return State() == PanelState::Open && visit == _visits; }
    void Loading(bool loadingNow);
    void ShowNothing();
    void ShowFightsLeft();
    void Fail(const std::string& message);

    Task<> CheckLeaderboardReward(int visit, bool ladderIsDue, bool seasonIsDue);
    static void ShowPrize(const LeaderboardData& board, const LeaderboardResult& earned);
    Task<> UpdateLeaderboard(int visit);
    void ShowTopFive(const LeaderboardResult& ladder);
    void UpdatePlayerPVPInfo(const LeaderboardEntry* entry);
    void UpdatePlayerSeasonPVPInfo(const LeaderboardResult& result);
    void RefreshPVPList();
    Task<> RefreshPvPMatches(int visit);
    void ShowRivals(const std::vector<PvPArenaMatch>& matches);
    void ShowLeague(bool isSeason);

    Ref<Button> _backButton, _refreshBattlesButton, _leaderBoardButton, _rankInformationButton, _leagueInfoButton;
    Ref<Text> _timeUntilReset, _pvpLeageBannerTotals, _battlesRemainingText, _leagueCurrencyEarningBattlesRemain;
    Ref<Text> _rankNumber, _leagueNumber, _leagueTimeLeft, _leagueTitle;
    Ref<CurrencyBar> _pvpCurrency;
    Ref<Object> _loadingScreen, _battlesRemainingObject, _noOneBeatThisText, _loadingOpponents, _leagueRewardsObject;
    std::vector<Ref<Object>> _turnOffWhileLoading;
    Ref<ArenaMatchItem> _playerCenterPanelDetails;  // one of the rows, too
    std::vector<Ref<ArenaMatchItem>> _pvpMatches, _leaderBoardList;
    Ref<PrizeTierItem> _playerPvPData, _leaguePvPItem;
    Ref<Image> _rankIcon, _leagueRankIcon;
    std::vector<Ref<ItemRewardCard>> _rankEarnedRewards;

    const LeaderboardData *_leaderboardData = nullptr, *_eventLeaderboardData = nullptr;  // the ladder's, the season's
    int _userCurrentEventRank = -1;                                                       // an index of the season's leagues
    int _visits = 0, _refreshes = 0;
};
