#pragma once
#include "engine/render/MaterialProperties.h"
#include "engine/scene/Object.h"

class Renderer;

/// A floor of the mirror tower in the home scene, and where on it everybody and everything has his place.
class CloneTowerFloorScript : public Component {
    OBJECT(CloneTowerFloorScript, Component)
public:
    int FloorNumber = 0;  // from 0
    Ref<Object> CameraLocator, UIFloorLocator, PlayerCharacterLocator;
    std::vector<Ref<Object>> EnemyCharacterLocators;  // one for each squad

    void SetStateActive() { SetState(true, 0); }
    void SetStateCompleted() { SetState(true, 0); }
    void SetStateIncomplete() { SetState(false, 0); }
    void SetStateLocked() { SetState(false, 1); }

private:
    void SetState(bool isLit, float desaturation);

    std::vector<Ref<Object>> EnableWhenActive, EnableWhenInactive;
    std::vector<Ref<Renderer>> EnvironmentObjs;
};
