#pragma once
#include "engine/canvas/Controls.h"

struct AllianceRaidPrizeTierData;

/// A tier of prizes beside a raid's progress, at the number of nodes that it wants.
class AllianceRewardProgressPip : public Component {
    OBJECT(AllianceRewardProgressPip, Component)
public:
    void Init(const AllianceRaidPrizeTierData& data, bool completed);

private:
    Ref<Image> _rewardIcon;
    Ref<Text> _threshold;
    Ref<Object> _completedState;
};
