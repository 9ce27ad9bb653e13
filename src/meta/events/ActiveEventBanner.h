#pragma once
#include "engine/canvas/Controls.h"

struct ScheduledEventData;

/// The picture and the time of the event that matters most, or with its second image of the battle pass.
class ActiveEventBanner : public Component {
    OBJECT(ActiveEventBanner, Component)
public:
    void CheckState();
    /// Answers whether one runs.
    bool ShowBattlePassBanner();
    void Show(const ScheduledEventData* event);
    void Hide();

protected:
    void OnEnabled() override;
    void OnFrame() override;

private:
    Ref<Text> _timerText;
    Optional<Image> _image, _battlePassImage;
    Optional<Object> _frame;  // goes with the picture
    Ref<Object> _timerGroup;
    float _updateCadenceSeconds = 60;
    double _nextCheckTime = std::numeric_limits<double>::infinity();  // seconds of the engine
};
