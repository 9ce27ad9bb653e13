#pragma once
#include "engine/cameras/SmoothPath.h"

class Encounter;

/// Something for a camera to look at: it goes with a point, but keeps to the current room's path where that has one.
class SmoothPathLookAtTarget final : public Component {
    OBJECT(SmoothPathLookAtTarget, Component)
public:
    Ref<Object> ReferencePoint;

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void OnEncounterStarted(Encounter* encounter);
    void OnEncounterEnded() { _referencePath = nullptr; }

    std::string _lookAtPathTag = "LookAtPath";
    Ref<SmoothPath> _referencePath;
};
