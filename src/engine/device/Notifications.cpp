/*
 * Keeps channels and notifications in Local; no entry records whether it was shown, as its time
 * against the clock tells that.
 */
#include "engine/device/Notifications.h"
#include "engine/base/Time.h"

namespace Notifications {

void RegisterChannel(std::string id, std::string name, std::string description) {
    // Registering an id again replaces the channel and moves it to the end.
    std::erase_if(Local.Channels, [&](const Channel& channel) { return channel.Id == id; });
    Local.Channels.push_back({std::move(id), std::move(name), std::move(description)});
}

bool Schedule(Notification notification) {
    if (Local.Supported)
        Local.Known.push_back(std::move(notification));
    return Local.Supported;
}

void CancelAllScheduled() {
    // A notification due exactly now counts as displayed, so it belongs to DismissAllDisplayed.
    std::erase_if(Local.Known, [now = Clock::Now()](const Notification& notification) { return notification.Time > now; });
}
void DismissAllDisplayed() {
    std::erase_if(Local.Known, [now = Clock::Now()](const Notification& notification) { return notification.Time <= now; });
}

}  // namespace Notifications
