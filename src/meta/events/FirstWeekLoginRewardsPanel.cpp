#include "meta/events/FirstWeekLoginRewardsPanel.h"
#include "account/PlayerAccount.h"
#include "meta/events/ClaimRewardItem.h"
#include "model/account/UserEventInfo.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"

FIELDS(FirstWeekLoginRewardsPanel, _closeButton, _rewardItems)

void FirstWeekLoginRewardsPanel::Init() {
    Panel::Init();
    _closeButton->OnClick.AddListener(this, [this] { Close(true); });
}

void FirstWeekLoginRewardsPanel::OnOpen() {
    Panel::OnOpen();
    const auto own = ScheduledEventUtility::GetActiveEventByLabel(PlayerAccount(), ScheduledEventLabel::FirstTimeEvent);
    if (!own)
        return Log::Error("Failed to retrieve active daily login event");
    const size_t days = Records().Get<ScheduledEventData>(own->EventId)->_loginLoot.list.size();
    for (size_t day = days; day < _rewardItems.size(); day++)
        _rewardItems[day]->SetActive(false);
}
