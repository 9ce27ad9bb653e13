/*
 * Shows the daily dungeon's entry screen: prizes, the buff of the day, the skip option and the
 * leaderboard. Each opening, and each new day while it is open, runs Begin, which fills what is
 * known locally and then starts CheckLeaderboardReward for the rest. That coroutine claims an
 * earned prize first and only then fills the leaderboard. _visits numbers these runs, so a reply
 * that arrives after the panel closed or began anew can be told from a current one.
 */
#include "modes/dungeon/DailyDungeonPanel.h"
#include "account/PlayerAccount.h"
#include "account/PrefsWrapper.h"
#include "battle/session/BattleStartParameters.h"
#include "battle_setup/leaderboards/BattleHistoryItem.h"
#include "battle_setup/leaderboards/PrizeTierItem.h"
#include "battle_setup/RaidSelectState.h"
#include "model/abilities/BuffUtility.h"
#include "model/account/AccountProgressInfo.h"
#include "model/battle/BattleBuff.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/DailyDungeonUtility.h"
#include "model/net/BattleRequests.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "net/HttpManager.h"
#include "rewards/RewardPanelPvp.h"
#include "rewards/RewardState.h"
#include "services/DebugMember.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Reopen.h"
#include "ui/UIUtility.h"

FIELDS(DailyDungeonPanel, _backButton, _goButton, _leaderboardTopLeaders, _noRankForYou, _yourRankGroup, _currentBestRun,
       _prizeTiers, _leaderboardTimer, _noUsersGroup, _leaderboardLoadingGroup, _dailyBuff, _dailyBuffIcon, _skipAheadText,
       _skipAheadCheckbox)
DEBUG_MEMBER(DailyDungeonPanel::Debug_TestRewardUI, DebugToggleAttribute("Features/Test Daily Dungeon Reward UI"))

static constexpr int TOP_ENTRIES = 5;

void DailyDungeonPanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    _backButton->OnClick.AddListener(this, &DailyDungeonPanel::Back);
    _goButton->OnClick.AddListener(this, &DailyDungeonPanel::OnGoButton);
    // A panel left open over the day change starts again, since the prizes, buff and claim belong
    // to a day. A closed one does so when it next opens.
    _accountManager->DayBegan.AddListener(this, [this] {
        if (State() == PanelState::Open)
            Begin();
    });
}

void DailyDungeonPanel::OnOpen() {
    Panel::OnOpen();
    Begin();
}

void DailyDungeonPanel::Begin() {
    // Compared before the view is saved in the next step; in the other order the stored date would
    // already be today's and the check would never be true.
    _checkForReward = DateTime(_accountManager->UserPrefs()->LastViewedDailyDungeon).Date() != UnixTimeUtility::Today();
    _accountManager->SaveLastDailyDungeonView();
    // Set before ShowPrizes and the claim, which both read it.
    _leaderboardData = Records().Globals()->_dailyDungeonLeaderboard;
    // Everything that waits for the server is hidden here, so a second run doesn't show the
    // previous day's ranks while loading.
    _leaderboardLoadingGroup->SetActive(true);
    for (const Ref<BattleHistoryItem>& row : _leaderboardTopLeaders)
        row->SetActive(false);
    _yourRankGroup->SetActive(false);
    _noUsersGroup->SetActive(false);
    ShowPrizes();
    ShowDailyBuff();
    ShowSkipAhead();
    // Raising the count makes replies to earlier runs stale. If visit 3 is still waiting when the
    // day changes, this starts visit 4, and IsCurrent(3) is false from then on.
    Start(CheckLeaderboardReward(++_visits));
}

void DailyDungeonPanel::ShowPrizes() {
    const auto& tiers = _leaderboardData->_prizeTiers;
    // Rows are fixed and tiers come from data: spare rows are hidden, and tiers beyond the rows
    // are not shown.
    for (size_t i = 0; i < _prizeTiers.size(); i++) {
        _prizeTiers[i]->SetActive(i < tiers.size());
        if (i >= tiers.size())
            continue;
        _prizeTiers[i]->Init(tiers[i], false);
        // Clears the highlight of an earlier run; UpdateLeaderboard sets it once the player's rank
        // is known.
        _prizeTiers[i]->SetYouHighlight(false, true);
    }
}

void DailyDungeonPanel::ShowDailyBuff() {
    // The seed is made from today's date alone, with nothing of the account in it.
    const BattleBuffWrapper buff = BuffUtility::GetDailyDungeonDailyBuff(DailyDungeonUtility::SeedOf(UnixTimeUtility::Today()));
    _dailyBuff->SetText(BuffUtility::ToDisplayString(buff));
    _dailyBuffIcon->SetSprite(ClientCharacterUtility::GetIconForCharacterRequirement(buff.Restriction));
}

void DailyDungeonPanel::ShowSkipAhead() {
    const int cadence = Records().Globals()->_dailyDungeonMiniBossCadence;
    const int skipped = DailyDungeonUtility::MiniBossesToSkip(PlayerAccount().AccountProgress->AccountLevel);
    // With a cadence of 5, two skipped mini bosses give floor 10. None skipped would give 0, so
    // the floor is held at 1 or above.
    const int floor = std::max(1, skipped * cadence);
    _skipAheadText->SetText(Format("Jump to floor {0} with a random buff for every {1} floors", floor, cadence));
    _skipAheadCheckbox->SetIsOn(_accountManager->UserPrefs()->DailyDungeonSkipAhead);
}

void DailyDungeonPanel::OnFrame() {
    if (State() != PanelState::Open)
        return;
    _leaderboardTimer->SetText("Ends in: " + UIUtility::FormatTimeLeftToday());
}

void DailyDungeonPanel::OnGoButton() {
    Close(true);
    // The checkbox is written to the preferences only here, so a change is dropped if the player
    // leaves by the back button.
    _accountManager->UserPrefs()->DailyDungeonSkipAhead = _skipAheadCheckbox->IsOn();
    _accountManager->SaveUserPrefs();
    BattleStartParameters battle;
    battle.BattleData = Records().Globals()->_dailyDungeon;
    _gameStateManager->GetState<RaidSelectState>()->EnterStateRaidConfig(std::move(battle));
}

/// What comes when the player has gone on is shown wherever he is.
Task<> DailyDungeonPanel::CheckLeaderboardReward(int visit) {
    // The claim is awaited before the visit is checked, because an earned prize must be shown even
    // if the panel has closed meanwhile.
    const auto reply = co_await ClaimReward();
    const Shared<LeaderboardResult> earned = reply ? reply->Result : nullptr;
    // A null result passes through here, so this relies on HasPrize answering no to null before
    // earned is dereferenced.
    if (LeaderboardUtility::HasPrize(earned.get())) {
        // The prize panel is used only over this visit; otherwise the loot goes through
        // RewardState.
        if (IsCurrent(visit))
            ShowPrize(*earned);
        else
            _gameStateManager->GetState<RewardState>()->EnterState(earned->LootEarned, {}, {}, false);
    }
    // From here on only this panel's own contents are touched, which a stale visit must leave
    // alone.
    if (!IsCurrent(visit))
        co_return;
    if (!reply)
        co_return Close(false);  // a way back would lead to the next refusal
    // The claim's reply may already carry the current leaderboard, which saves a second request.
    co_await UpdateLeaderboard(visit, reply->Current);
}

Task<Shared<ClaimLeaderboardRewardResponse>> DailyDungeonPanel::ClaimReward() {
    // The guard lives in the coroutine's frame, so it lasts until the reply is in. Later visits on
    // the same day claim too, but without it.
    std::optional<WaitingGuard> waiting;
    if (_checkForReward)
        waiting.emplace();
    co_return co_await _accountManager->ClaimLeaderboardReward(_leaderboardData);
}

void DailyDungeonPanel::ShowPrize(const LeaderboardResult& earned) const {
    // The number of ranked players comes from the player's own entry, or else from the rank of the
    // bottom entry: a last rank of 240 means 240 players. If both fail, the error is logged and
    // the prize is still shown.
    int ranks = earned.UserEntry ? earned.UserEntry->TotalEntries : 0;
    if (ranks == 0 && earned.BottomRankEntry)
        ranks = earned.BottomRankEntry->Rank;
    if (ranks == 0)
        Log::Error("DD can't figure out what total entries is!");
    const PrizeTierData* tier = nullptr;
    // Only the tier pointer is wanted here, not the returned index. If it stays null, the panel
    // gets the leaderboard's own name, an empty icon and rank 0.
    LeaderboardUtility::GetPrizeTierIndex(_leaderboardData->_prizeTiers, earned.ClaimPrizeRank, ranks, &tier);
    auto* panel = Reopen<RewardPanelPvp>();
    panel->Initialize(earned.LootEarned);
    panel->SetPvpRank(_leaderboardData, tier ? tier->_rankTitle : _leaderboardData->_name,
                      tier ? tier->_iconAsset : AssetReference(), tier ? earned.ClaimPrizeRank : 0);
}

// Takes the result by value, so the coroutine keeps its own share of it across the wait.
Task<> DailyDungeonPanel::UpdateLeaderboard(int visit, Shared<LeaderboardResult> result) {
    if (!result) {
        const auto reply = co_await _networkManager->LeaderboardHistory(_leaderboardData, TOP_ENTRIES);
        // This second wait is another chance for the player to leave, so the visit is checked
        // again before anything is drawn.
        if (!IsCurrent(visit))
            co_return;
        if (reply.IsSuccessful() && reply.Value)
            result = reply.Value->Result;
        else
            Log::Error("leaderboard history returned null response");
    }
    // The loading sign goes away on failure too; the rows and groups then stay hidden as Begin
    // left them.
    _leaderboardLoadingGroup->SetActive(false);
    if (!result)
        co_return;
    ShowTopLeaders(result->TopEntries);
    ShowOwnRank(result->UserEntry.get());
    const int tier = LeaderboardUtility::GetPrizeTierIndex(_leaderboardData, result->UserEntry.get());
    // Goes over all rows, so that the highlight is also taken off those that don't match. An index
    // outside the rows highlights none.
    for (int i = 0; i < std::ssize(_prizeTiers); i++)
        _prizeTiers[size_t(i)]->SetYouHighlight(i == tier, true);
}

void DailyDungeonPanel::ShowTopLeaders(const std::vector<LeaderboardEntry>& entries) {
    _noUsersGroup->SetActive(entries.empty());
    // The rows decide how many leaders can be seen; those past the end of the entries are hidden.
    for (size_t i = 0; i < _leaderboardTopLeaders.size(); i++) {
        BattleHistoryItem& row = *_leaderboardTopLeaders[i];
        row.SetActive(i < entries.size());
        if (i >= entries.size())
            continue;
        const Shared<BattleResult> run = LeaderboardUtility::BattleOf(entries[i]);
        row.Init(run, nullptr, nullptr);
        // The rank is the place in the list, so the entries must come sorted: the entry at index 0
        // is shown as rank 1.
        row.ShowRank(int(i) + 1, entries[i].Score);
        row.ShowYouGroup(run->AccountId == PlayerAccount().Id);
    }
}

void DailyDungeonPanel::ShowOwnRank(const LeaderboardEntry* own) {
    _yourRankGroup->SetActive(!own || own->Rank >= int(_leaderboardTopLeaders.size()));
    // Exactly one of these two is on: the notice without an entry, the best run with one.
    _noRankForYou->SetActive(!own);
    _currentBestRun->SetActive(own != nullptr);
    if (!own)
        return;
    _currentBestRun->Init(LeaderboardUtility::BattleOf(*own), nullptr, nullptr);
    _currentBestRun->ShowRank(own->Rank, own->Score);
    _currentBestRun->ShowYouGroup(true);
}
