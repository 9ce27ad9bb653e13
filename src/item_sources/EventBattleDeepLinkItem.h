/*
 * Declares the row for an event's battle, which adds the event and its timing to the battle row.
 */
#pragma once
#include "item_sources/EquipmentDeepLinkItem.h"

struct ScheduledEventData;

/// A battle of an event, which may be running or still to come.
class EventBattleDeepLinkItem : public EquipmentDeepLinkItem {
    OBJECT(EventBattleDeepLinkItem, EquipmentDeepLinkItem)
public:
    // The event's end while it is in progress, otherwise 0.
    double ExpirationTime = 0;

    using EquipmentDeepLinkItem::Init;
    void Init(const ScheduledEventData* eventData, BattleData* linkLocation, Shared<DeepLinkReward> deepLink);
    bool IsAvailable() const { return _wasAvailable; }
    // In progress it ranks before plain battles, which have 4; otherwise it goes to the end.
    int SortOrder() const override { return _wasAvailable ? 3 : LAST; }
    std::partial_ordering CompareTo(const DeepLinkItem& other) const override;

protected:
    void OnFrame() override;
    void OnGoButton() override;

private:
    Ref<Text> _timeUntilText, _eventName, _timeUntilTextActive;
    Ref<Object> _farmFightParent, _timeUntilParent;

    // Null until Init with an event has run; OnFrame does nothing before that.
    const ScheduledEventData* _event = nullptr;
    bool _wasAvailable = false;
};
