#pragma once
#include "engine/canvas/Controls.h"

/// Says what a reward is, above its card.
class RewardTooltip : public Component {
    OBJECT(RewardTooltip, Component)
public:
    Ref<Text> Title, Desc;
    Ref<::Button> Button;
};
