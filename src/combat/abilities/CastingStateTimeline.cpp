/*
 * Turns an ability's start, tick and end payloads into one list ordered by due time, and delivers
 * them as the execution time passes them. Building must come first, since it resets the index that
 * delivery advances. Each delivery builds its effects, applies them and then plays its visuals,
 * and afterwards the tells are determined anew for what remains. Because applying an effect can
 * replace or clear the command, both levels of delivery compare it before touching the cast again.
 */
#include "combat/abilities/Ability.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/abilities/CastingState.h"
#include "combat/movement/UnitCommand.h"
#include "combat/units/Unit.h"
#include "engine/scene/Object.h"

// When a cast's payloads are due, and their delivery.

void CastingState::BuildPayloadTimeline() {
    _payloadTimeline.clear();
    _payloadTimeineExecutionIndex = 0;
    const float multiplier = _unit->GetSkillSpeedDurationMultiplier();
    AddStartPayloads(multiplier);
    AddTickPayloads(multiplier);
    AddEndPayloads(multiplier);
    // Stable, so deliveries due at the same moment keep the order start, tick, end, and the data's
    // order within each.
    std::ranges::stable_sort(_payloadTimeline, {}, &PayloadBlob::ExecutionTime);
}

void CastingState::ComplainOfTiming(const std::string& complaint) const {
    Log::Error(Data()._guid + " on character " + UnitRecordName() + complaint);
}

/// Each once, in the order in which they first come.
std::vector<TargetRef> CastingState::ChosenAtLeast(const std::vector<TargetRef>& targets, int times) {
    std::vector<TargetRef> chosen;
    for (const TargetRef& target : targets)
        if (std::ranges::count(targets, target) >= times && !std::ranges::count(chosen, target))
            chosen.push_back(target);
    return chosen;
}

/// A target that was chosen twice gets them twice, a tick apart.
void CastingState::AddStartPayloads(float multiplier) {
    for (const AbilityPayload& payload : Data()._abilityStartPayloads) {
        const float delay = multiplier * payload._deliveryDelaySeconds;
        // With a duration of 0 there is no limit, and any delay is accepted.
        if (_abilityDuration > 0 && delay > _abilityDuration) {
            ComplainOfTiming(Format(" has a start payload that exceeds the ability duration and will not be executed ({0} > {1})",
                                    payload._deliveryDelaySeconds, _abilityDuration));
            continue;
        }
        // Added even when the command has no targets, so an untargeted payload is still delivered.
        _payloadTimeline.push_back({ChosenAtLeast(_command->Targets, 1), &payload, delay});
        // Targets A, A, B with a delay of 0.2, a tick rate of 0.5 and a multiplier of 1 give A and
        // B at 0.2, then A again at 0.7. The loop ends when nobody was chosen often enough; the
        // repeats aren't held to the duration.
        for (int again = 1;; again++) {
            std::vector<TargetRef> targets = ChosenAtLeast(_command->Targets, again + 1);
            if (targets.empty())
                break;
            _payloadTimeline.push_back({std::move(targets), &payload, delay + multiplier * Data()._tickRate * float(again)});
        }
    }
}

void CastingState::AddTickPayloads(float multiplier) {
    if (Data()._abilityTickPayloads.empty())
        return;
    const float interval = multiplier * Data()._tickRate;
    // Must be refused here: the loop below would not end with an interval of 0.
    if (interval <= 0)
        return ComplainOfTiming(" must have a tick rate > 0 for tick payloads to work");
    if (interval > _abilityDuration)
        return ComplainOfTiming(" has a tick rate larger than the ability duration, no tick abilities will be executed");
    // The first tick comes after one interval, and one exactly at the end counts: duration 2 and
    // interval 0.5 give 0.5, 1, 1.5 and 2. A payload delayed by a further 0.25 misses the last
    // tick, at 2.25, and is dropped without a complaint.
    for (int tick = 1; interval * float(tick) <= _abilityDuration; tick++)
        for (const AbilityPayload& payload : Data()._abilityTickPayloads)
            if (const float time = interval * float(tick) + multiplier * payload._deliveryDelaySeconds; time <= _abilityDuration)
                _payloadTimeline.push_back({_command->Targets, &payload, time});
}

void CastingState::AddEndPayloads(float multiplier) {
    for (const AbilityPayload& payload : Data()._abilityEndPayloads) {
        const float delay = multiplier * payload._deliveryDelaySeconds;
        // Delays here are 0 or negative and count back from the end: a duration of 3 with a delay
        // of -0.5 lands at 2.5.
        if (delay > 0)
            ComplainOfTiming(Format(" has a end payload that exceeds the ability duration and will not be executed ({0} > 0)",
                                    payload._deliveryDelaySeconds));
        else
            _payloadTimeline.push_back({_command->Targets, &payload, _abilityDuration + delay});
    }
}

/// Whether the cast goes on. A payload may end it, and even begin the next: its caster is moved, stunned or struck dead.
bool CastingState::ExecuteTimelineEffects() {
    // Holding the old command keeps its address from being reused, so the comparison below can't
    // mistake a new one for it.
    const std::shared_ptr<AbilityCommand> command = _command;
    while (_payloadTimeineExecutionIndex < _payloadTimeline.size() &&
           _payloadTimeline[_payloadTimeineExecutionIndex].ExecutionTime <= _abilityExecutionTime) {
        const size_t due = _payloadTimeineExecutionIndex++;  // first: one that fails isn't delivered again
        _payloadTimeline[due].HasExecuted = true;
        const bool success = Deliver(*_payloadTimeline[due].Payload, _payloadTimeline[due].AimingTargets);
        // The timeline may have been rebuilt by now, so the index no longer says anything about
        // this delivery.
        if (_command != command)
            return false;
        _payloadTimeline[due].Success = success;
    }
    DetermineCurrentlyRenderingTells(false);
    return true;
}

/// It has failed when it built effects and none took hold; then it shows nothing.
bool CastingState::Deliver(const AbilityPayload& payload, const std::vector<TargetRef>& aimingTargets) {
    const std::shared_ptr<AbilityCommand> command = _command;
    const EffectList effects = CasterUtils::BuildEffects(_unit, _randomSeed, aimingTargets, GetTargetPositions(), payload,
                                                         _effectContextStatTracker, command->Ability);
    // No effects at all isn't a failure: a payload that is only visual passes and plays below.
    if (!effects.empty() && !ApplyAbilityEffects(effects))
        return false;
    // The aiming targets refer into the timeline, which building the next cast clears, so they are
    // used only while the command is the same.
    if (_command == command)
        PlayFXForPayload(payload, aimingTargets);
    else
        Log::Warn(_unit->Owner().Name() + " command is null when trying to play FX for ability");
    return true;
}

bool CastingState::ApplyAbilityEffects(const EffectList& effects) {
    bool anyApplied = false;
    for (const std::unique_ptr<Effect>& effect : effects) {
        if (Unit* target = effect->Context.Target.Get())
            _unit->AddPreviousTarget(target);
        // Apply stands first so that it runs for each effect, even after one has taken hold.
        anyApplied = effect->Apply() || anyApplied;
    }
    return anyApplied;
}

bool CastingState::AnyEffectsApplied() const {
    auto didSomething = [](const PayloadBlob& delivery) {
        const EffectData* effect = delivery.Payload->_abilityEffect.get();
        return delivery.Success && effect && effect->_effectType != EffectType::Nothing;
    };
    // Payloads that only show something don't count as a success, but a cast whose deliveries have
    // all been tried counts anyway, even if all failed. So does an empty timeline.
    return std::ranges::any_of(_payloadTimeline, didSomething) ||
           std::ranges::all_of(_payloadTimeline, &PayloadBlob::HasExecuted);
}
