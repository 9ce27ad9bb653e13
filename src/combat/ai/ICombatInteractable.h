#pragma once
#include <memory>

/// What a squad can take as its focus: another squad, a hazard, a point on the ground.
class ICombatInteractable {
public:
    virtual ~ICombatInteractable() = default;
    virtual void EnableSelectionFx(bool enable) = 0;
    virtual bool CanBeTargetedByPlayerSquad() = 0;
};

using FocusRef = std::shared_ptr<ICombatInteractable>;
