#pragma once
#include "engine/canvas/Controls.h"

struct AchievementData;

/// A small box that says what a hero's feat asks, and how far he is. A tap anywhere closes it.
class CharacterFeatTooltip : public Component {
    OBJECT(CharacterFeatTooltip, Component)
public:
    void Init(const AchievementData* achievement);
    void ShowOver(const Widget& card);

protected:
    void OnCreated() override;

private:
    Ref<Widget> _box;
    Ref<Text> _title, _description, _progressText;
    Ref<Slider> _progressSlider;
    Ref<Button> _closeButton;
};
