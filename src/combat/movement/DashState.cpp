/*
 * Carries a unit from where it stands to a command's destination, along a curve over a set time.
 * EnterDashState stores the command, a fresh stat tracker, a random seed and the animation data
 * before it changes state, because Enter reads them. Each Update moves the unit and then either
 * finishes the dash or checks for a tick. Ticks and the finish both deliver payloads through
 * ApplyEffects, with the same tracker and seed for the whole dash. Exit marks the command complete
 * and releases the trail.
 */
#include "combat/movement/DashState.h"
#include "assets/AssetReferenceUtility.h"
#include "assets/AutoKillParticleSystem.h"
#include "assets/TemplatePoolManager.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/CasterUtils.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/UnitCommand.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "combat/visuals/EffectSpawning.h"
#include "combat/visuals/UnitAnimationController.h"
#include "engine/navigation/NavMesh.h"
#include "model/abilities/DashAnimationData.h"
#include "model/battle/RandomManager.h"
#include "model/data/Records.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "services/ServiceLocator.h"

using CastingAnimState = UnitAnimationController::CastingAnimState;

void DashState::EnterDashState(std::shared_ptr<DashCommand> command) {
    _command = std::move(command);
    _effectContextStatTracker = std::make_shared<EffectContextStatTracker>();
    _randomSeed = ServiceLocator::Get<RandomManager>()->Next(RandomType::Combat, std::numeric_limits<int>::min(),
                                                             std::numeric_limits<int>::max());
    _animationData =
        _command->AnimationData ? _command->AnimationData : &*Records().Globals()->_combatGlobals->_defaultDashAnimation;
    _stateMachine->ChangeState(this);
}

void DashState::Enter() {
    _previousPositions.clear();
    _startingPos = _lastTickPos = _unit->Position();
    _time = _lastTickTime = 0;
    _hasArrived = false;
    // A reference, so a destination shortened by the raycast is written back into the command,
    // where the payloads take their aim from.
    Vec3& destination = _command->TargetDestination;
    if (_animationData->_requireLineOfSight)
        destination = NavMesh::Raycast(_startingPos, destination).Position;
    _distance = glm::distance(_startingPos, destination);
    _moveDirection = Normalized(destination - _startingPos);

    StartVisuals();
    if (_animationData->_faccDirection)
        _unit->LookAt(destination);
    // Comes after the start values are set, because Tick records the unit's position. The next
    // tick is still measured from time 0 and the starting point.
    if (_animationData->_tickType != ProjectileTickType::None && _animationData->_tickOnSpawn)
        Tick();
}

/// Nothing if it isn't loaded, or there are too many effects.
static Object* TakeEffect(const AssetReference& effect, Vec3 position) {
    const Pattern* pattern = AssetReferenceUtility::LoadedTemplate(effect);
    auto* pools = ServiceLocator::Get<TemplatePoolManager>();
    // The count is raised last, so an effect that isn't loaded never takes up a place in it.
    if (!pattern || !pools->IsIntialized() || !pools->IncrementFXCount(VFXPriority::Default))
        return nullptr;
    Object* instance = pools->Retrieve(*pattern);
    instance->SetPosition(position);
    AssetReferenceUtility::KeepVfx(*instance, 1);
    return instance;
}

/// Without a delay, when its particles are over.
static void LetGo(Object& effect, std::optional<float> delay) {
    auto* end = effect.GetOrAdd<AutoKillParticleSystem>();
    end->IsPooled = true;
    end->SetDelayDeathTime(delay);
    end->SetEnabled(true);
}

// The trail hangs on the unit and is kept in _trailFx until Exit, while the puff is let go at once
// and stays where the dash began.
void DashState::StartVisuals() {
    const DashAnimationData& data = *_animationData;
    if (AssetReferenceUtility::IsValidKey(data._trailUnitFx))
        _trailFx = TakeEffect(data._trailUnitFx, _startingPos);
    if (_trailFx)
        _trailFx->SetParent(&_unit->Owner());
    if (AssetReferenceUtility::IsValidKey(data._dashUnitFx)) {
        if (!AssetReferenceUtility::LoadedTemplate(data._dashUnitFx))
            Log::Error("dash fx {0} was not preloaded", data._guid);
        else if (Object* puff = TakeEffect(data._dashUnitFx, _startingPos))
            LetGo(*puff, std::nullopt);
    }

    UnitAnimationController& animation = *_unit->UnitAnimationController();
    if (!data._useCharacterAnimation)
        return animation.SetIsMoving(true);
    animation.DoDashAnimation(data._characterAnimationId);
    animation.SetCastingState(CastingAnimState::CastExecute);
}

void DashState::Update() {
    _time += BattleTime::Delta();
    // A dash time of 0 works as a teleport: 0.02 / 0 is infinity, which clamps to 1. Only 0 / 0,
    // when no time has passed either, gives NaN, which clamp lets through; the check below turns
    // it into 1 so that the dash still ends.
    float progress = std::clamp(_time / _animationData->_dashTime, 0.f, 1.f);
    if (std::isnan(progress)) {
        Log::Error("bad value in dash animation {0} for unit {1}. {2} / {3} = NaN", _animationData->_guid, _unit->Owner().Name(),
                   _time, _animationData->_dashTime);
        progress = 1;
    }
    // Moves before finishing, so the end payloads find the unit where the curve ends.
    MoveAlong(progress);
    if (progress >= 1)
        Finsh();
    else
        UpdateTicks();
}

// The curve gives a share of the distance: 0.25 of a dash of 8 puts the unit 2 along the line. On
// NaN the unit keeps its last position, but time runs on and the dash still finishes.
void DashState::MoveAlong(float progress) {
    const float share = _animationData->_dashAnimation.Evaluate(progress);
    const Vec3 position = _startingPos + _moveDirection * share * _distance;
    if (std::isnan(share))
        Log::Error("Dash animation {0} evaluated to NaN with lerp value {1} for unit {2}", _animationData->_guid, progress,
                   _unit->Owner().Name());
    else if (std::isnan(position.x))
        Log::Error("something went wrong in position calculation for dash animation {0} for unit {1}", _animationData->_guid,
                   _unit->Owner().Name());
    else
        _unit->Owner().SetPosition(position);
}

void DashState::UpdateTicks() {
    const ProjectileTickType type = _animationData->_tickType;
    // Measures seconds for OverTime and distance otherwise, both since the last tick. At a rate of
    // 2, a unit 2 away doesn't tick yet, but one 2.1 away does. Measuring then restarts from the
    // present value, so the extra 0.1 isn't carried over, and one update gives one tick at most.
    const float since =
        type == ProjectileTickType::OverTime ? _time - _lastTickTime : glm::distance(_unit->Position(), _lastTickPos);
    if (type == ProjectileTickType::None || since <= _animationData->_tickRate)
        return;
    _lastTickTime = _time;
    _lastTickPos = _unit->Position();
    Tick();
}

void DashState::Tick() {
    // Recorded for the end payloads, which may be aimed at these points; the tick's own payloads
    // are aimed at the destination.
    _previousPositions.push_back(_unit->Position());
    ApplyEffects(_animationData->_tickPayloads, false);
}

void DashState::PlayFXForPayload(const AbilityPayload& payload) const {
    AssetReferenceUtility::SpawnVfx(payload._onPayloadExecute.get(), _unit, true, _unit->Scale(), _unit->SkillSpeed(),
                                    VFXPriority::Default);
    const AbilityTargeting* area = payload._additionalTargeting ? payload._abilityTargeting.get() : nullptr;
    // Ground targeting with a shape larger than a point gets the higher priority, but only where
    // the payload has additional targeting.
    const bool matters = area && AbilityUtils::IsGroundTargeting(*area) && area->_shape != TargetingShape::Point;
    const GroundPositionFocus destination(_command->TargetDestination, 0);
    // An exception from this spawn is logged and goes no further, so ApplyEffects still reaches
    // the payload's effects.
    try {
        AssetReferenceUtility::SpawnVfx(payload._onPayloadExecuteAimTargets.get(), &destination, _unit->Position(),
                                        _unit->Forward(), true, _unit->Scale(), _unit->SkillSpeed(),
                                        matters ? VFXPriority::High : VFXPriority::Default);
    } catch (const std::exception&) {
        Log::Error("dash {0} failed to do VFX. Exception: {1}", _animationData->_guid, Log::CurrentException());
    }
}

void DashState::ApplyEffects(const std::vector<AbilityPayload>& payloads, bool applyAlongPreviousPath) {
    for (const AbilityPayload& payload : payloads) {
        PlayFXForPayload(payload);
        std::vector<TargetRef> aimTargets;
        // After three ticks, a payload applied along the path gets three aim points; otherwise it
        // gets one, the destination. Without ticks, the path gives none.
        for (Vec3 point : applyAlongPreviousPath ? _previousPositions : std::vector{_command->TargetDestination})
            aimTargets.emplace_back(GroundPositionFocus::At(point));
        for (const auto& effect : CasterUtils::BuildEffects(_unit, _randomSeed, aimTargets, {_unit->Position()}, payload,
                                                            _effectContextStatTracker, nullptr))
            effect->Apply();
    }
}

void DashState::Finsh() {
    if (!std::exchange(_hasArrived, true))  // or payloads that fail would be delivered in every step
        ApplyEffects(_animationData->_endPayloads, _animationData->_applyEndPayloadsAlongPreviousPath);
    if (_stateMachine->CurrentState() == this)  // its own payloads may have killed it
        _stateMachine->ChangeToSearching();
}

void DashState::Exit() {
    _command->MarkComplete();
    // Emptied for the next dash, since StartVisuals parents whatever _trailFx holds, even if that
    // dash has no trail of its own. The trail is detached first, so it fades where it is and no
    // longer follows the unit.
    if (const Ref<Object> trail = std::exchange(_trailFx, {})) {
        trail->SetParent(nullptr);
        LetGo(*trail, 1);
    }
    // The command and the trail are dealt with even for a destroyed unit, but its animation is
    // left alone.
    if (_unit->IsDestroyed())
        return;
    _unit->UnitAnimationController()->SetCastingState(CastingAnimState::NotCasting);
    _unit->UnitAnimationController()->SetIsMoving(false);
}
