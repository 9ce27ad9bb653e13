#pragma once
#include "engine/animation/Animator.h"

struct TutorialData;

/// The corner at which the arrow stands.
ENUM(PointyArrowDirection, UpperRight, UpperLeft, LowerRight, LowerLeft)

/// Lies on or directly in a control, which shines and has an arrow while the available tutorial names one of its tags.
class UITutorialElement : public Component {
    OBJECT(UITutorialElement, Component)
public:
    std::vector<std::string> _tags;

    void CheckTutorial(const TutorialData* tutorial);
    bool IsEngaged() const { return _engaged; }

protected:
    void OnCreated() override;
    void OnEnabled() override { CheckAvailableTutorial(); }

private:
    void CheckAvailableTutorial();
    void Engage(bool engaged);
    void OnTapped();

    Optional<Object> _shinyComponent;
    Optional<Animator> _pointyArrowFeature;
    PointyArrowDirection _arrowDirection = PointyArrowDirection::UpperRight;

    const TutorialData* _currentTutorial = nullptr;
    bool _engaged = false;
};
