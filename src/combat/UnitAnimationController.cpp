/*
 * Hands motion names to the Figure among the owner's children, looked up on each call so that no
 * stale one is kept.
 */
#include "combat/UnitAnimationController.h"
#include "engine/render/Figure.h"
#include "engine/scene/Object.h"

FIELDS(UnitAnimationController)

void UnitAnimationController::SetTrigger(std::string_view name) {
    if (auto* figure = Owner().GetInChildren<Figure>())
        figure->Play(name);
}

bool UnitAnimationController::IsPlaying() const {
    auto* figure = Owner().GetInChildren<Figure>();
    return figure && figure->Playing();
}
