#pragma once
#include "engine/canvas/Controls.h"
#include "model/achievements/AchievementData.h"

/// An entry in the index of what was done.
class LeftSideTabData : public Component {
    OBJECT(LeftSideTabData, Component)
public:
    Ref<Text> toggleLabelText;
    Ref<Object> badgeObject;
    AchievementCategory Category = AchievementCategory::Daily;

    Toggle& ToggleButton() const { return *Owner().Get<Toggle>(); }
};
