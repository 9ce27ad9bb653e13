/*
 * Fills one achievement row with its text, progress, reward cards and buttons, and claims its
 * rewards. Init and InitMQ are the two ways in: each stores the achievement, chooses the cards and
 * ends in UpdateVisuals, so one of them must run before the row is redrawn or tapped. A claim
 * waits for the account manager, then hands the rewards to the reward state, or redraws the row if
 * it failed.
 */
#include "meta/achievements/AchievementItem.h"
#include "account/PlayerAccount.h"
#include "engine/animation/Animator.h"
#include "model/account/UserEventInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/costs/CurrencyData.h"
#include "model/data/ListUtility.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/modes/ExpeditionGlobalsData.h"
#include "rewards/RewardCard.h"
#include "rewards/RewardDetailsPanel.h"
#include "rewards/RewardState.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/goals/AchievementProgress.h"
#include "ui/goals/ClientAchievementUtility.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/IfThere.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"

FIELDS(AchievementItem, _title, _description, _progressSlider, _progressText, _selectionBackground, _normalBGColor,
       _selectedBGColor, _specialItemBG, _claimedItemDarkening, _rewardParent, _rewardParentAlliance, _rewardParentExpedition,
       _rewardMultieMoreGroup, _rewardMultieMoreText, _rewardMultieMoreGroupTopRight, _rewardMultieMoreTextTopRight,
       _claimedGroup, _claimButton, _detailsButton, _goButton, _storeButton, _animator)

static constexpr int MAIN_QUEST_CARDS = 3;

void AchievementItem::OnCreated() {
    _claimButton->OnClick.AddListener(this, &AchievementItem::OnClaimButton);
    _detailsButton->OnClick.AddListener(this, &AchievementItem::OnDetailsTap);
    _goButton->OnClick.AddListener(this, &AchievementItem::OnGoButton);
    if (_storeButton)
        _storeButton->OnClick.AddListener(this, &AchievementItem::OnStoreButton);
}

namespace {

/// What an ordinary row makes of all that its box may give.
struct Rewards {
    // These pointers lead into the list given to Arrange, which must outlive them.
    std::vector<const LootData*> Main;
    const LootData *Expedition = nullptr, *Alliance = nullptr;
};

Rewards Arrange(const std::vector<LootData>& possible) {
    // The currency of the first additional slot cost is what counts as expedition currency.
    // Without such costs the pointer is null and no loot matches it.
    const auto& slotCosts = Records().Get<ExpeditionGlobalsData>()->_additionalSlotCosts._costs;
    const StaticData* expeditionCurrency = slotCosts.empty() ? nullptr : slotCosts.front()._currency.Data();
    Rewards rewards;
    for (const LootData& loot : possible)
        if (!RewardUtility::CanDisplayReward(loot)) {
            // Loot that cannot be displayed is passed over here, except that the first alliance
            // currency is kept for its own place.
            if (!rewards.Alliance && loot._lootType == LootType::AllianceCurrency)
                rewards.Alliance = &loot;
        } else if (expeditionCurrency && loot._data.Data() == expeditionCurrency)
            rewards.Expedition = &loot;
        else
            rewards.Main.push_back(&loot);
    // False sorts before true, so the hard currency comes first and the rest follow by their UI
    // order. The sort is stable, so equals keep the order of the box.
    std::ranges::stable_sort(rewards.Main, {}, [](const LootData* loot) {
        return std::pair(loot->_data._guid != Records().Globals()->_hardCurrency._guid,
                         LootUtility::GetUISortOrderForLootType(loot->_lootType));
    });
    // Must follow the sort, which decides which of the two is second. It applies to exactly two
    // main rewards while the expedition place is still free.
    if (!rewards.Expedition && rewards.Main.size() == 2 && rewards.Main[1]->_lootType == LootType::Currency)
        rewards.Expedition = ListUtility::TakeLast(rewards.Main);
    // If the box may give anything, the main place is filled: from the expedition place, else from
    // the alliance place, else with the first loot, even one passed over above. The exchange
    // empties the side place, so the same loot does not appear twice.
    if (rewards.Main.empty() && !possible.empty())
        rewards.Main = {rewards.Expedition ? std::exchange(rewards.Expedition, nullptr)
                        : rewards.Alliance ? std::exchange(rewards.Alliance, nullptr)
                                           : &possible.front()};
    return rewards;
}

/// The holder's card stays if it is of the right kind. Nothing without loot, or for loot that has no card.
RewardCard* ShowCard(Object* holder, const LootData* loot) {
    // The expedition and alliance holders are optional, so a row may lack them.
    if (!holder)
        return nullptr;
    RewardCard* card = holder->GetInChildren<RewardCard>(true);
    if (card && loot && card->Loot()._lootType == loot->_lootType && !RewardUtility::IsHidden(*loot))
        card->Initialize(*loot, nullptr);
    else {
        // Clears the holder before a new card is made, and also when there is no loot, so that no
        // old card is left behind.
        holder->DestroyChildren();
        card = loot ? RewardUtility::GetRewardCard(*loot, holder, AspectRatioFitterType::AspectRatioFitter, true) : nullptr;
    }
    holder->SetActive(card);
    return card;
}

}  // namespace

// The tap setting reaches the main card alone. Init passes false and InitMQ passes true.
void AchievementItem::ShowCards(const LootData* main, const LootData* expedition, const LootData* alliance, bool mainTakesTaps) {
    if (RewardCard* card = ShowCard(_rewardParent.Get(), main))
        card->AllowTap(mainTakesTaps);
    ShowCard(_rewardParentExpedition.Get(), expedition);
    ShowCard(_rewardParentAlliance.Get(), alliance);
}

void AchievementItem::Init(const ::AchievementData* achievementData) {
    _achievementData = achievementData;
    std::vector<LootData> possible = LootUtility::AllPossibleLoot(achievementData->_loot, true, false);
    std::ranges::move(LootUtility::AllPossibleEventLoot(achievementData->_loot, PlayerAccount(), Records(), nullptr, true, false),
                      std::back_inserter(possible));
    // The list must be complete by now: the result points into it, and adding more could move its
    // entries.
    const Rewards rewards = Arrange(possible);
    // Outside an alliance the alliance place stays empty. Alliance currency that Arrange moved to
    // the main place is still shown there.
    ShowCards(rewards.Main.empty() ? nullptr : rewards.Main.front(), rewards.Expedition,
              ServiceLocator::Get<AccountManager>()->IsInAlliance() ? rewards.Alliance : nullptr, false);
    IfThere::Show(_rewardMultieMoreGroup, rewards.Main.size() > 1);
    // Three main rewards give "+2", the number behind the one card shown. With one or none the
    // group is switched off above.
    IfThere::SetText(_rewardMultieMoreText, Format("+{0}", int(rewards.Main.size()) - 1));
    _detailsButton->SetActive(true);
    UpdateVisuals();
}

void AchievementItem::InitMQ(const ::AchievementData* achievementData) {
    _achievementData = achievementData;
    std::vector<LootData> rewards = LootUtility::AllPossibleLoot(achievementData->_loot, true, false);
    // From here on the last loot of the box comes first and gets the main place.
    std::ranges::reverse(rewards);
    // Gives null past the end, which ShowCard treats as an empty place; with two rewards, at(2) is
    // null.
    auto at = [&](size_t index) { return index < rewards.size() ? &rewards[index] : nullptr; };
    ShowCards(at(0), at(1), at(2), true);
    // Five rewards give 2 and the text "+2". With one reward this is -2, and the group stays off.
    const int more = int(rewards.size()) - MAIN_QUEST_CARDS;
    IfThere::Show(_rewardMultieMoreGroup, false);
    _rewardMultieMoreGroupTopRight->SetActive(more > 0);
    _rewardMultieMoreTextTopRight->SetText(Format("+{0}", more));
    // Details are offered when the three cards cannot show everything, or when there is no reward
    // to show.
    _detailsButton->SetActive(more > 0 || rewards.empty());
    _specialItemBG->SetActive(LootUtility::HasPremiumCurrency(rewards));
    UpdateVisuals();
}

static std::string TitleOf(const AchievementData& achievement) {
    const AchievementGroupData* group = achievement._achievementGroup;
    if (!group)
        return achievement._title;
    const auto& steps = group->_achievements.list;
    // The place within the group becomes a prefix: the second of five steps reads "[2/5] " before
    // its title. An achievement that its group does not list keeps the plain title.
    const auto step = std::ranges::find(steps, &achievement, &AchievementDataReference::Data);
    return step == steps.end() ? achievement._title
                               : Format("[{0}/{1}] ", int(step - steps.begin()) + 1, int(steps.size())) + achievement._title;
}

void AchievementItem::UpdateVisuals() {
    const ::AchievementData& data = *_achievementData;
    const AchievementProgress progress(data);
    // Finished goals are not enough by themselves; the claim must also be allowed by now.
    const bool isReady = progress.IsReady && AchievementUtility::CanBeClaimedYet(PlayerAccount(), &data);
    _title->SetText(TitleOf(data));
    progress.Show(*_description, *_progressSlider, *_progressText);
    _claimButton->SetInteractable(isReady);
    // The claim button stays visible but disabled while the goals are unfinished, and gives way to
    // the claimed group afterwards. The go button appears just in the time before the claim is
    // possible.
    _claimButton->SetActive(!progress.IsClaimed);
    _claimedGroup->SetActive(progress.IsClaimed);
    _claimedItemDarkening->SetActive(progress.IsClaimed);
    _goButton->SetActive(!isReady && !progress.IsClaimed && ClientAchievementUtility::CanDisplayGoButton(&data));
}

void AchievementItem::SelectAchievement(bool enable) {
    IfThere::SetColor(_selectionBackground, enable ? _normalBGColor : _selectedBGColor);
}

void AchievementItem::SetBattlePassBackPremiumLock(bool isNormal, bool isPremiumUnlocked) {
    // Both conditions are needed: a normal row is never locked, whatever the premium state.
    const bool isLocked = !isNormal && !isPremiumUnlocked;
    IfThere::Show(_storeButton, isLocked);
    if (_animator)
        _animator->SetBool("locked", isLocked);
}

Task<> AchievementItem::ClaimAchievement() {
    _claimButton->SetInteractable(false);  // until its screen draws it anew
    WaitingGuard waiting;
    const auto rewards = co_await ServiceLocator::Get<AccountManager>()->CollectAchievement(_achievementData->_guid, false);
    if (!rewards) {
        // The row may have been destroyed during the wait, so its widgets are touched only if it
        // still exists. Redrawing enables the claim button again if the achievement is still
        // ready.
        if (!IsDestroyed())
            UpdateVisuals();
        co_return;
    }
    if (_testMQChapterSwitchMethod)  // first: rewards without a card end at once
        _testMQChapterSwitchMethod();
    ServiceLocator::Get<GameStateManager>()->GetState<RewardState>()->EnterState(*rewards, {}, {}, false);
}

void AchievementItem::OnGoButton() { ClientAchievementUtility::AchievementDeepLink(_achievementData); }

void AchievementItem::OnDetailsTap() {
    Reopen<RewardDetailsPanel>()->Initialize(_achievementData->_loot, "", true, true, false, "Rewards");
}

void AchievementItem::OnStoreButton() {
    const auto pass = ScheduledEventUtility::GetActiveEventByLabel(PlayerAccount(), ScheduledEventLabel::BattlePass);
    // With no active battle pass, or no record of its event, the store entry opened below is null.
    const auto* event = pass ? Records().Get<ScheduledEventData>(pass->EventId) : nullptr;
    Screens::StoreEntry(event ? ClientScheduledEventUtility::GetSpecialStoreEntryDataIfEventActive(event, PlayerAccount())
                              : nullptr);
}
