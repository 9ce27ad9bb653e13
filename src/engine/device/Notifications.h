#pragma once
#include <string>
#include <vector>

struct Notification {
    std::string Title, Body;
    double Time = 0;  // when it is to appear: seconds since 1970, UTC
    std::string SmallIcon, LargeIcon;
};

/// Messages that the phone shows by itself later. A desktop only keeps the list of them.
namespace Notifications {

void RegisterChannel(std::string id, std::string name, std::string description);
/// False where the platform has none.
bool Schedule(Notification notification);
/// Those still to come, and those that the phone shows already.
void CancelAllScheduled();
void DismissAllDisplayed();

// The stand-in.
struct Channel {
    std::string Id, Name, Description;
};
struct LocalState {
    bool Supported = true;
    std::vector<Channel> Channels;
    std::vector<Notification> Known;  // in the order in which they were scheduled
};
inline LocalState Local;

}  // namespace Notifications
