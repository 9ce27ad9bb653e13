#include "combat/visuals/UnitAnimationController.h"
#include "engine/render/FigureAnimator.h"
#include "engine/scene/Object.h"

FIELDS(UnitAnimationController)

void UnitAnimationController::SetTrigger(std::string_view name) {
    if (auto* animator = Owner().GetInChildren<FigureAnimator>())
        animator->SetTrigger(std::string(name));
}

bool UnitAnimationController::IsPlaying() const {
    auto* animator = Owner().GetInChildren<FigureAnimator>();
    return animator && !animator->IsAtRest();
}
