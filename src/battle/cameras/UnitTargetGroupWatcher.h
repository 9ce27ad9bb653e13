#pragma once
#include "engine/cameras/TargetGroup.h"

class Unit;

/// Keeps the living units of a battle in the cameras' target group: characters and bosses pull harder than the others.
class UnitTargetGroupWatcher final : public Component {
    OBJECT(UnitTargetGroupWatcher, Component)
public:
    void AddTarget(Unit* unit);
    void RemoveTarget(Unit* unit);

protected:
    void OnCreated() override;

private:
    Optional<::TargetGroup> TargetGroup;  // without one, that of its own object
    bool _clearTargetGroupOnAwake = false;
    float _characterWeight = 5, _bossWeight = 10, _mobWeight = 1;
};
