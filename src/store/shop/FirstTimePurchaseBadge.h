#pragma once
#include "engine/canvas/Controls.h"

struct ScheduledEventData;

/// Advertises the event for those who have never bought anything, and leads to its offers.
class FirstTimePurchaseBadge : public Component {
    OBJECT(FirstTimePurchaseBadge, Component)
public:
    /// Looks for the event until it has found one, which it keeps.
    void Initialise();
    void SetVisible(bool yesActivate);
    bool ActiveStatus() const { return _activeStatus; }
    /// Such an event may not want to be seen among the events.
    bool HideInEventsTab() const;

private:
    void CheckForStillActive();

    Optional<Button> _button;
    Optional<Object> _mainObject;

    const ScheduledEventData* _firstTimePurchaseEvent = nullptr;
    bool _activeStatus = false;
};
