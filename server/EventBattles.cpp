#include "server/EventBattles.h"
#include "model/account/UserEventInfo.h"
#include "model/battle/BattleData.h"
#include "model/events/ScheduledEventUtility.h"

void RequireEventBattle(const Caller& player, const BattleData& battle, const std::vector<std::string>&) {
    const ScheduledEventData* event = ScheduledEventUtility::GetActiveEventForBattle(player.Account, &battle);
    Require(event, 403, "That event isn't on");
    Require(!ScheduledEventUtility::IsEventBattleLocked(player.Account, &battle, event), 403, "That battle is locked");
}

const AccountBattleProgress* EventProgress(const UserAccount& account, const BattleData& battle) {
    const UserEventInfo& info = *account.EventInfo;
    for (const auto* events : {&info.ActiveEvents, &info.EventHistory})
        for (const ScheduledEventData* event : ScheduledEventUtility::GetEventDataForBattle(&battle))
            for (const Shared<UserEvent>& own : *events)
                if (own->EventId == event->_guid)
                    if (const auto* sequence = dynamic_cast<const BattleSequenceEvent*>(own.get()))
                        return sequence->EventBattleHistory.Find(battle._guid);
    return nullptr;
}

AccountBattleProgress* EditEventProgress(Caller& player, const BattleData& battle) {
    const ScheduledEventData* event = ScheduledEventUtility::GetActiveEventForBattle(player.Account, &battle);
    auto* own = event ? dynamic_cast<BattleSequenceEvent*>(&player.EditEvent(event->_guid)) : nullptr;
    return own ? &own->EventBattleHistory[battle._guid] : nullptr;
}
