#pragma once
#include "engine/animation/Animator.h"

class Button;
struct TutorialData;

/// The corner at which the arrow stands.
ENUM(PointyArrowDirection, UpperRight, UpperLeft, LowerRight, LowerLeft)

/// Lies on or directly in a control, which shines and has an arrow while the available tutorial names one of its tags, unless
/// the control is off.
class UITutorialElement : public Component {
    OBJECT(UITutorialElement, Component)
public:
    std::vector<std::string> _tags;

    void CheckTutorial(const TutorialData* tutorial);
    bool IsEngaged() const { return _engaged; }

protected:
    void OnCreated() override;
    void OnEnabled() override { CheckAvailableTutorial(); }
    void OnFrame() override;

private:
    void CheckAvailableTutorial();
    void Engage(bool engaged);
    void Point(bool points);
    void OnTapped();

    Optional<Object> _shinyComponent;
    Optional<Animator> _pointyArrowFeature;
    PointyArrowDirection _arrowDirection = PointyArrowDirection::UpperRight;

    Ref<Button> _button;
    const TutorialData* _currentTutorial = nullptr;
    bool _engaged = false, _points = false;
};
