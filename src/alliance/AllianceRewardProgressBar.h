#pragma once
#include "engine/canvas/Controls.h"

class AllianceRewardProgressPip;
struct AllianceRaid;
struct AllianceRaidData;

/// How far the alliance has come in a raid, and which prizes lie on the way.
class AllianceRewardProgressBar : public Component {
    OBJECT(AllianceRewardProgressBar, Component)
public:
    void Init(const AllianceRaid& allianceRaid, const AllianceRaidData& data);

private:
    Ref<Text> _currentStatus;
    std::vector<Ref<AllianceRewardProgressPip>> _pips;
    Ref<Slider> _progressFill;
};
