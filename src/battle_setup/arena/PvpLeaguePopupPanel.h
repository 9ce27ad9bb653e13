#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class PrizeTierItem;
struct LeaderboardData;

/// All leagues of the ladder or of the season, and what they earn. The hub tells it where the player stands.
class PvpLeaguePopupPanel : public Panel {
    OBJECT(PvpLeaguePopupPanel, Panel)
public:
    void Init() override;
    /// After opening it.
    void InitLeaguePopUpPanel(const LeaderboardData* leaderBoardData, bool isSeasonalLeague);
    /// An index of the leagues; one beyond them for none.
    void SetUserRank(int index) { _userRankIndex = index; }
    /// And the next better league, with the banners that reach it.
    void SetLeagueUserRank(int index, std::string bannerTotals, int betterTierIndex, std::string betterTierTotal);

    /// "2D 13H"
    static std::string TimeLeft(const LeaderboardData& leaderboard);

private:
    void OnFrame() override;

    Ref<Button> _backButton;
    Ref<Scroll> _scrollRect;
    Ref<Object> _leftSideList;
    TemplateOf<PrizeTierItem> _prizeTierPrefab;
    Optional<Object> _headerObject;
    Optional<Text> _headerTitle, _headerEventTimeRemains;

    std::vector<Ref<PrizeTierItem>> _tierList;
    Ref<PrizeTierItem> _highlightedPrizeTier;
    int _userRankIndex = -1, _userLeagueRankIndex = -1, _betterLeagueRankIndex = -1;
    std::string _bannerTotals, _betterLeagueRankTotal;
    bool _scrollToHighlight = false;
};
