/*
 * Fills the row of an event's battle and follows the event's state. Init with an event runs the
 * base class's Init and then adjusts buttons and panels to whether the event is active. OnFrame
 * writes the status text and repeats Init when the event starts or stops being in progress.
 * CompareTo relies on the availability and end time that Init stored.
 */
#include "item_sources/EventBattleDeepLinkItem.h"
#include "account/PlayerAccount.h"
#include "model/battle/BattleData.h"
#include "model/events/ScheduledEventData.h"
#include "model/events/ScheduledEventUtility.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Screens.h"

FIELDS(EventBattleDeepLinkItem, _timeUntilText, _farmFightParent, _timeUntilParent, _eventName, _timeUntilTextActive)

void EventBattleDeepLinkItem::Init(const ScheduledEventData* eventData, BattleData* linkLocation,
                                   Shared<DeepLinkReward> deepLink) {
    // The base class's Init, which stores battle and reward and sets the buttons first.
    Init(linkLocation, std::move(deepLink));
    _event = eventData;
    const UserAccount& account = PlayerAccount();
    const bool active = ScheduledEventUtility::IsEventTimeActive(eventData, account);
    if (!active || ScheduledEventUtility::IsEventBattleLocked(account, linkLocation, eventData))
        _farmButton->SetActive(false);
    // Replaces the base class's answer: here the event's time decides, not the campaign's lock.
    _goButton->SetInteractable(active);
    _timeUntilParent->SetActive(!active);
    _farmFightParent->SetActive(active);
    _eventName->SetText(eventData->_name);
    _wasAvailable = ClientScheduledEventUtility::GetEventStatus(eventData, account) == EventStatus::InProgress;
    ExpirationTime = _wasAvailable ? ScheduledEventUtility::EventEndTime(eventData, account) : 0;
}

void EventBattleDeepLinkItem::OnFrame() {
    if (!_event)
        return;
    std::string text;
    const EventStatus status = ClientScheduledEventUtility::GetEventStatus(_event, PlayerAccount(), &text);
    // An ended event gets a fixed word instead of the text from the status call.
    if (status == EventStatus::Ended)
        text = "Inactive";
    _timeUntilText->SetText(text);
    _timeUntilTextActive->SetText(text);
    // Init stores the new state, so the row is rebuilt once per change.
    if ((status == EventStatus::InProgress) != _wasAvailable)
        Init(_event, _battleData, _deeplink);
}

std::partial_ordering EventBattleDeepLinkItem::CompareTo(const DeepLinkItem& other) const {
    auto* row = dynamic_cast<const EventBattleDeepLinkItem*>(&other);
    if (row && row->_event == _event)
        return _battleData->_name <=> row->_battleData->_name;
    // With at least one event in progress, that one leads, and of two the one that ends sooner. In
    // progress until 900 beats not in progress with 0, as the flag is compared first.
    if (row && (IsAvailable() || row->IsAvailable()))
        return std::pair(!IsAvailable(), ExpirationTime) <=> std::pair(!row->IsAvailable(), row->ExpirationTime);
    // Rows of other kinds, and two events that aren't in progress, are compared as plain battles
    // by their stars.
    return EquipmentDeepLinkItem::CompareTo(other);
}

void EventBattleDeepLinkItem::OnGoButton() {
    Follow([this] { Screens::EventBattles(_event); });
}
