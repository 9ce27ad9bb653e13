/*
 * Shows one event in the list and opens it when the player enters. Init stores the event, fills
 * the fixed texts and decides the badge once; ShowStatus then runs again each frame, so countdown,
 * buttons and colours follow the clock. ShouldBadge asks about login gifts, quests, battles and
 * world contributions, and is content with the first that has something to do.
 */
#include "meta/events/EventCard.h"
#include "account/PlayerAccount.h"
#include "meta/events/EventsPanel.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/achievements/AchievementUtility.h"
#include "model/campaign/CampaignUtility.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/UIManager.h"
#include "ui/UIUtility.h"

FIELDS(EventCard, _timeRemainingText, _icon, _titleText, _descriptionText, _enterButton, _detailsButton, _upcommingTextColor,
       _inprogressTextColor, _badge)

void EventCard::OnCreated() {
    _enterButton->OnClick.AddListener(this, &EventCard::OnEnterButton);
    _detailsButton->OnClick.AddListener(this, &EventCard::OnDetailsButton);
}

void EventCard::Init(const ScheduledEventData* eventData) {
    _eventData = eventData;
    _titleText->SetText(eventData->_name);
    _descriptionText->SetText(eventData->_description);
    _icon->SetSprite(eventData->_largeIconAsset);
    _badge->SetActive(ShouldBadge());
    ShowStatus();
}

void EventCard::OnFrame() {
    if (_eventData)
        ShowStatus();
}

void EventCard::ShowStatus() {
    std::string countdown;
    const bool isRunning =
        ClientScheduledEventUtility::GetEventStatus(_eventData, PlayerAccount(), &countdown) == EventStatus::InProgress;
    _enterButton->SetInteractable(isRunning);
    // Exactly one of the two buttons shows. A running event has the enter button; one that isn't
    // running has the details if there is a help text, and otherwise an enter button that can't be
    // pressed.
    _enterButton->SetActive(isRunning || _eventData->_helpPopupText.empty());
    _detailsButton->SetActive(!isRunning && !_eventData->_helpPopupText.empty());
    _icon->SetGrey(isRunning ? 0.0f : 0.8f);
    _timeRemainingText->SetText(std::move(countdown));
    _timeRemainingText->SetInk(UIUtility::InkOf(isRunning ? _inprogressTextColor : _upcommingTextColor));
}

static bool IsReady(const AchievementData* achievement) {
    // A null entry counts as not ready.
    return achievement && AchievementUtility::StateOf(PlayerAccount(), achievement->_guid) == AchievementState::ReadyToCollect;
}

static bool AnyAchievementReady(const ScheduledEventData& event) {
    // Without days the quests lie in one list and need only be ready. With days, a ready quest
    // counts only if it is unlocked too.
    if (event._achievementsByDay.empty())
        return std::ranges::any_of(event._achievements.list, IsReady);
    return std::ranges::any_of(event._achievementsByDay, [&](const AchievementDataList& day) {
        return std::ranges::any_of(day.list, [&](const AchievementData* achievement) {
            return IsReady(achievement) &&
                   ScheduledEventUtility::IsEventAchievementUnlocked(PlayerAccount(), &event, achievement);
        });
    });
}

static bool CanFight(const BattleData* battle) {
    // A battle without energy data gives null here and so earns no badge. Otherwise the player
    // must meet its requirements and own at least the price: 5 of 5 is enough.
    const EnergyData* energy = battle ? battle->_cost._energy.Data() : nullptr;
    return energy && CampaignUtility::MeetsBattleRequirements(PlayerAccount(), battle) &&
           ServiceLocator::Get<AccountManager>()->GetEnergyAmount(energy) >= battle->_cost._amount;
}

bool EventCard::ShouldBadge() const {
    const UserAccount& account = PlayerAccount();
    // An event that is over gives no badge, whatever the tests below would find.
    if (ClientScheduledEventUtility::IsOver(_eventData))
        return false;
    const double today = UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today());
    // Only there because ContributionRewardsToClaim takes a list; the badge uses just the number
    // it returns.
    std::vector<LootBoxData*> contributionLoot;
    return (_eventData->_eventType == ScheduledEventType::ConsecutiveLogin &&
            ScheduledEventUtility::TotalLoginRewardsToClaim(_eventData, account, today) > 0) ||
           AnyAchievementReady(*_eventData) || std::ranges::any_of(_eventData->_eventBattles.list, CanFight) ||
           (_eventData->_eventType == ScheduledEventType::WorldContribution &&
            (ScheduledEventUtility::ContributionAmountOwned(account, _eventData) > 0 ||
             ScheduledEventUtility::ContributionRewardsToClaim(account, _eventData, contributionLoot) > 0));
}

void EventCard::OnDetailsButton() { DetailsHelpPanel::ShowHelpBox("More Info", _eventData->_helpPopupText); }

void EventCard::OnEnterButton() {
    const bool leadsToHome = _eventData->_eventCardLinkType == EventCardLinkType::CampaignSelect;  // which knows no way back
    // The list closes only if the event's panel was opened, so a failure leaves the player where
    // he was.
    if (ClientScheduledEventUtility::OpenEventPanel(_eventData, false))
        ServiceLocator::Get<UIManager>()->Close<EventsPanel>(!leadsToHome);
}
