/*
 * Queues batches of loot and walks them through their screens, one batch at a time. _flow is the
 * one being shown, _waiting holds the others, and _battleFlow keeps a battle's way out until
 * nothing else can be shown. A step opens a panel through Open, and closing that panel runs the
 * next step; a step with nothing to show calls on directly. NextState ends a flow, leaves the
 * battle if there was one, and ShowNextFlow picks what follows. Steps that can run after PutBack
 * have to cope with a null Battle.
 */
#include "rewards/RewardState.h"
#include "account/AccountManager.h"
#include "assets/AssetManager.h"
#include "battle/session/BattleBridgeState.h"
#include "battle_hud/panels/BossDefeatedPanel.h"
#include "battle_hud/results/WinLosePanel.h"
#include "battle_hud/results/WinLosePanelPvP.h"
#include "battle_setup/RaidSelectState.h"
#include "characters/roster/DuplicateSkinPanel.h"
#include "engine/base/Clone.h"
#include "engine/base/FlagGuard.h"
#include "meta/achievements/AchievementPanel.h"
#include "meta/home/HomeState.h"
#include "model/battle/BattleData.h"
#include "model/loot/LootUtility.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardResult.h"
#include "model/store/StoreEntryData.h"
#include "model/story/TutorialData.h"
#include "rewards/AccountLevelUpPanel.h"
#include "rewards/NeedOrGreedPanel.h"
#include "rewards/RewardPanel.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "store/recruiting/GachaShopPanel.h"
#include "tutorials/StoryDialogWindow.h"
#include "tutorials/TutorialManager.h"
#include "tutorials/TutorialUtility.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"

// ShowNextFlow turns tutorial updates off, so GoToNeedOrGreed asks this to learn whether a
// tutorial is waiting for that very panel.
static bool TutorialWaitsForNeedOrGreed() {
    const TutorialData* tutorial = TutorialUtility::Available();
    return tutorial && std::ranges::any_of(tutorial->_conditions, [](const TutorialCondition& condition) {
               return condition._tutorialConditionType == TutorialConditionType::PanelOpen &&
                      condition._panelReference == UIPanelReference::NeedOrGreedPanel;
           });
}

RewardState::RewardState()
    : _holdBack(std::make_shared<bool>()) {}

void RewardState::EnterState(const std::vector<LootData>& rewards, std::vector<Shared<Character>> characters,
                             Shared<DeepLinkReward> deeplink, bool popBreadcrumbOnComplete) {
    Add({.Rewards = LootUtility::AggregateLoot(rewards),
         .Characters = std::move(characters),
         .DeepLink = std::move(deeplink),
         .PopBreadcrumOnComplete = popBreadcrumbOnComplete});
}

void RewardState::EnterState(const StoreEntryData* storeEntryData, const std::vector<LootData>& rewards) {
    Add({.Rewards = LootUtility::AggregateLoot(rewards), .StoreEntryData = storeEntryData, .PopBreadcrumOnComplete = true});
}

void RewardState::EnterState(BattleData* battle, Shared<BattleResult> battleResult, Shared<BattleStartParameters> startParams,
                             const std::vector<LeaderboardEntry>& leaderboardEntries, bool firstWinForThisBattle) {
    auto entries = std::make_shared<std::vector<LeaderboardEntry>>();
    for (const LeaderboardEntry& entry : leaderboardEntries)
        entries->push_back(Cloned(entry));
    // Goes to the front, so the battle's results come before loot that was already waiting.
    _waiting.insert(_waiting.begin(), RewardFlow{.Rewards = LootUtility::AggregateLoot(battleResult->Rewards),
                                                 .Characters = battleResult->Characters(),
                                                 .PopBreadcrumOnComplete = true,
                                                 .Battle = battle,
                                                 .BattleResult = battleResult,
                                                 .StartParams = std::move(startParams),
                                                 .LeaderboardEntries = entries,
                                                 .FirstWinForThisBattle = firstWinForThisBattle,
                                                 .Next = &RewardState::ShowPostCombat});
    _gameStateManager->ChangeState(this);
}

void RewardState::Add(RewardFlow flow) {
    flow.Next = &RewardState::ShowRewardsPanel;
    _waiting.push_back(std::move(flow));
    // If the new flow can be shown at once, it has left _waiting before the loop below and keeps
    // its breadcrumb flag.
    ShowNextFlow();
    for (RewardFlow& left : _waiting)  // by then the player may have gone elsewhere
        left.PopBreadcrumOnComplete = false;
}

void RewardState::Enter() {
    Log::Debug("enter reward state");
    ShowNextFlow();
}

void RewardState::Exit() {
    // A way out that was put off belongs to the battle just left; kept, it could lead the player
    // away from a later screen.
    _battleFlow.reset();
    _assetManager->ReleaseTag(AssetManager::TAG_BATTLE);
}

void RewardState::ShowNextFlow() {
    if (_flow)
        return;
    if (auto next = FindNextFlow(); next != _waiting.end()) {
        _flow = std::move(*next);
        _waiting.erase(next);
        _tutorialManager->SetEnableTutorialUpdate(false);
        (this->*_flow->Next)();
    } else if (_battleFlow) {
        // Reached when nothing that waits can be shown now, so NextState doesn't put the battle
        // off again but goes on to LeaveBattle.
        _flow = std::exchange(_battleFlow, std::nullopt);
        NextState();
    } else if (!_waiting.empty() && !_isWaiting)
        Start(ShowNextFlowLater());
}

Task<> RewardState::ShowNextFlowLater() {
    {
        // The inner block ends the guard before ShowNextFlow runs; otherwise _isWaiting would
        // still be true there and no new wait could start.
        FlagGuard waiting(_isWaiting);
        co_await Until([this] { return _waiting.empty() || FindNextFlow() != _waiting.end(); });
    }
    ShowNextFlow();
}

/// The first that can be shown now: some have only their end left, which belongs home. None closes a story that is being read.
std::vector<RewardFlow>::iterator RewardState::FindNextFlow() {
    // _holdBack itself counts as one, so a count of 2 means that one handle is out. Handles and
    // the story window matter at home alone.
    if (!CanShow() || (IsAtHome() && (_holdBack.use_count() > 1 || _uiManager->IsOpen<StoryDialogWindow>())))
        return _waiting.end();
    // Away from home, a queue with one flow at ShowGachaShop and then one at ShowRewardsPanel
    // yields the second, though it came later.
    return std::ranges::find_if(
        _waiting, [this](const RewardFlow& flow) { return IsAtHome() || flow.Next != &RewardState::ShowGachaShop; });
}

/// Neither while a battle is asked for, loads or is fought, nor before home is there.
bool RewardState::CanShow() const {
    if (Active())
        return true;
    const HomeState* home = HomeState::Current();
    return home && !home->Loading() && !_gameStateManager->GetState<RaidSelectState>()->IsLoading();
}

/// What is left of a flow is shown when the player can see it. The battle that it came from is over by then.
void RewardState::PutBack(Step next) {
    RewardFlow flow = TakeFlow();
    flow.Next = next;
    flow.PopBreadcrumOnComplete = false;
    // Without Battle, NextState doesn't leave a battle a second time, and the reward panel offers
    // no repeat or next.
    flow.Battle = nullptr;
    _waiting.push_back(std::move(flow));
    ShowNextFlow();
}

/// Goes on with `next` when the player closes the panel. A battle that begins closes it too: then it is `again` after that.
template <class T> T* RewardState::Open(Step next, Step again) {
    T* panel = Reopen<T>();
    // One-shot, because a later flow may open the same panel again, and a lasting listener would
    // then run this flow's step too.
    panel->OnPanelClose.AddListenerOneShot([=, this] {
        if (!CanShow())
            return PutBack(again);
        if constexpr (requires { panel->GotoNextBattle(); })  // the next flow may use the same panel
            _flow->ChooseBattle(panel->GotoRepeatBattle(), panel->GotoNextBattle());
        (this->*next)();
    });
    return panel;
}

void RewardState::ShowPostCombat() {
    // Both result panels resume at ShowRewardsPanel, since PutBack clears the Battle that this
    // step reads.
    if (const auto start = _flow->StartParams; start && start->PvPMatchInfo)
        return Open<WinLosePanelPvP>(&RewardState::ShowRewardsPanel, &RewardState::ShowRewardsPanel)
            ->Init(_flow->BattleResult, start->PvPMatchInfo, _flow->Characters, *_flow->LeaderboardEntries,
                   _flow->Battle->_timeLimitSeconds, start->PvPSeasonalBeforeBattleRank,
                   start->PvPSeasonalCanEarnBannersFromBattles);
    int xpEarned = 0;
    // RewardPanel gives character XP no card, so its total is shown here: entries of 40 and 60
    // make 100. Saturating keeps a huge sum from overflowing the int.
    for (const LootData& loot : _flow->RewardsOfType(LootType::CharacterXP))
        AddSaturating(xpEarned, loot._amount);
    Open<WinLosePanel>(&RewardState::ShowRewardsPanel, &RewardState::ShowRewardsPanel)
        ->Init(_flow->Battle, _flow->BattleResult, _flow->Characters, xpEarned);
}

void RewardState::ShowRewardsPanel() {
    // A battle flow is built without a deep link, so _deeplink keeps the one from an earlier flow
    // and the cards can still show progress towards it.
    if (!_flow->Battle)
        _deeplink = _flow->DeepLink;
    if (!RewardUtility::CanDisplayReward(_flow->Rewards))
        return GoToNeedOrGreed();
    Open<RewardPanel>(&RewardState::GoToNeedOrGreed, &RewardState::ShowRewardsPanel)
        ->Initialize(_flow->Rewards, _flow->Characters, _deeplink, _flow->GetRepeatBattleData(false),
                     _flow->GetNextStageBattleData(false));
}

void RewardState::GoToNeedOrGreed() {
    if (_flow->RewardsOfType(LootType::Equipment).empty())
        return GoToSkinDuplicates();
    // Not twice: the gear is handed out while it is open.
    auto* panel = Open<NeedOrGreedPanel>(&RewardState::ShowGachaShop, &RewardState::ShowGachaShop);
    // Updates have been off since the flow began. This tutorial's condition is the open panel, so
    // they have to go on again while it is open.
    if (TutorialWaitsForNeedOrGreed())
        _tutorialManager->SetEnableTutorialUpdate(true);
    // Next comes before repeat here, the other way round from RewardPanel::Initialize; both are
    // battle pointers, so a swap would still compile.
    panel->Init(_flow->Rewards, _flow->Characters, _flow->GetNextStageBattleData(true), _flow->GetRepeatBattleData(true));
}

void RewardState::GoToSkinDuplicates() {
    if (_accountManager->FindDuplicateSkins().empty())
        return ShowGachaShop();
    Open<DuplicateSkinPanel>(&RewardState::ShowGachaShop, &RewardState::GoToSkinDuplicates);
}

/// From here on only home will do. After a battle its own flow leaves that out, but what had to wait doesn't.
void RewardState::ShowGachaShop() {
    // Away from home, a battle flow moves on towards LeaveBattle, which sees to its characters.
    // Other loot waits for home if LeadsHome finds new unlocks, an event or account XP in it, and
    // is finished if not.
    if (!IsAtHome())
        return _flow->Battle || !_flow->LeadsHome() ? NextState() : PutBack(&RewardState::ShowGachaShop);
    if (_waiting.empty())
        _tutorialManager->SetEnableTutorialUpdate(true);
    std::vector<LootData> characterLoot;
    if (!_flow->HaveCharacterRewards(characterLoot, true))
        return ShowEvent();
    // Takes *_flow by reference, so the reset has to come after it.
    DoGachaMoment(*_flow, characterLoot);
    _flow.reset();
    ShowNextFlow();
}

/// What waits is shown when all of them have been seen.
void RewardState::DoGachaMoment(const RewardFlow& flow, const std::vector<LootData>& characterLoot) {
    HomeState* home = HomeState::Current();
    if (!home)
        return;
    Screens::Store.Close(true);  // which one comes back to
    _uiManager->CloseAll(false);
    home->ChangeToRecruitState(flow.StoreEntryData);
    auto* hall = _uiManager->Get<GachaShopPanel>();
    if (characterLoot.empty())
        hall->DoAutoConsume(flow.StoreEntryData, flow.Rewards);
    else
        hall->ShowGachaMoment(characterLoot);
}

void RewardState::ShowEvent() {
    const ScheduledEventData* event =
        _flow->DisplayType() == RewardDisplayType::ShowEvent ? _flow->StoreEntryData->_hideIfEventActive.Data() : nullptr;
    if (!event || !Screens::OneEvent.IsBuilt())
        return GoToAccountLevelUp();
    Screens::OneEvent(event);
    Screens::Store.Close(false);
    _flow.reset();
    ShowNextFlow();
}

void RewardState::GoToAccountLevelUp() {
    const std::vector<LootData> xpLoot = _flow->RewardsOfType(LootType::AccountLevelXP);
    if (xpLoot.empty())
        return GoToMQChapterSwap();
    // If interrupted, it resumes at ShowGachaShop, the step that FindNextFlow holds until the
    // player is home, and comes down to this one again.
    Open<AccountLevelUpPanel>(&RewardState::GoToMQChapterSwap, &RewardState::ShowGachaShop)->Setup(xpLoot);
}

void RewardState::GoToMQChapterSwap() {
    if (auto* quests = _uiManager->Get<AchievementPanel>(); quests && quests->State() == PanelState::Open)
        quests->PlayChapterSwapMQ();
    NextState();
}

/// After a battle, whatever has waited for its end comes first. Loot that is shown over a screen leads nobody out of it.
void RewardState::NextState() {
    const RewardFlow flow = TakeFlow();
    // Say store loot arrived during the battle: the battle flow is set aside, the store loot is
    // shown, and ShowNextFlow then brings the battle flow back here. Its own RewardsCompleted is
    // raised on that second pass.
    if (flow.Battle && FindNextFlow() != _waiting.end())
        _battleFlow = flow;
    else {
        if (flow.Battle)
            LeaveBattle(flow);
        else if (flow.PopBreadcrumOnComplete && _breadCrumbManager->PeekNextBreadCrumb() && _uiManager->FullScreens().empty())
            GoBack();
        RewardsCompleted.Invoke();
    }
    ShowNextFlow();
}

void RewardState::LeaveBattle(const RewardFlow& flow) {
    // With the trail cleared, the breadcrumb branch below isn't taken and the last one goes home.
    if (!IsAtHome() && TutorialUtility::CallsHome())
        _breadCrumbManager->Clear();
    std::vector<LootData> characterRewards;
    // The order is the priority: boss defeat, characters, a chosen battle, the trail back, then
    // home. The action copies the flow and its loot, because it may run when NextState's local is
    // gone.
    if (flow.ShowsBossDefeat())
        GoToBossDefeat(flow.Battle);
    else if (!IsAtHome() && flow.HaveCharacterRewards(characterRewards, false))
        HomeState::EnterStateWithAction([this, flow, characterRewards] { DoGachaMoment(flow, characterRewards); });
    else if (flow.ChosenBattle)
        _gameStateManager->GetState<BattleBridgeState>()->LoadBattle(flow.ChosenBattle, flow.BattleResult->Characters(),
                                                                     *flow.StartParams);
    else if (_breadCrumbManager->PeekNextBreadCrumb())
        GoBack();
    else if (!IsAtHome())
        _gameStateManager->ChangeState<HomeState>();
}

void RewardState::GoToBossDefeat(BattleData* battle) {
    _breadCrumbManager->Clear();
    if (IsAtHome())
        return;
    _assetManager->ReleaseTag(AssetManager::TAG_BATTLE);
    HomeState::EnterStateWithAction([this, battle] { _uiManager->Open<BossDefeatedPanel>()->Init(battle); });
}

/// A screen of the home state waits until that is loaded.
void RewardState::GoBack() {
    const auto* panel = dynamic_cast<BreadcrumbPanel*>(_breadCrumbManager->PeekNextBreadCrumb().get());
    // Breadcrumbs that aren't panels, or that have OverrideState set, load directly; the others
    // need home to be there first.
    if (!panel || panel->OverrideState || IsAtHome())
        return void(_breadCrumbManager->LoadNextBreadcrumb());
    _assetManager->ReleaseTag(AssetManager::TAG_BATTLE);
    HomeState::EnterStateWithAction([this] { _breadCrumbManager->LoadNextBreadcrumb(); });
}

bool RewardState::IsAtHome() const { return HomeState::Current(); }
