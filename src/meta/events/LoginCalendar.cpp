#include "meta/events/LoginCalendar.h"
#include "account/PlayerAccount.h"
#include "model/account/UserEventInfo.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/loot/LootUtility.h"

static constexpr double DAY = 86'400;

LoginCalendar::LoginCalendar(const ScheduledEventData* event)
    : _event(event)
    , _own(event ? std::dynamic_pointer_cast<const ConsecutiveLoginUserEvent>(
                       ScheduledEventUtility::GetActiveEvent(event, PlayerAccount()))
                 : nullptr) {}

size_t LoginCalendar::Days() const { return _event->_loginLoot.list.size(); }

double LoginCalendar::DateOf(size_t day) const { return _event->_startDate + double(day) * DAY; }

LootData LoginCalendar::GiftOf(size_t day) const {
    const std::vector<LootData> loot = LootUtility::AllPossibleLoot(_event->_loginLoot.list[day], true, false);
    return loot.empty() ? LootData() : loot.front();
}

bool LoginCalendar::IsClaimed(size_t day) const {
    return _event->_skipMissedLoginDays ? day < _own->LoginRewardsClaimed.size() && _own->LoginRewardsClaimed[day] == 1
                                        : int(day) < _own->LoginCount;
}

bool LoginCalendar::IsClaimable(size_t day) const {
    return (_event->_skipMissedLoginDays || int(day) == _own->LoginCount) &&
           ScheduledEventUtility::CanClaimLoginReward(_event, PlayerAccount(), DateOf(day));
}

bool LoginCalendar::AnyClaimable() const {
    for (size_t day = 0; _own && day < Days(); day++)
        if (IsClaimable(day))
            return true;
    return false;
}

size_t LoginCalendar::Foremost() const {
    size_t next = 0;
    while (next + 1 < Days() && IsClaimed(next))
        next++;
    for (size_t day = 0; day < Days(); day++)
        if (IsClaimable(day))
            return day;
    return next;
}
