#pragma once
#include <vector>

struct AchievementData;
struct AchievementDataList;
struct ScheduledEventData;

/// Of a list of the event. The reward for everything has a place of its own on the screen.
std::vector<const AchievementData*> WithoutFeatured(const AchievementDataList& quests, const ScheduledEventData& event);

/// Those that wait for their claim first, the claimed ones last, and the others by how far the player is.
std::vector<const AchievementData*> InDisplayOrder(std::vector<const AchievementData*> quests);
