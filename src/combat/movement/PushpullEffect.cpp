/*
 * Starts a knockback or pull on a unit. Apply needs DoApply to agree, then a point to push from
 * and a living reference to the target, and hands over to the target's PushpullState. An immune or
 * dashing target isn't moved, yet ApplyFX still runs and the effect counts as applied.
 */
#include "combat/movement/PushpullEffect.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/DashState.h"
#include "combat/movement/PushpullState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "model/abilities/AbilityData.h"
#include "model/abilities/PushpullAnimationData.h"

bool PushpullEffect::Apply() {
    if (!DoApply())
        return false;
    const Unit* source = UnitOrRemains(Context.Source);
    if (!Context.TargetPosition && !source) {
        Log::Error("Can't derive source position for pushpull effect, either need a source or a targetpostiion");
        return false;
    }
    Unit* target = Context.Target.Get();
    if (!target)
        return false;
    // Immunity is asked first, so it is triggered even when a dash would have prevented the push
    // anyway.
    if (!target->Buffs->CheckAndTriggerImmunity(*this) && !target->StateMachine->Current<DashState>()) {
        const PushpullAnimationData* data = EffectData._pushPullAnimationData;
        if (!data) {
            Log::Error("can't do pushpull, animation data is null on ability{0}", Context.SourceAbilityId());
            return false;
        }
        Push(*target, *data, Context.TargetPosition ? *Context.TargetPosition : source->Position());
    }
    ApplyFX();
    return true;
}

void PushpullEffect::Push(Unit& target, const PushpullAnimationData& data, Vec3 sourcePosition) const {
    // The radius is the caster's even when the point comes from elsewhere; it keeps a pull from
    // ending inside the caster.
    const Unit* caster = Context.Caster.AsUnit();
    try {
        target.StateMachine->GetState<PushpullState>()->EnterPushPullState(data, sourcePosition, caster ? caster->Radius() : 0);
    } catch (const std::exception& error) {
        // An error ends here, so Apply still goes on to ApplyFX.
        Log::Error(error);
    }
}
