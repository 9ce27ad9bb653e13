/*
 * Shows the best entries of an event's leaderboards, one tab for each board, and the player's own
 * standing below. OnOpen resets the view to loading, then Initialize fills the tabs and selects
 * the first. Each selection starts a request, and ShowBoard fills the rows from its reply. The
 * counter `_requests` ties the two together, so that a late reply can't overwrite a newer choice.
 */
#include "battle_setup/leaderboards/LeaderboardEventPanel.h"
#include "account/PlayerAccount.h"
#include "battle_setup/leaderboards/BattleHistoryItem.h"
#include "battle_setup/leaderboards/LeaderboardEventPanelListItem.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "net/HttpManager.h"
#include "ui/FillRows.h"

FIELDS(LeaderboardEventPanel, _closeButtons, _topLeaders, _listItems, _bestRun, _noRank, _ownRankGroup, _noEntriesGroup,
       _loadingGroup, _noLeaderboardsGroup)

static constexpr int TOP_ENTRIES = 5;

void LeaderboardEventPanel::Init() {
    Panel::Init();
    for (const Ref<Button>& button : _closeButtons)
        button->OnClick.AddListener(this, [this] { Close(true); });
}

void LeaderboardEventPanel::OnOpen() {
    Panel::OnOpen();
    // Makes replies from an earlier opening stale. After a quick close and reopen the panel is
    // open again, so its state alone wouldn't turn them away.
    _requests++;
    _loadingGroup->SetActive(true);
    _ownRankGroup->SetActive(false);
    _noEntriesGroup->SetActive(false);
    for (const Ref<BattleHistoryItem>& row : _topLeaders)
        row->SetActive(false);
}

void LeaderboardEventPanel::Initialize(std::vector<LeaderboardData*> leaderboardData) {
    std::erase(leaderboardData, nullptr);  // an event may have none
    FillRows(_listItems, leaderboardData, [this](LeaderboardEventPanelListItem& tab, LeaderboardData* board) {
        tab.Init(board);
        tab.OnTapped.AddListener(this, &LeaderboardEventPanel::OnListItemSelected);
    });
    _noLeaderboardsGroup->SetActive(leaderboardData.empty());
    // With no board there is no request that could end the loading, so it is ended here.
    if (leaderboardData.empty())
        _loadingGroup->SetActive(false);
    else
        OnListItemSelected(_listItems.front().Get());
}

void LeaderboardEventPanel::OnListItemSelected(LeaderboardEventPanelListItem* selected) {
    for (const Ref<LeaderboardEventPanelListItem>& tab : _listItems)
        tab->SetSelected(tab.Get() == selected);
    Start(UpdateLeaderboard(selected->Data));
}

/// Only the last tab that was chosen counts. Without a reply the board goes on loading.
Task<> LeaderboardEventPanel::UpdateLeaderboard(const LeaderboardData* data) {
    const int request = ++_requests;
    _loadingGroup->SetActive(true);
    const auto reply = co_await _networkManager->LeaderboardHistory(data, TOP_ENTRIES);
    // Checked after the wait, during which another tab may have been chosen or the panel closed.
    // If request 3 returns once request 4 is out, it is dropped and the loading sign is left to 4.
    if (request != _requests || State() != PanelState::Open || !reply.IsSuccessful() || !reply.Value || !reply.Value->Result)
        co_return;
    _loadingGroup->SetActive(false);
    ShowBoard(*reply.Value->Result);
}

void LeaderboardEventPanel::ShowBoard(const LeaderboardResult& board) {
    for (size_t i = 0; i < _topLeaders.size(); i++) {
        BattleHistoryItem& row = *_topLeaders[i];
        // An entry with a score of 0 counts as no entry. The number of rows is the scene's, so
        // surplus rows are hidden and surplus entries left out.
        const bool isThere = i < board.TopEntries.size() && board.TopEntries[i].Score > 0;
        row.SetActive(isThere);
        if (!isThere)
            continue;
        const LeaderboardEntry& entry = board.TopEntries[i];
        const Shared<BattleResult> run = LeaderboardUtility::BattleOf(entry);
        row.Init(run, nullptr, &entry);
        // After Init, which would hide the rank again. Places are counted from 1, the entries from
        // 0.
        row.ShowRank(int(i) + 1, entry.Score);
        row.ShowYouGroup(run->AccountId == PlayerAccount().Id);
    }
    const LeaderboardEntry* own = board.UserEntry.get();
    _noEntriesGroup->SetActive(board.TopEntries.empty());
    _ownRankGroup->SetActive(!own || own->Rank >= int(_topLeaders.size()));
    _noRank->SetActive(!own);
    _bestRun->SetActive(own != nullptr);
    // Without an entry of his own the player sees `_noRank`, and there is no run to fill in.
    if (!own)
        return;
    _bestRun->Init(LeaderboardUtility::BattleOf(*own), nullptr, own);
    _bestRun->ShowRank(own->Rank, own->Score);
    _bestRun->ShowYouGroup(true);
}
