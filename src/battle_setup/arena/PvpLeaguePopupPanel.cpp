/*
 * Lists the prize tiers of one board and marks the player's own. PVPPanel hands in his standing
 * beforehand; InitLeaguePopUpPanel then fills the rows from it, and the next OnFrame scrolls to
 * his. A standing that changes while the popup is open is not drawn until it is filled again.
 */
#include "battle_setup/arena/PvpLeaguePopupPanel.h"
#include "battle_setup/leaderboards/PrizeTierItem.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/IfThere.h"

FIELDS(PvpLeaguePopupPanel, _backButton, _scrollRect, _leftSideList, _prizeTierPrefab, _headerObject, _headerTitle,
       _headerEventTimeRemains)

void PvpLeaguePopupPanel::Init() {
    Panel::Init();
    _backButton->OnClick.AddListener(this, [this] { Close(false); });  // the hub is still open below
}

void PvpLeaguePopupPanel::SetLeagueUserRank(int index, std::string bannerTotals, int betterTierIndex,
                                            std::string betterTierTotal) {
    _userLeagueRankIndex = index;
    _bannerTotals = std::move(bannerTotals);
    _betterLeagueRankIndex = betterTierIndex;
    _betterLeagueRankTotal = std::move(betterTierTotal);
}

std::string PvpLeaguePopupPanel::TimeLeft(const LeaderboardData& leaderboard) {
    const DateTime now = UnixTimeUtility::NowDateTime();
    // Dividing by 3600 turns seconds into hours. 50 hours become "2D 2H".
    const int hours = ToInt((LeaderboardUtility::GetLeaderboardEndDate(&leaderboard, now) - now) / 3600);
    return Format("{0}D {1}H", hours / 24, hours % 24);
}

void PvpLeaguePopupPanel::InitLeaguePopUpPanel(const LeaderboardData* leaderBoardData, bool isSeasonalLeague) {
    IfThere::Show(_headerObject, isSeasonalLeague);
    if (isSeasonalLeague) {
        IfThere::SetText(_headerTitle, leaderBoardData->_name);
        IfThere::SetText(_headerEventTimeRemains, TimeLeft(*leaderBoardData));
    }
    const auto& tiers = leaderBoardData->_prizeTiers;
    // Rows are added but never removed, as both boards share them. After a board with six tiers,
    // one with four hides the last two rows.
    while (_tierList.size() < tiers.size())
        _tierList.push_back(_prizeTierPrefab.Instantiate(_leftSideList.Get()));
    _highlightedPrizeTier = nullptr;
    for (int i = 0; i < int(_tierList.size()); i++) {
        PrizeTierItem& row = *_tierList[size_t(i)];
        row.SetActive(i < int(tiers.size()));
        if (i >= int(tiers.size()))
            continue;
        // An index outside the list, such as -1, marks no row, and the list then starts at the
        // top.
        const bool isOwn = i == (isSeasonalLeague ? _userLeagueRankIndex : _userRankIndex);
        row.Init(tiers[size_t(i)], isSeasonalLeague);
        row.SetYouHighlight(isOwn, false);
        // Called for the other rows too, since a reused row may still show the totals from its
        // last filling.
        row.SetBannerTotals(isOwn && isSeasonalLeague, _bannerTotals);
        if (isOwn)
            _highlightedPrizeTier = &row;
        // The next better league shows the score to be reached, beside the player's own total in
        // his row.
        if (isSeasonalLeague && i == _betterLeagueRankIndex)
            row.SetBannerTotals(true, _betterLeagueRankTotal);
    }
    _scrollToHighlight = true;
}

/// Only now are the rows laid out.
void PvpLeaguePopupPanel::OnFrame() {
    // Done once for each filling; after that the player can scroll freely.
    if (!std::exchange(_scrollToHighlight, false))
        return;
    if (_highlightedPrizeTier)
        _scrollRect->ScrollToCenter(*_highlightedPrizeTier->Owner().Get<Widget>());
    else
        _scrollRect->SetPosition(0);
}
