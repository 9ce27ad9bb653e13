/*
 * Hooks into an animator at or below its object, so that LocalPositionOverride is written after
 * the animation and wins. While switched off it stays connected but changes nothing.
 */
#include "assets/visuals/AnimatorPositionResetScript.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Object.h"

FIELDS(AnimatorPositionResetScript, LocalPositionOverride)

void AnimatorPositionResetScript::OnCreated() {
    if (auto* animator = Owner().GetInChildren<Animator>(true))
        animator->OnAnimated.AddListener(this, &AnimatorPositionResetScript::PutBack);
}

void AnimatorPositionResetScript::PutBack() {
    if (ActiveAndEnabled())
        Owner().SetLocalPosition(LocalPositionOverride);
}
