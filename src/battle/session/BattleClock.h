#pragma once
#include "combat/clock/BattleTime.h"
#include "engine/base/Signal.h"
#include "engine/scene/Component.h"

class EncounterManager;
class GameStateManager;
class HazardManager;
class ProjectileManager;
class UnitManager;

/// Lets a battle advance, in steps of a thirtieth of a second of its own time: several in a frame, one or none. In slow motion
/// each frame takes one smaller step. What merely shows a battle goes by frames.
class BattleClock final : public Component {
    OBJECT(BattleClock, Component)
public:
    /// After all that fights: for what acts in the scene.
    Signal<> OnStep;
    /// Only a test chooses another one.
    float StepLength = BattleTime::STEP;

protected:
    void OnFrame() override;
    void OnDestroyed() override;
    int FramePhase() const override;

private:
    void Step(float seconds);

    GameStateManager* _gameStateManager = nullptr;
    EncounterManager* _encounterManager = nullptr;
    UnitManager* _unitManager = nullptr;
    ProjectileManager* _projectileManager = nullptr;
    HazardManager* _hazardManager = nullptr;
    float _ahead = 0;  // how far the steps are ahead of what one sees
};
