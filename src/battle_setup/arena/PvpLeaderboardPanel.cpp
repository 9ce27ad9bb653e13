/*
 * Shows the top of the arena's ladder between an animation in and an animation out. OnOpen resets
 * everything, OnFrame waits until the panel has come in and then starts the request, and
 * ShowLadder builds the rows from the reply. On the way out the back button starts the animation,
 * whose "outro" cue leads to DoBack, which closes the panel. _requests numbers the openings and
 * requests, so that an outdated reply is dropped.
 */
#include "battle_setup/arena/PvpLeaderboardPanel.h"
#include "account/AccountManager.h"
#include "battle_setup/arena/ArenaMatchItem.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "net/HttpManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIUtility.h"

FIELDS(PvpLeaderboardPanel, _backButton, _timeUntilReset, _emptyLeaderboard, _leaderboardContainer, _loadingGroup,
       _arenaMatchItem)

static constexpr int ENTRIES = 50, HELMED_RANKS = 3;

void PvpLeaderboardPanel::Init() {
    Panel::Init();
    _backButton->OnClick.AddListener(this, &PvpLeaderboardPanel::OnBackButton);
    _accountManager->DayBegan.AddListener(this, [this] {
        // Goes through the whole opening again, so the rows of the old day are destroyed and
        // OnFrame starts a new request.
        if (State() == PanelState::Open)
            OnOpen();
    });
    if (_animator)
        _animator->OnCue.AddListener(this, [this](const std::string& cue) {
            if (cue == "outro")
                DoBack();
        });
}

/// However it was left, it begins anew.
void PvpLeaderboardPanel::OnOpen() {
    Panel::OnOpen();
    DestroyRows();
    // Outdates a reply that is still on its way, even before the next request is made. The first
    // opening makes the count 1 and its request 2; reopening makes it 3, so the reply to 2 is
    // ignored.
    _requests++;
    _emptyLeaderboard->SetActive(false);
    _leaderboardContainer->SetActive(false);
    _loadingGroup->SetActive(true);
    _waitingForExitAnim = false;
    _waitingForIntoAnim = true;
    // Still set from the last time it was left with the animation.
    if (_animator)
        _animator->SetBool("playexit", false);
}

void PvpLeaderboardPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    _timeUntilReset->SetText(UIUtility::FormatTimeLeftToday());
    // A time of 1 means that the animation has played through once. Without a running animator
    // there is nothing to wait for.
    const bool isThere = !_animator || !_animator->ActiveAndEnabled() || _animator->NormalizedTime() >= 1;
    if (_waitingForIntoAnim && isThere) {
        // Cleared before the start, so that one opening makes one request and not one in each
        // frame.
        _waitingForIntoAnim = false;
        Start(UpdateLeaderboard());
    }
}

void PvpLeaderboardPanel::OnBackButton() {
    // The flag stays up until DoBack, so further presses during the animation do nothing.
    if (std::exchange(_waitingForExitAnim, true))
        return;
    if (_animator && _animator->ActiveAndEnabled())
        _animator->SetBool("playexit", true);
    else
        DoBack();
}

void PvpLeaderboardPanel::DoBack() {
    // Closes only if the back button was pressed, and once for each press: a cue that comes
    // unasked or twice finds the flag down.
    if (std::exchange(_waitingForExitAnim, false))
        Close(false);  // the hub is still open below
}

void PvpLeaderboardPanel::DestroyRows() {
    for (const Ref<ArenaMatchItem>& row : std::exchange(_toDestroy, {}))
        row->Destroy();
}

Task<> PvpLeaderboardPanel::UpdateLeaderboard() {
    const int request = ++_requests;
    const auto reply = co_await _networkManager->LeaderboardHistory(Records().Globals()->_pvpArenaLeaderboard, ENTRIES);
    if (request != _requests || State() != PanelState::Open)
        co_return;
    _loadingGroup->SetActive(false);
    if (reply.IsSuccessful() && reply.Value && reply.Value->Result)
        co_return ShowLadder(*reply.Value->Result);
    _emptyLeaderboard->SetActive(true);
    MessageBoxPanel::ShowMessageBox("Error", reply.Reason());
}

void PvpLeaderboardPanel::ShowLadder(const LeaderboardResult& ladder) {
    const LeaderboardData* board = Records().Globals()->_pvpArenaLeaderboard;
    // Places are counted from 1, so 0 highlights nobody.
    const int own = ladder.UserEntry ? ladder.UserEntry->Rank : 0;
    for (int place = 1; const LeaderboardEntry& entry : ladder.TopEntries) {
        const PrizeTierData* tier = nullptr;
        LeaderboardUtility::GetPrizeTierIndex(board, &entry, &tier);
        const Ref<ArenaMatchItem> row = _toDestroy.emplace_back(_arenaMatchItem.Instantiate(_leaderboardContainer.Get()));
        row->Init(entry);
        // The first three places show their tier's icon. From the fourth on, or without a tier,
        // the reference is empty and SetRank shows the number.
        row->SetRank(place, tier && place <= HELMED_RANKS ? tier->_iconAsset : AssetReference());
        row->SetProfileID(LeaderboardUtility::BattleOf(entry)->AccountId);
        row->SetHighlight(own == place);
        place++;
    }
    _leaderboardContainer->SetActive(true);
    if (auto* scroll = _leaderboardContainer->GetInParents<Scroll>())
        scroll->SetPosition(0);
}
