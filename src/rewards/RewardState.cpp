#include "rewards/RewardState.h"
#include "account/AccountManager.h"
#include "assets/AssetManager.h"
#include "battle/session/BattleBridgeState.h"
#include "battle_hud/panels/BossDefeatedPanel.h"
#include "battle_hud/results/WinLosePanel.h"
#include "characters/roster/DuplicateSkinPanel.h"
#include "meta/achievements/AchievementPanel.h"
#include "meta/home/HomeState.h"
#include "model/battle/BattleData.h"
#include "model/battle/BattleUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/costs/CostUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/loot/LootUtility.h"
#include "model/net/BattleResult.h"
#include "model/store/StoreEntryData.h"
#include "model/story/TutorialData.h"
#include "rewards/AccountLevelUpPanel.h"
#include "rewards/NeedOrGreedPanel.h"
#include "rewards/RewardPanel.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "tutorials/TutorialManager.h"
#include "tutorials/TutorialUtility.h"
#include "ui/BreadcrumbManager.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"

static RewardDisplayType DisplayTypeOf(const StoreEntryData* entry) {
    return entry ? entry->_rewardDisplayType : RewardDisplayType::Default;
}

static bool TutorialWaitsForNeedOrGreed() {
    const TutorialData* tutorial = TutorialUtility::Available();
    return tutorial && std::ranges::any_of(tutorial->_conditions, [](const TutorialCondition& condition) {
               return condition._tutorialConditionType == TutorialConditionType::PanelOpen &&
                      condition._panelReference == UIPanelReference::NeedOrGreedPanel;
           });
}

static bool TutorialCallsHome() {
    const TutorialData* tutorial = TutorialUtility::Available();
    return tutorial && tutorial->_forceHomeStateAndCloseUI;
}

void RewardState::EnterState(const std::vector<LootData>& rewards, std::vector<Shared<Character>> characters,
                             Shared<DeepLinkReward> deeplink, bool popBreadcrumbOnComplete) {
    ForgetBattle();
    _popBreadcrumOnComplete = popBreadcrumbOnComplete;
    _rewards = LootUtility::AggregateLoot(rewards);
    _characters = std::move(characters);
    _deeplink = std::move(deeplink);
    _storeEntryData = nullptr;
    BeginFlow();
    ShowRewardsPanel();
}

void RewardState::EnterState(BattleData* battle, Shared<BattleResult> battleResult, Shared<BattleStartParameters> startParams,
                             const std::vector<LeaderboardEntry>&, bool firstWinForThisBattle) {
    _popBreadcrumOnComplete = true;
    _rewards = LootUtility::AggregateLoot(battleResult->Rewards);
    _characters = battleResult->Characters();
    _storeEntryData = nullptr;
    _battle = battle;
    _battleResult = std::move(battleResult);
    _startParams = std::move(startParams);
    _skipStars = false;
    _firstWinForThisBattle = firstWinForThisBattle;
    _gameStateManager->ChangeState(this);
}

void RewardState::EnterState(const StoreEntryData* storeEntryData, const std::vector<LootData>& rewards) {
    ForgetBattle();
    _popBreadcrumOnComplete = true;
    _rewards = LootUtility::AggregateLoot(rewards);
    _characters.clear();
    _deeplink = nullptr;
    _storeEntryData = storeEntryData;
    BeginFlow();
    ShowRewardsPanel();
}

void RewardState::ForgetBattle() {
    _battle = nullptr;
    _battleResult = nullptr;
    _startParams = nullptr;
    _skipStars = true;
    _firstWinForThisBattle = false;
}

void RewardState::BeginFlow() {
    _showedRewardPanel = _showedNeedOrGreed = false;
    _tutorialManager->SetEnableTutorialUpdate(false);
}

void RewardState::Enter() {
    Log::Debug("enter reward state");
    BeginFlow();
    if (!_skipStars)
        ShowPostCombat();
    else if (DisplayTypeOf(_storeEntryData) == RewardDisplayType::SilentAutoConsumeGachaScrolls)
        ShowGachaShop();
    else if (DisplayTypeOf(_storeEntryData) == RewardDisplayType::ShowEvent)
        ShowEvent();
    else
        ShowRewardsPanel();
}

void RewardState::Exit() { _assetManager->ReleaseTag(AssetManager::TAG_BATTLE); }

void RewardState::ShowPostCombat() {
    // Not built yet: the arena's own result panel, which also takes the match, the ranks and the leaderboard's entries.
    int xpEarned = 0;
    for (const LootData& loot : RewardsOfType(LootType::CharacterXP))
        AddSaturating(xpEarned, loot._amount);
    auto* panel = Reopen<WinLosePanel>();
    panel->Init(_battle, _battleResult, _characters, xpEarned);
    panel->OnPanelClose.AddListenerOneShot(this, &RewardState::ShowRewardsPanel);
}

void RewardState::ShowRewardsPanel() {
    _rewardsInProgress = true;
    if (!RewardUtility::CanDisplayReward(_rewards))
        return GoToNeedOrGreed();
    _showedRewardPanel = true;
    auto* panel = Reopen<RewardPanel>();
    panel->Initialize(_rewards, _characters, _deeplink, GetRepeatBattleData(false), GetNextStageBattleData(false));
    panel->OnPanelClose.AddListenerOneShot(this, &RewardState::GoToNeedOrGreed);
}

void RewardState::GoToNeedOrGreed() {
    if (RewardsOfType(LootType::Equipment).empty())
        return GoToSkinDuplicates();
    _showedNeedOrGreed = true;
    auto* panel = Reopen<NeedOrGreedPanel>();
    if (TutorialWaitsForNeedOrGreed())
        _tutorialManager->SetEnableTutorialUpdate(true);
    panel->OnPanelClose.AddListenerOneShot(this, &RewardState::ShowGachaShop);
    panel->Init(_rewards, _characters, GetNextStageBattleData(true), GetRepeatBattleData(true));
}

void RewardState::GoToSkinDuplicates() {
    if (_accountManager->FindDuplicateSkins().empty())
        return ShowGachaShop();
    Reopen<DuplicateSkinPanel>()->OnPanelClose.AddListenerOneShot(this, &RewardState::ShowGachaShop);
}

void RewardState::ShowGachaShop() {
    if (!IsAtHome())
        return NextState();
    _tutorialManager->SetEnableTutorialUpdate(true);
    std::vector<LootData> characterLoot;
    if (!HaveCharacterRewards(characterLoot, true))
        return ShowEvent();
    DoGachaMoment(characterLoot);
    _rewardsInProgress = false;
}

void RewardState::DoGachaMoment(const std::vector<LootData>&) {
    if (!IsAtHome())
        return;
    _uiManager->CloseAll(false);
    // Not built yet: the store is closed with history first; the hall selects _storeEntryData, and shows the characters
    // (ShowGachaMoment) or, without any, uses up the scrolls (DoAutoConsume).
    Screens::Recruit();
}

void RewardState::ShowEvent() {
    if (DisplayTypeOf(_storeEntryData) != RewardDisplayType::ShowEvent)
        return GoToAccountLevelUp();
    // Not built yet: the panel of the entry's _hideIfEventActive opens, and the store closes without history.
    _rewardsInProgress = false;
}

void RewardState::GoToAccountLevelUp() {
    const std::vector<LootData> xpLoot = RewardsOfType(LootType::AccountLevelXP);
    if (xpLoot.empty())
        return GoToMQChapterSwap();
    auto* panel = Reopen<AccountLevelUpPanel>();
    panel->Setup(xpLoot);
    panel->OnPanelClose.AddListenerOneShot(this, &RewardState::GoToMQChapterSwap);
}

void RewardState::GoToMQChapterSwap() {
    if (auto* quests = _uiManager->Get<AchievementPanel>(); quests && quests->State() == PanelState::Open)
        quests->PlayChapterSwapMQ();
    NextState();
}

void RewardState::NextState() {
    _rewardsInProgress = false;
    if (!IsAtHome() && TutorialCallsHome())
        _breadCrumbManager->Clear();
    std::vector<LootData> characterRewards;
    if (ShowsBossDefeat())
        GoToBossDefeat();
    else if (!IsAtHome() && HaveCharacterRewards(characterRewards, false))
        HomeState::EnterStateWithAction([this, characterRewards] { DoGachaMoment(characterRewards); });
    else if (BattleData* battle = ChosenBattle())
        _gameStateManager->GetState<BattleBridgeState>()->LoadBattle(battle, _battleResult->Characters(), *_startParams);
    else if (_popBreadcrumOnComplete && _breadCrumbManager->PeekNextBreadCrumb())
        GoBack();
    else if (!IsAtHome())
        _gameStateManager->ChangeState<HomeState>();
    RewardsCompleted.Invoke();
}

BattleData* RewardState::ChosenBattle() const {
    auto chosenOn = [this](const auto* panel) -> BattleData* {
        if (panel->GotoRepeatBattle())
            return _battle;
        return panel->GotoNextBattle() ? GetNextBattleData(_battle) : nullptr;
    };
    if (_showedNeedOrGreed)
        return chosenOn(_uiManager->Get<NeedOrGreedPanel>());
    return _showedRewardPanel ? chosenOn(_uiManager->Get<RewardPanel>()) : nullptr;
}

void RewardState::GoToBossDefeat() {
    _breadCrumbManager->Clear();
    if (IsAtHome())
        return;
    _assetManager->ReleaseTag(AssetManager::TAG_BATTLE);
    HomeState::EnterStateWithAction([this] { LoadBossDefeatPanel(); });
}

void RewardState::LoadBossDefeatPanel() { _uiManager->Open<BossDefeatedPanel>()->Init(_battle); }

/// A screen of the home state waits until that is loaded.
void RewardState::GoBack() {
    const auto* panel = dynamic_cast<BreadcrumbPanel*>(_breadCrumbManager->PeekNextBreadCrumb().get());
    if (!panel || panel->OverrideState || IsAtHome())
        return void(_breadCrumbManager->LoadNextBreadcrumb());
    _assetManager->ReleaseTag(AssetManager::TAG_BATTLE);
    HomeState::EnterStateWithAction([this] { _breadCrumbManager->LoadNextBreadcrumb(); });
}

bool RewardState::IsAtHome() const { return dynamic_cast<HomeState*>(_gameStateManager->CurrentState()); }

bool RewardState::ShowsBossDefeat() const { return _battle && _battle->_showMainQuestOnFirstWin && _firstWinForThisBattle; }

std::vector<LootData> RewardState::RewardsOfType(LootType type) const {
    std::vector<LootData> found;
    std::ranges::copy_if(_rewards, std::back_inserter(found), [&](const LootData& loot) { return loot._lootType == type; });
    return found;
}

bool RewardState::HaveCharacterRewards(std::vector<LootData>& characterLoot, bool newUnlocksOnly) const {
    characterLoot.clear();
    if (!Screens::Recruit.IsBuilt())  // or every drop of shards would leave for a hall that isn't there
        return false;
    if (auto type = DisplayTypeOf(_storeEntryData); type != RewardDisplayType::Default && type != RewardDisplayType::ShowEvent)
        return true;
    for (const LootData& loot : _rewards) {
        if (loot._allianceGift || !loot._data.Data())
            continue;
        const auto* currency = dynamic_cast<CurrencyData*>(loot._data.Data());
        if (loot._lootType == LootType::Currency && currency && currency->_autoConsumeAfterRewards) {
            characterLoot.clear();
            return true;
        }
        const bool isOfCharacter = loot._lootType == LootType::Character || loot._lootType == LootType::CharacterShards;
        if (isOfCharacter && _accountManager->GetCharacterByUnitID(loot._data._guid, true) &&
            (!newUnlocksOnly || _accountManager->PendingCharacterUnlocks().contains(loot._data._guid)))
            characterLoot.push_back(loot);
    }
    return !characterLoot.empty();
}

bool RewardState::CanTransitionToCombat(bool isNeedOrGreedPanel) const {
    if (!_battle || (!isNeedOrGreedPanel && !RewardsOfType(LootType::Equipment).empty()))
        return false;
    std::vector<LootData> characterLoot;
    return !HaveCharacterRewards(characterLoot, false) && !ShowsBossDefeat() && !TutorialCallsHome();
}

BattleData* RewardState::GetRepeatBattleData(bool isNeedOrGreedPanel) const {
    const UserAccount& account = *_accountManager->UserAccount();
    if (!CanTransitionToCombat(isNeedOrGreedPanel) || !CampaignUtility::IsBattleComplete(account, _battle))
        return nullptr;
    const BattleType type = BattleUtility::GetBattleType(_battle);
    const bool canBeRepeated = type == BattleType::Campaign || type == BattleType::DailyDungeon;
    return canBeRepeated && CostUtility::CanAfford(account, _battle->_cost) ? _battle : nullptr;
}

BattleData* RewardState::GetNextStageBattleData(bool isNeedOrGreedPanel) const {
    const UserAccount& account = *_accountManager->UserAccount();
    if (!CanTransitionToCombat(isNeedOrGreedPanel) || !CampaignUtility::IsBattleComplete(account, _battle))
        return nullptr;
    BattleData* next = GetNextBattleData(_battle);
    if (!next || CampaignUtility::IsBattleLocked(account, next) || !CampaignUtility::MeetsBattleRequirements(account, next))
        return nullptr;
    const bool takesSameSquads = std::ranges::equal(next->_squadSizes, _battle->_squadSizes) &&
                                 !next->_useCharacterRestrictions && next->_npcCharacters.empty();
    return takesSameSquads ? next : nullptr;
}

BattleData* RewardState::GetNextBattleData(const BattleData* battle) {
    if (!CampaignUtility::GetCampaignForBattle(battle))
        return nullptr;
    const auto& battles = CampaignUtility::GetWorldForBattle(battle)->_battles;
    for (size_t i = 0; i + 1 < battles.size(); i++)
        if (battles[i].Data() == battle)
            return battles[i + 1];
    return nullptr;
}
