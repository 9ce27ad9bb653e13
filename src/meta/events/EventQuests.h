#pragma once
#include <vector>

struct AchievementData;

/// Those that wait for their claim first, the claimed ones last, and the others by how far the player is.
std::vector<const AchievementData*> InDisplayOrder(std::vector<const AchievementData*> quests);
