#pragma once
#include "model/data/StaticDataReference.h"

struct AchievementDataList {
    RECORD(AchievementDataList)
    std::vector<AchievementDataReference> list;

    /// The records in their order, nothing for a missing one.
    void List(std::vector<AchievementData*>& target) const;
};
