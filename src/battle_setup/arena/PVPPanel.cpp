/*
 * Runs the arena hub one visit at a time: Begin blanks it, then a chain of coroutines claims the
 * prizes that are due, loads the ladder, loads the season and last looks for rivals. _visits
 * numbers the visits, and the chain compares its own number after its waits, so a late reply
 * cannot write into a newer visit. _refreshes does the same for searches for rivals, which the
 * player can also start himself. The season has to be shown before the rivals, because their rows
 * are given _userCurrentEventRank. The player's standing is also handed to PvpLeaguePopupPanel,
 * which shows it when opened.
 */
#include "battle_setup/arena/PVPPanel.h"
#include "account/PlayerAccount.h"
#include "battle_setup/arena/ArenaMatchItem.h"
#include "battle_setup/arena/PvpLeaderboardPanel.h"
#include "battle_setup/arena/PvpLeaguePopupPanel.h"
#include "battle_setup/leaderboards/PrizeTierItem.h"
#include "model/account/UserLeaderboardInfo.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/pvp/PvPGlobalsData.h"
#include "net/HttpManager.h"
#include "rewards/ItemRewardCard.h"
#include "rewards/RewardPanelPvp.h"
#include "rewards/RewardState.h"
#include "services/DebugMember.h"
#include "services/GameStateManager.h"
#include "ui/bars/CurrencyBar.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Reopen.h"
#include "ui/UIUtility.h"

FIELDS(PVPPanel, _backButton, _refreshBattlesButton, _leaderBoardButton, _rankInformationButton, _leagueInfoButton,
       _timeUntilReset, _pvpLeageBannerTotals, _battlesRemainingText, _leagueCurrencyEarningBattlesRemain, _rankNumber,
       _leagueNumber, _leagueTimeLeft, _leagueTitle, _pvpCurrency, _loadingScreen, _battlesRemainingObject, _noOneBeatThisText,
       _loadingOpponents, _leagueRewardsObject, _turnOffWhileLoading, _playerCenterPanelDetails, _pvpMatches, _leaderBoardList,
       _playerPvPData, _leaguePvPItem, _rankIcon, _leagueRankIcon, _rankEarnedRewards)
DEBUG_MEMBER(PVPPanel::Debug_TestRewardUI, DebugToggleAttribute("Features/Test PvP Reward UI"))
DEBUG_MEMBER(PVPPanel::Debug_TestRewardSeasonUI, DebugToggleAttribute("Features/Test PvP Season Reward UI"))

static constexpr int TOP_ENTRIES = 5;

/// The sign that rivals are being looked for, taken down on every way out unless a later search needs it.
struct PVPPanel::Waiting {
    // Raising the count makes every earlier search outdated at once. If search 1 is still waiting
    // when search 2 begins, _refreshes is 2, so the end of search 1 leaves the sign up and the
    // button locked until search 2 is done.
    explicit Waiting(PVPPanel& panel)
        : Panel(&panel)
        , Search(++panel._refreshes) {
        Show(true);
    }
    // A copy would take the sign down at its own end, while the search was still running.
    Waiting(const Waiting&) = delete;
    ~Waiting() {
        if (IsLatest())
            Show(false);
    }
    bool IsLatest() const { return Panel && Panel->_refreshes == Search; }
    void Show(bool isWaiting) const {
        Panel->_loadingOpponents->SetActive(isWaiting);
        Panel->_refreshBattlesButton->SetInteractable(!isWaiting);
    }

    Ref<PVPPanel> Panel;
    int Search;
};

/// The cover over the hub until all of it is there, taken down on every way out unless a later visit needs it.
struct PVPPanel::Cover {
    Cover(PVPPanel& panel, int visit)
        : Panel(&panel)
        , Visit(visit) {
        Panel->Loading(true);
    }
    Cover(const Cover&) = delete;
    ~Cover() {
        // A newer visit has put up a cover of its own, which must stay. A hub that is no longer
        // open also keeps its cover; the next visit raises it anyway and lowers it when done.
        if (Panel && Panel->IsCurrent(Visit))
            Panel->Loading(false);
    }

    Ref<PVPPanel> Panel;
    int Visit;
};

void PVPPanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    _backButton->OnClick.AddListener(this, &PVPPanel::Back);
    _refreshBattlesButton->OnClick.AddListener(this, &PVPPanel::RefreshPVPList);
    _rankInformationButton->OnClick.AddListener(this, [this] { ShowLeague(false); });
    _leagueInfoButton->OnClick.AddListener(this, [this] { ShowLeague(true); });
    _leaderBoardButton->OnClick.AddListener(this, [] { Reopen<PvpLeaderboardPanel>(); });
    // A new day counts as a new visit, with its own claims and loading. A closed hub needs nothing
    // here, since OnOpen calls Begin too.
    _accountManager->DayBegan.AddListener(this, [this] {
        if (State() == PanelState::Open)
            Begin();
    });
    _accountManager->OnUserAccountAnythingUpdated.AddListener(this, [this] {
        if (State() == PanelState::Open)
            ShowFightsLeft();
    });
}

void PVPPanel::OnOpen() {
    Panel::OnOpen();
    Begin();
}

void PVPPanel::Begin() {
    const GlobalsData& globals = *Records().Globals();
    // Both pointers are null until the first Begin, and ShowNothing and ShowFightsLeft read
    // through them, so they are set before anything is shown.
    _leaderboardData = globals._pvpArenaLeaderboard;
    _eventLeaderboardData = globals._pvpSeasonArenaLeaderboard;
    _pvpCurrency->Init(globals._battleCoinCurrency);
    ShowNothing();
    _accountManager->SaveLastPvPArenaView();
    ShowFightsLeft();
    auto isDue = [](const LeaderboardData* board) {
        return !LeaderboardUtility::AlreadyClaimedLastReward(PlayerAccount(), board);
    };
    // The raised number outdates whatever chain is still running from before. Either board can be
    // due without the other.
    Start(CheckLeaderboardReward(++_visits, isDue(_leaderboardData) || Debug_TestRewardUI,
                                 isDue(_eventLeaderboardData) || Debug_TestRewardSeasonUI));
}

/// An answer may never come.
void PVPPanel::ShowNothing() {
    // An empty result goes through the same methods as a real one, so that rows, ranks and icons
    // of the last visit are cleared and not left standing.
    const LeaderboardResult none;
    ShowTopFive(none);
    UpdatePlayerPVPInfo(nullptr);
    UpdatePlayerSeasonPVPInfo(none);
    ShowRivals({});
}

void PVPPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    _timeUntilReset->SetText(UIUtility::FormatTimeLeftToday());
}

void PVPPanel::Loading(bool loadingNow) {
    _loadingScreen->SetActive(loadingNow);
    for (const Ref<Object>& hidden : _turnOffWhileLoading)
        hidden->SetActive(!loadingNow);
}

void PVPPanel::ShowFightsLeft() {
    const EnergyData* gauntlets = Records().Get<PvPGlobalsData>()->_pvpArenaEnergy;
    _battlesRemainingObject->SetActive(true);
    _battlesRemainingText->SetText(
        Format("{0:N0}/{1:N0}", _accountManager->GetEnergyAmount(gauntlets), _accountManager->GetEnergyMax(gauntlets)));
    // A count apart from the energy above: he may still have fights left when none of them earns
    // banners any more.
    const int withBanners = LeaderboardUtility::GetRemainingLeaderboardDailyScoreAttempts(PlayerAccount(), _eventLeaderboardData);
    _leagueCurrencyEarningBattlesRemain->SetText(Format("{0}/{1}", withBanners, _eventLeaderboardData->_maxScoresPerDay));
    // The player's own row is among these but is no rival, so it never carries the banner sign.
    // The others lose it as soon as the count reaches 0.
    for (const Ref<ArenaMatchItem>& row : _pvpMatches)
        row->PvPLeagueBannerIconActivate(row != _playerCenterPanelDetails && withBanners > 0);
}

void PVPPanel::Fail(const std::string& message) {
    MessageBoxPanel::ShowMessageBox("Error", message);
    Close(false);
}

/// The ladder's prize, then the season's. What comes when the player has gone on is shown wherever he is.
Task<> PVPPanel::CheckLeaderboardReward(int visit, bool ladderIsDue, bool seasonIsDue) {
    // Lives as long as this coroutine, which awaits UpdateLeaderboard and, through it, the first
    // search for rivals. The cover therefore stays until those are done too.
    const Cover cover(*this, visit);
    auto* rewards = _gameStateManager->GetState<RewardState>();
    const auto* shown = _uiManager->Get<RewardPanelPvp>();
    for (const auto& [board, isDue] : {std::pair(_leaderboardData, ladderIsDue), std::pair(_eventLeaderboardData, seasonIsDue)}) {
        if (!isDue)
            continue;
        // Keeps the season's prize from replacing the ladder's: when both are due, the second is
        // not even claimed until the player has closed the first. No such wait follows the last
        // prize, so the loading goes on beneath it.
        co_await Until([shown] { return shown->State() == PanelState::Closed; });
        // Stands before the claim, so that nothing is claimed for a visit that ended during the
        // wait.
        if (!IsCurrent(visit))
            co_return;
        const auto reply = co_await _accountManager->ClaimLeaderboardReward(board);
        const Shared<LeaderboardResult> earned = reply ? reply->Result : nullptr;
        // Comes before the check of the visit below, because by now the prize has been claimed and
        // would otherwise go unseen. A failed claim gives a null result here.
        if (LeaderboardUtility::HasPrize(earned.get())) {
            if (IsCurrent(visit))
                ShowPrize(*board, *earned);
            else
                rewards->EnterState(earned->LootEarned, {}, {}, false);
        }
        if (!IsCurrent(visit))
            co_return;
        // Without a reply the hub closes, and neither the other board nor the ladder is asked for.
        if (!reply)
            co_return Close(false);
    }
    co_await UpdateLeaderboard(visit);
}

void PVPPanel::ShowPrize(const LeaderboardData& board, const LeaderboardResult& earned) {
    // Stays null if the rank falls into no tier; the panel then gets the board's name and an empty
    // icon.
    const PrizeTierData* tier = nullptr;
    LeaderboardUtility::GetPrizeTierIndex(board._prizeTiers, earned.ClaimPrizeRank,
                                          earned.UserEntry ? earned.UserEntry->TotalEntries : 0, &tier);
    auto* panel = Reopen<RewardPanelPvp>();
    panel->Initialize(earned.LootEarned);
    panel->SetPvpRank(&board, tier ? tier->_rankTitle : board._name, tier ? tier->_iconAsset : AssetReference(),
                      earned.ClaimPrizeRank);
}

Task<> PVPPanel::UpdateLeaderboard(int visit) {
    // Held until the end of the method, since the player's own entry in it is shown only after the
    // season's reply has come.
    const auto ladder = co_await _networkManager->LeaderboardHistory(_leaderboardData, TOP_ENTRIES);
    if (!IsCurrent(visit))
        co_return;
    // A reply can succeed and still bring no value or no result, and that counts as a failure as
    // well.
    if (!ladder.IsSuccessful() || !ladder.Value || !ladder.Value->Result)
        co_return Fail(ladder.Reason());
    ShowTopFive(*ladder.Value->Result);

    const auto season = co_await _networkManager->LeaderboardHistory(_eventLeaderboardData, TOP_ENTRIES);
    if (!IsCurrent(visit))
        co_return;
    if (!season.IsSuccessful() || !season.Value || !season.Value->Result)
        co_return Fail(season.Reason());
    // The season's info goes before the search, as ShowRivals copies _userCurrentEventRank into
    // the rows.
    UpdatePlayerPVPInfo(ladder.Value->Result->UserEntry.get());
    UpdatePlayerSeasonPVPInfo(*season.Value->Result);
    co_await RefreshPvPMatches(visit);
}

void PVPPanel::ShowTopFive(const LeaderboardResult& ladder) {
    // Places start at 1, so 0 highlights no row. A rank of 3 highlights the row with i = 2.
    const int rank = ladder.UserEntry ? ladder.UserEntry->Rank : 0;
    for (size_t i = 0; i < _leaderBoardList.size(); i++) {
        ArenaMatchItem& row = *_leaderBoardList[i];
        // The template decides how many rows there are. With five rows and three entries the last
        // two are hidden.
        row.SetActive(i < ladder.TopEntries.size());
        if (i >= ladder.TopEntries.size())
            continue;
        row.InitSmall(ladder.TopEntries[i]);
        row.SetRank(int(i) + 1);
        row.SetHighlight(rank == int(i) + 1);
    }
}

void PVPPanel::UpdatePlayerPVPInfo(const LeaderboardEntry* entry) {
    _playerCenterPanelDetails->SetActive(entry != nullptr);
    if (entry) {
        _playerCenterPanelDetails->Init(*entry);
        _playerCenterPanelDetails->SetRank(entry->Rank);
        _playerCenterPanelDetails->SetHighlight(true);
        _playerCenterPanelDetails->SetProfileID(LeaderboardUtility::BattleOf(*entry)->AccountId);
    }
    const UserLeaderboard* own = PlayerAccount().LeaderboardInfo->Leaderboards.Find(_leaderboardData->_guid);
    // The tier follows from the best rank since the last claim, not from the present one. Without
    // an entry it is 0, which also keeps the line below from reading TotalEntries through a null
    // pointer.
    const int highest = own && entry ? own->HighestRankSinceLastClaim : 0;
    const PrizeTierData* tier = nullptr;
    // For no rank the index is made one that no row has: with four tiers it is 5, while the
    // popup's rows run from 0 to 3.
    const int index =
        highest == 0 ? int(_leaderboardData->_prizeTiers.size()) + 1
                     : LeaderboardUtility::GetPrizeTierIndex(_leaderboardData->_prizeTiers, highest, entry->TotalEntries, &tier);
    if (tier)
        _playerPvPData->Init(*tier, false);
    else
        _playerPvPData->Clear();
    _rankIcon->SetActive(tier != nullptr);
    _rankNumber->SetText(highest == 0 ? "No Ranking Today" : Format("#{0:N0}", highest));
    _uiManager->Get<PvpLeaguePopupPanel>()->SetUserRank(index);
}

void PVPPanel::UpdatePlayerSeasonPVPInfo(const LeaderboardResult& result) {
    const LeaderboardData* season = _eventLeaderboardData;
    const LeaderboardEntry* own = result.UserEntry.get();
    _leagueTitle->SetText(season->_name.empty() ? "No Rank" : season->_name);
    _leagueTimeLeft->SetText(PvpLeaguePopupPanel::TimeLeft(*season));
    const std::string banners = own ? NumberText(own->Score, "N0") : "0";
    _pvpLeageBannerTotals->SetText(banners);

    const PrizeTierData* tier = nullptr;
    // What is shown of the league hangs on tier. The rank below is read through own without a
    // test, so tier must stay null when there is no entry.
    _userCurrentEventRank = LeaderboardUtility::GetPrizeTierIndex(season, own, &tier);
    _leagueRankIcon->SetActive(tier != nullptr);
    _leagueRewardsObject->SetActive(tier != nullptr);
    _leagueNumber->SetText(tier ? Format("#{0}", own->Rank) : "No Rank");
    if (tier) {
        _leaguePvPItem->Init(*tier, true);
        _leagueRankIcon->SetSprite(tier->_iconAsset);
    }
    const LeaderboardEntry* next = result.NextPrizeTierRankEntry.get();
    // Places the entry that he has to overtake for the next league. Its score is read only if a
    // tier was found, so a missing entry must give -1 here.
    const int better = LeaderboardUtility::GetPrizeTierIndex(season, next);
    _uiManager->Get<PvpLeaguePopupPanel>()->SetLeagueUserRank(_userCurrentEventRank, banners, better,
                                                              better == -1 ? "" : std::to_string(next->Score));
}

// Uses the number of the running visit: a search by hand belongs to it and claims no prizes again.
void PVPPanel::RefreshPVPList() { Start(RefreshPvPMatches(_visits)); }

Task<> PVPPanel::RefreshPvPMatches(int visit) {
    const Waiting waiting(*this);
    const auto reply = co_await _networkManager->RefreshPvPMatches();
    // The two checks differ: the visit may have ended, or a newer search may have begun within it.
    if (!IsCurrent(visit) || !waiting.IsLatest())
        co_return;
    if (reply.IsSuccessful() && reply.Value) {
        // ArenaMatchItem::Init and ShowRivals read the battle result without a test, so matches
        // that lack one must go first.
        std::erase_if(reply.Value->Matches, [](const PvPArenaMatch& match) { return !match.BattleResult; });
        co_return ShowRivals(reply.Value->Matches);
    }
    // The rivals of the last search go as well. Unlike Fail, this leaves the hub open, and the
    // button is freed when waiting ends, so he can try again.
    ShowRivals({});
    MessageBoxPanel::ShowMessageBox("Error", reply.Reason());
}

/// By their ranks, with the player among them.
void PVPPanel::ShowRivals(const std::vector<PvPArenaMatch>& matches) {
    _noOneBeatThisText->SetActive(matches.empty());
    // Counts matches and not rows, because the player's row is skipped. With the rows A, player, B
    // and two matches, A gets the first and B the second. Matches beyond the number of rows are
    // not shown.
    size_t next = 0;
    for (const Ref<ArenaMatchItem>& row : _pvpMatches) {
        if (row == _playerCenterPanelDetails)
            continue;
        row->SetActive(next < matches.size());
        if (next == matches.size())
            continue;
        const PvPArenaMatch& match = matches[next++];
        row->Init(match);
        row->SetRank(match.OpponentRank);
        row->SetHighlight(false);
        row->SetProfileID(match.BattleResult->AccountId);
        row->SetPlayerSeasonLeagueRank(_userCurrentEventRank);
    }
    // A copy is sorted, so the order of _pvpMatches itself stays. Moving each row to the end in
    // turn leaves them sorted: ranks 7, 3 and 5 are moved as 3, 5, 7. Equal ranks keep their order
    // in the list.
    std::vector<Ref<ArenaMatchItem>> byRank = _pvpMatches;
    std::ranges::stable_sort(byRank, {}, [](const Ref<ArenaMatchItem>& row) { return row->GetRank(); });
    for (const Ref<ArenaMatchItem>& row : byRank)
        row->MoveToLast();
}

void PVPPanel::ShowLeague(bool isSeason) {
    Reopen<PvpLeaguePopupPanel>()->InitLeaguePopUpPanel(isSeason ? _eventLeaderboardData : _leaderboardData, isSeason);
}
