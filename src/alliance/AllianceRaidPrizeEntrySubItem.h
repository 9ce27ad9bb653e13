#pragma once
#include "engine/canvas/Controls.h"

struct PrizeTierData;

/// What a rank inside a tier of a raid's prizes brings.
class AllianceRaidPrizeEntrySubItem : public Component {
    OBJECT(AllianceRaidPrizeEntrySubItem, Component)
public:
    void Init(const PrizeTierData& data);

private:
    Ref<Image> _icon;
    Ref<Text> _rankText;
    Ref<Object> _rewardContainer;
};
