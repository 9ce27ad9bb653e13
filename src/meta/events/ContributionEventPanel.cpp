/*
 * Runs the screen of an event in which players hand in a currency to move through tiers of levels
 * and claim prizes. Initialize takes the event, draws what depends on its data and then calls
 * Redraw for what depends on the account. Redraw turns the account's record into a Progress, from
 * which the bar, the milestones and the next reward are drawn. Contributing and claiming are
 * coroutines that show their loot themselves, while the numbers follow when the account signals a
 * change. Initialize has to come before any button is used, since the handlers read _eventData
 * unchecked.
 */
#include "meta/events/ContributionEventPanel.h"
#include "account/PlayerAccount.h"
#include "meta/events/AchievementEventPanel.h"
#include "meta/events/ContributionEventRewardListItem.h"
#include "meta/events/ContributionMilestone.h"
#include "model/account/UserEventInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/loot/LootUtility.h"
#include "rewards/RewardState.h"
#include "rewards/RewardUtility.h"
#include "services/GameStateManager.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/Breadcrumb.h"
#include "ui/controls/ImageFillHelper.h"
#include "ui/FillRows.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Reopen.h"
#include "ui/Screens.h"

FIELDS(ContributionEventPanel, _title, _titleSprite, _closeButtons, _descrition, _timerText, _eventStoreButton, _allRewardsButton,
       _bgImage, _bgGradient, _claimText, _claimButton, _claimRewardListParent, _nothingToClaimGroup, _nextRewardItem,
       _contributionAmount, _contributionCurrencyIcon, _contributionButton, _achievementLinkButton, _contributionRewardIcon,
       _contributionRewardAmount, _contributeDescription, _progressBar, _treasures, _eventContributionAmount,
       _eventContributionLevel, _progressBarImages, _decoImage, _allRewardsGroup, _allRewardsCloseButtons, _allRewardsListItems)

struct ContributionEventPanel::Progress {
    // Turns the stored counters into values that are valid as indices. With 3 tiers and
    // CurrentTier 3, Tier is 2 and IsComplete is true. Without tiers, Tier is 0, Levels is empty
    // and the event counts as complete. The inner max keeps the upper bound of clamp from falling
    // below the lower one.
    Progress(const WorldEventContributionTierDataList& tiers, const WorldContributionInfo& info)
        : Tiers(int(tiers.List.size()))
        , Tier(std::clamp(info.CurrentTier, 0, std::max(Tiers - 1, 0)))
        , IsComplete(info.CurrentTier >= Tiers) {
        if (Tiers > 0)
            Levels = tiers.List[size_t(Tier)]._contributionLevels;
        const int last = std::max(int(Levels.size()) - 1, 0);
        // A complete event stands on the last level of its last tier, so that the bar is full.
        Level = IsComplete ? last : std::clamp(info.CurrentContributionLevel, 0, last);
        const int needed = Levels.empty() ? 0 : Levels[size_t(Level)]._contributionAmountRequired;
        // A level that requires nothing counts as full, which also avoids dividing by zero.
        Within = IsComplete || needed <= 0 ? 1 : float(info.CurrentLevelContributions) / float(needed);
    }
    // Each level takes an equal part of the bar, whatever it costs. On level 1 of 4 with 30 of 120
    // given, (1 + 0.25) / 4 fills 0.3125. When complete, (3 + 1) / 4 fills it all.
    float Share() const { return Levels.empty() ? 0 : (float(Level) + Within) / float(Levels.size()); }
    bool IsReached(int level) const { return IsComplete || level < Level; }

    // Tiers has to be declared before Tier, whose initializer reads it.
    int Tiers, Tier, Level = 0;
    bool IsComplete;
    float Within = 0;  // of the level
    // A view into the event's data, not a copy, so a Progress is meant to last no longer than the
    // redraw that builds it.
    std::span<const WorldEventContributionLevelData> Levels;
};

void ContributionEventPanel::Init() {
    Panel::Init();
    AllowBreadcrumb = true;
    for (const Ref<Button>& button : _closeButtons)
        button->OnClick.AddListener(this, &Panel::Back);
    for (const Ref<Button>& button : _allRewardsCloseButtons)
        button->OnClick.AddListener(this, &ContributionEventPanel::CloseRewardsPanel);
    // The panel can be open before Initialize has given it an event, hence both checks.
    _accountManager->OnUserAccountAnythingUpdated.AddListener(this, [this] {
        if (State() == PanelState::Open && _eventData)
            Redraw();
    });
    _contributionButton->OnClick.AddListener(this, [this] { Start(ContributeToEvent()); });
    _claimButton->OnClick.AddListener(this, [this] { Start(ClaimContributeEventRewards()); });
    _allRewardsButton->OnClick.AddListener(this, &ContributionEventPanel::OnOpenRewardsPanel);
    _eventStoreButton->OnClick.AddListener(this, &ContributionEventPanel::OnOpenStorePanel);
    _achievementLinkButton->OnClick.AddListener(this, &ContributionEventPanel::OnOpenAchievementsPanel);
}

std::shared_ptr<Breadcrumb> ContributionEventPanel::BreadCrumb() {
    // The event is captured by value, because the same panel may show another one by the time the
    // breadcrumb is followed.
    return std::make_shared<BreadcrumbPanel>(this, [this, event = _eventData] { Initialize(event); });
}

void ContributionEventPanel::Initialize(const ScheduledEventData* eventData) {
    _allRewardsGroup->SetActive(false);
    _eventData = eventData;
    _accountManager->SaveEventViewed(eventData->_guid);
    // The coroutines below switch these off while they wait, so a newly shown event starts with
    // both usable.
    _contributionButton->SetInteractable(true);
    _claimButton->SetInteractable(true);
    ShowLook();
    // With nothing to hand in or claim and the event not complete, the account may be out of date,
    // so it is fetched again. The listener in Init ignores Redraw's result, so a refresh doesn't
    // set off another.
    if (Redraw())
        Start(_accountManager->RefreshAccount());
}

void ContributionEventPanel::ShowLook() {
    _title->SetText(_eventData->_panelTitleName);
    _titleSprite->SetColor(_eventData->_panelHeaderColor);
    _descrition->SetText(_eventData->_helpTextShort);
    _bgImage->SetSprite(_eventData->_panelBGImageAsset);
    if (const Gradient& gradient = _eventData->_panelBGGradient; !gradient.Keys.empty())
        _bgGradient->SetInk({gradient.Evaluate(0), gradient.Evaluate(1)});
    _decoImage->SetActive(_eventData->_panelBannerImageAsset.HasPath());
    _decoImage->SetSprite(_eventData->_panelBannerImageAsset);
    for (const Ref<Image>& image : _progressBarImages)
        image->SetSprite(_eventData->_contributionTiers.PanelProgressMeterSprite);
    _progressBar->SetRemapRange(_eventData->_contributionTiers.PanelProgressFillRange);
    _contributeDescription->SetText(_eventData->_contributionTiers.ContributionBoxHelpText);
    // Hidden when no store is found, so OnOpenStorePanel isn't offered without one.
    _eventStoreButton->SetActive(GetEventStore() != nullptr);
}

bool ContributionEventPanel::Redraw() {
    const Shared<UserEvent> own = ScheduledEventUtility::GetActiveEvent(_eventData, PlayerAccount());
    const bool isKnown = own && own->WorldEvent;  // it may have ended for him, and the next frame goes back
    // Gives the reference below something to bind to when there is no record. The screen then
    // shows the start of the first tier and a total of 0.
    static const WorldContributionInfo UNKNOWN;
    const WorldContributionInfo& info = isKnown ? own->WorldEvent->ContributionInfo : UNKNOWN;
    const Progress progress(_eventData->_contributionTiers, info);
    ShowProgress(progress, info.TotalContributions);
    // Both are called before their results are combined. Inside the condition, && would skip
    // ShowPrizes whenever he owns something, and the prizes would go stale.
    const bool ownsAny = ShowOwned(), canClaim = ShowPrizes(progress);
    return !ownsAny && !canClaim && !progress.IsComplete;
}

bool ContributionEventPanel::ShowOwned() {
    const int owned = ScheduledEventUtility::ContributionAmountOwned(PlayerAccount(), _eventData);
    const CurrencyData *brought = _eventData->_contributionCurrency, *given = _eventData->_contributionRewardCurrency;
    _contributionAmount->SetText(NumberText(owned, "N0"));
    // Either currency may be null, and an empty reference then stands in for its icon.
    _contributionCurrencyIcon->SetSprite(brought ? brought->_iconAsset : AssetReference());
    _contributionRewardIcon->SetActive(owned > 0);
    _contributionRewardIcon->SetSprite(given ? given->_iconAsset : AssetReference());
    _contributionRewardAmount->SetText(NumberText(owned, "N0"));
    _contributionButton->SetActive(owned > 0);
    // Takes the place of the contribute button: with nothing to hand in, he is led to the linked
    // achievements, if there are any.
    _achievementLinkButton->SetActive(owned < 1 && _eventData->_contributionTiers.LinkedAchievementEvent);
    return owned > 0;
}

bool ContributionEventPanel::ShowPrizes(const Progress& progress) {
    std::vector<LootBoxData*> boxes;
    const int count = ScheduledEventUtility::ContributionRewardsToClaim(PlayerAccount(), _eventData, boxes);
    // The cards are built anew on each redraw, so the old ones have to go or they would pile up.
    _claimRewardListParent->DestroyChildren();
    for (const LootBoxData* box : boxes)
        for (const LootData& loot : LootUtility::AllPossibleLoot(box, false, false))
            if (RewardCard* card = RewardUtility::GetRewardCard(loot, _claimRewardListParent.Get()))
                card->AllowTap(false);
    _claimText->SetText(count > 0 ? Format("You have {0} prize levels to claim!", count) : "");
    _claimButton->SetActive(count > 0);
    _nothingToClaimGroup->SetActive(count < 1);
    _nextRewardItem->SetActive(!progress.IsComplete);
    // An event can be incomplete and still have a tier without levels, and then there is no reward
    // to set up. The last argument says whether the prize is reached, as in OnOpenRewardsPanel.
    if (!progress.IsComplete && !progress.Levels.empty())
        _nextRewardItem->Setup(*_eventData, progress.Level, progress.Tier, false);
    return count > 0;
}

void ContributionEventPanel::ShowProgress(const Progress& progress, int total) {
    _progressBar->SetFill(progress.Share());
    // The counter lives in the lambda and relies on the rows being filled in order. At level 2,
    // milestones 0 and 1 show as reached.
    FillRows(_treasures, progress.Levels, [&, i = 0](ContributionMilestone& treasure, const auto& level) mutable {
        treasure.Show(level._progressGraphic, progress.IsReached(i++));
    });
    _eventContributionLevel->SetText(
        Format("Current Level: {0:N0} / {1:N0}", std::min(progress.Tier + 1, progress.Tiers), progress.Tiers));
    _eventContributionAmount->SetText(NumberText(total, "N0"));
}

void ContributionEventPanel::OnFrame() {
    // ShowTimeLeft also writes the timer, so it comes last, after the checks that there is an open
    // panel and an event.
    if (State() == PanelState::Open && _eventData && !ClientScheduledEventUtility::ShowTimeLeft(_eventData, *_timerText))
        Back();
}

/// He may be elsewhere by now.
void ContributionEventPanel::ShowGain(const std::optional<std::vector<LootData>>& loot) const {
    if (loot && !loot->empty())
        _gameStateManager->GetState<RewardState>()->EnterState(*loot, {}, {}, false);
}

Task<> ContributionEventPanel::ContributeToEvent() {
    _contributionButton->SetInteractable(false);
    // Declared outside the block so that the loot outlives the guard, which is released before the
    // reward screen opens.
    std::optional<std::vector<LootData>> gain;
    {
        WaitingGuard waiting;  // nobody comes back and hands in the same again
        gain = co_await _accountManager->ContributeWorldEvent(_eventData);
    }
    ShowGain(gain);
    // Reached whether or not the reply brought loot, so he can try again after a failure.
    _contributionButton->SetInteractable(true);
}

Task<> ContributionEventPanel::ClaimContributeEventRewards() {
    // The same order as in ContributeToEvent: button off, wait under the guard, show the loot,
    // button on.
    _claimButton->SetInteractable(false);
    std::optional<std::vector<LootData>> gain;
    {
        WaitingGuard waiting;
        gain = co_await _accountManager->ClaimContributeEventRewards(_eventData);
    }
    ShowGain(gain);
    _claimButton->SetInteractable(true);
}

void ContributionEventPanel::OnOpenRewardsPanel() {
    struct Prize {
        int Tier, Level;
    };
    // Tiers and levels are flattened into one list, as FillRows takes a single range: tiers of 2
    // and 3 levels give 5 rows.
    std::vector<Prize> prizes;
    const auto& tiers = _eventData->_contributionTiers.List;
    for (int tier = 0; tier < std::ssize(tiers); tier++)
        for (int level = 0; level < std::ssize(tiers[size_t(tier)]._contributionLevels); level++)
            prizes.push_back({tier, level});
    const Shared<UserEvent> own = ScheduledEventUtility::GetActiveEvent(_eventData, PlayerAccount());
    // Without a record the total is 0, and the list still opens to show what could be won.
    const int total = own && own->WorldEvent ? own->WorldEvent->ContributionInfo.TotalContributions : 0;
    _allRewardsGroup->SetActive(true);
    FillRows(_allRewardsListItems, prizes, [&](ContributionEventRewardListItem& row, const Prize& prize) {
        // A prize counts as reached when the sum up to its level is no more than the total: 300 of
        // 300 is enough.
        row.Setup(*_eventData, prize.Level, prize.Tier,
                  ContributionEventRewardListItem::GetSumOfLevels(*_eventData, prize.Tier, prize.Level) <= total);
    });
}

void ContributionEventPanel::CloseRewardsPanel() { _allRewardsGroup->SetActive(false); }

void ContributionEventPanel::OnOpenStorePanel() {
    Close(true);
    Screens::StoreTab(GetEventStore());
}

void ContributionEventPanel::OnOpenAchievementsPanel() {
    // Read before Close and kept in a local, so the panel's own state isn't needed afterwards.
    const ScheduledEventData* linked = _eventData->_contributionTiers.LinkedAchievementEvent;
    if (!linked)
        return;
    Close(false);
    Reopen<AchievementEventPanel>()->Initialize(linked);
}

/// Its own, its linked event's, or that of any other event that runs.
const RotatingStoreData* ContributionEventPanel::GetEventStore() const {
    // The order is the priority, as the first event with a store wins. The linked event may be
    // null, which the last loop skips.
    std::vector<const ScheduledEventData*> events{_eventData, _eventData->_contributionTiers.LinkedAchievementEvent};
    // First-time events are left out here, but the check doesn't apply to the two above. This
    // event may come up twice, which changes nothing.
    for (const Shared<UserEvent>& own : PlayerAccount().EventInfo->ActiveEvents)
        if (const auto* event = Records().Get<ScheduledEventData>(own->EventId, true);
            event && event->_eventLabel != ScheduledEventLabel::FirstTimeEvent)
            events.push_back(event);
    for (const ScheduledEventData* event : events)
        if (event && !event->_rotatingEventStore._stores.empty())
            return &event->_rotatingEventStore;
    return nullptr;
}
