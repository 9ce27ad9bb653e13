#pragma once
#include "model/loot/LootData.h"
#include <memory>

struct ConsecutiveLoginUserEvent;
struct ScheduledEventData;

/// The days of a running calendar, counted from 0: which gifts are taken, and which can be.
class LoginCalendar {
public:
    explicit LoginCalendar(const ScheduledEventData* event);

    /// Whether the player has this calendar now.
    explicit operator bool() const { return _own != nullptr; }
    size_t Days() const;
    double DateOf(size_t day) const;
    LootData GiftOf(size_t day) const;
    bool IsClaimed(size_t day) const;
    bool IsClaimable(size_t day) const;
    bool AnyClaimable() const;
    /// The first that can be taken; if there is none, the next, and at last the last.
    size_t Foremost() const;

private:
    const ScheduledEventData* _event;
    std::shared_ptr<const ConsecutiveLoginUserEvent> _own;
};
