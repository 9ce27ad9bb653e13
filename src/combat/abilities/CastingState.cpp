/*
 * Carries a unit through one ability command: it turns to its aim, casts, then executes the
 * payloads along a timeline. EnterCastingState takes the command and fixes the aim before it
 * changes the state; Enter prepares the cast and Update moves it from phase to phase. Complete
 * only leaves the state, and Exit then settles the command, either as cancelled or through
 * FinishCast, which starts cooldowns and spends mana. The command and the phase are shared by
 * nearly all methods, and much of the code may run only while a command is set.
 */
#include "combat/abilities/CastingState.h"
#include "assets/TemplatePoolManager.h"
#include "combat/abilities/Ability.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/UnitCommand.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/Unit.h"
#include "combat/visuals/CombatFeedback.h"
#include "combat/visuals/EffectSpawning.h"
#include "combat/visuals/UnitAnimationController.h"
#include "combat/visuals/UnitPostRender.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/IActiveAbility.h"
#include "model/battle/RandomManager.h"
#include "model/data/StaticDataManager.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/units/UnitData.h"
#include "services/DebugUtility.h"
#include "services/ServiceLocator.h"

using AnimState = UnitAnimationController::CastingAnimState;

// In degrees; the turns are those of a whole step.
static constexpr float FACING_TOLERANCE = 1, TURN_AT_ONCE_ABOVE = 100, CHARACTER_TURN = 15, OTHERS_TURN = 5;

CastingState::CastingState()
    : _unitPostRender(ServiceLocator::Get<UnitPostRender>()) {}

Signal<Unit*, std::shared_ptr<AbilityCommand>>& CastingState::OnAbilityCastStarted() const { return _unit->OnAbilityCastStarted; }
std::shared_ptr<Ability> CastingState::Ability() const { return _command ? _command->Ability : nullptr; }
AbilityInfo* CastingState::CurrentAbilityInfo() const { return _command ? &_command->Ability->AbilityInfo : nullptr; }
// Needs a command, as it dereferences without a test, unlike the accessors around it. Exit clears
// the command, so nothing may call this afterwards.
const AbilityData& CastingState::Data() const { return *_command->Ability->Data(); }
float CastingState::OriginalCastTime() const { return _command ? Data()._castTime : 0; }
std::string CastingState::UnitRecordName() const { return _unit->UnitData ? _unit->UnitData->_guid : _unit->Owner().Name(); }

// The share of the cast still to come: 0.5 s left of 2 s gives 0.25. An ability without a cast
// time gives 0, which also avoids dividing by zero. It can dip below 0 on the step that ends the
// cast.
float CastingState::NormalizedCastTimeRemaining() const {
    return OriginalCastTime() > 0 ? _castTimeRemaining / OriginalCastTime() : 0;
}

// The order matters: Exit must settle a running cast with its own command, and ChooseFacing reads
// the new one.
void CastingState::EnterCastingState(std::shared_ptr<AbilityCommand> command) {
    if (_stateMachine->CurrentState() == this)
        _stateMachine->ChangeState(nullptr);  // while the command is still that cast's
    // This is only logged. The cast goes on and aims at the point it faces.
    if (command->RequiresTargets && !command->Target())
        Log::Error(_unit->Owner().Name() + " Can't cast ability command " + command->Ability->Data()->_guid + " targets not set");
    _command = std::move(command);
    _randomSeed = ServiceLocator::Get<RandomManager>()->Next(RandomType::Combat, std::numeric_limits<int>::min(),
                                                             std::numeric_limits<int>::max());
    // Positions locked by the cast before would otherwise be taken by GetTargetPosition for the
    // new aim.
    _targetPositions.clear();
    ChooseFacing();
    // Comes after ChooseFacing, since without a living target the locked position is the look-at
    // point chosen there. Once filled, the list is what both position getters return until the
    // cast ends.
    if (Data()._lockTargetPositionAtStart)
        _targetPositions = GetTargetPositions();
    _stateMachine->ChangeState(this);
}

// Leaves either tracking on, or a fixed point to look at, or neither, in which case UpdateHeading
// is satisfied at once. Points are put at the unit's own height so that it turns without tilting.
void CastingState::ChooseFacing() {
    _facingDesiredLookAtPoint.reset();
    _facingTrackTarget = false;
    const Vec3 position = _unit->Position();
    switch (Data()._facing) {
    case FacingType::TrackTarget:
        _facingTrackTarget = bool(_command->Target());
        if (_facingTrackTarget)
            return;
        Log::Error("can't track target position for ability " + Data()._guid + " for unit " + UnitRecordName() +
                   " no target set.");
        // Without a target the case below finds a point straight ahead, because the look-at point
        // was reset above; the unit thus keeps its heading.
        [[fallthrough]];
    case FacingType::TargetInitialPosition: _facingDesiredLookAtPoint = AtHeight(GetTargetPosition(), position.y); return;
    case FacingType::KeepCurrent: return;
    // The angle counts from the world's z axis, not from the unit's present heading.
    case FacingType::FixedAngle: _facingDesiredLookAtPoint = position + TurnedAboutUp({0, 0, 1}, Data()._facingAngle); return;
    case FacingType::WorldSpacePoint: _facingDesiredLookAtPoint = AtHeight(Data()._facingWorldPoint, position.y); return;
    }
    throw NotImplemented(Data()._facing);
}

static bool IsThere(const TargetRef& target) { return target && !target->IsDestroyed(); }

// Without a chosen point this is the spot just ahead of the unit, so an aim always exists.
Vec3 CastingState::AimWithoutTarget() const { return _facingDesiredLookAtPoint.value_or(_unit->Position() + _unit->Forward()); }

// Locked positions win over the living target, and that over the facing. Unless locked, the result
// follows a moving target from call to call.
Vec3 CastingState::GetTargetPosition() const {
    if (!_targetPositions.empty())
        return _targetPositions.front();
    return _command && IsThere(_command->Target()) ? _command->Target()->Position() : AimWithoutTarget();
}

// Never empty. Targets that are gone are left out, so with one of three destroyed there are two
// positions, and an index here need not match one in the command's targets.
std::vector<Vec3> CastingState::GetTargetPositions() const {
    if (!_targetPositions.empty())
        return _targetPositions;
    std::vector<Vec3> positions;
    if (_command)
        for (const TargetRef& target : _command->Targets)
            if (IsThere(target))
                positions.push_back(target->Position());
    if (positions.empty())
        positions.push_back(AimWithoutTarget());
    return positions;
}

void CastingState::Enter() {
    const float skillMultiplier = _unit->GetSkillSpeedDurationMultiplier();
    // A multiplier of 0 or less means that the unit's time stands still, so the cast could never
    // end. It is given up before the tracker is made, by which Exit knows that nothing has begun.
    _canceled = skillMultiplier <= 0 || _unit->GetCastSpeedDurationMultiplier() <= 0;
    if (_canceled)
        return Complete();
    if (Data()._showsRaidWarning)
        ServiceLocator::Get<CombatFeedback>()->OnRaidWarning.Invoke(*CurrentAbilityInfo());
    _unitPostRender->PostRenderSignal.AddListener(this, &CastingState::RenderTells);
    // The cast time is stored unscaled because UpdateCastTime applies the speed step by step, so a
    // change of cast speed counts in mid-cast. The duration is scaled once, here, and later
    // changes of skill speed leave it alone.
    _castTimeRemaining = Data()._castTime;
    _abilityDuration = Data()._abilityDuration * skillMultiplier;
    BuildPayloadTimeline();
    _effectContextStatTracker = std::make_shared<EffectContextStatTracker>();
    // A unit that already faces its aim starts casting within this call; otherwise Update starts
    // it once the turn is done.
    if (UpdateHeading())
        StartCastingAbility();
    else
        _phase = Phase::Rotating;
}

/// Whether it faces its aim.
bool CastingState::UpdateHeading() {
    // Tracking turns the unit at once and never holds up the cast. When the target is gone, the
    // last heading stays.
    if (_facingTrackTarget) {
        if (const TargetRef target = _command->Target(); IsThere(target))
            _unit->LookAt(target->Position());
        return true;
    }
    if (!_facingDesiredLookAtPoint)
        return true;
    const Vec3 forward = Flat(_unit->Forward()), wanted = Flat(Normalized(*_facingDesiredLookAtPoint - _unit->Position()));
    const float angle = AngleBetween(forward, wanted);
    // A very short flat vector means that the point is at the unit or right above or below it,
    // which gives no direction to turn to.
    if (angle <= FACING_TOLERANCE || glm::length(wanted) <= 0.01f)
        return true;
    const float turn = _unit->IsCharacter ? CHARACTER_TURN : OTHERS_TURN;
    // A character 60 degrees off turns by 15 in each whole step: 45, 30, 15, 0, and the next call
    // reports true. Above 100 degrees it turns all the way in one step, yet still returns false
    // for that step.
    _unit->SetForward(TurnedTowards(forward, wanted, angle > TURN_AT_ONCE_ABOVE ? 180 : turn * BattleTime::Share()));
    return false;
}

void CastingState::StartCastingAbility() {
    _phase = Phase::Casting;
    DetermineCurrentlyRenderingTells(true);
    const AbilityData& data = Data();
    if (const CastFXGroup* fx = data._castFx.get()) {
        const float scale = _unit->Scale(), speed = _unit->CastSpeed();
        AssetReferenceUtility::SpawnVfx(fx->_onCastStart.get(), _unit, true, scale, speed, VFXPriority::Default);
        // The looping effect is kept so that it can be stopped when the execution begins or the
        // cast is left.
        _loopingFX = AssetReferenceUtility::SpawnVfx(fx->_onCastLoop.get(), _unit, false, scale, speed, VFXPriority::Default);
    }
    UnitAnimationController* animation = _unit->UnitAnimationController();
    if (animation) {
        animation->SetCastingLoopId(data._castingLoopAnimationId);
        animation->SetCastingExecuteId(data._castingExecuteAnimationId);
    }

    // Delivering a payload can end this cast or start another. The copy keeps the command and its
    // targets alive through the loop, and shows whether the cast is still the same.
    const std::shared_ptr<AbilityCommand> command = _command;
    for (const AbilityPayload& payload : data._abilityPrecastPayloads) {
        Deliver(payload, command->Targets);
        // The phase and the animation now belong to something else and must not be touched.
        if (_command != command)
            return;
    }
    const AbilityInfo& info = command->Ability->AbilityInfo;
    if (animation && info.IsInstantCast())
        animation->DoInstantCastAbility(info);
    else if (animation)
        animation->SetCastingState(AnimState::CastLoop);
    // Instant casts skip the Casting phase and don't wait for the next Update.
    if (info.IsInstantCast())
        StartExecutingPayloads();
}

void CastingState::Update() {
    if (!_unit->HasCapability(UnitCapability::CastBasicAbility))
        return Complete();
    // UpdateHeading stands first so that it runs in every phase; the unit goes on turning or
    // tracking while it casts and executes.
    if (UpdateHeading() && _phase == Phase::Rotating)
        return StartCastingAbility();
    if (!CanGoOn()) {
        _canceled = true;
        return Complete();
    }
    if (_phase == Phase::Casting)
        UpdateCastTime();
    else if (_phase == Phase::ExecutingPayloads)
        UpdateExecution();
}

// The driver is asked last, and only if its own AI could break off the cast now. The final step is
// exempt: at 0.95 s of a duration of 1 s, a step of 0.1 s would pass the end, so the cast may
// finish even if its command no longer holds.
bool CastingState::CanGoOn() {
    return (_phase == Phase::ExecutingPayloads && _abilityExecutionTime + BattleTime::Delta() > _abilityDuration) ||
           !CanBeInterrupted(InterruptSource::selfAI) || _unit->StrategyDriver->ValidateCurrentAbilityCommand(*_command);
}

void CastingState::UpdateCastTime() {
    // The multiplier stretches time: at 0.5 each second counts for two, so a cast of 2 s takes 1
    // s. At 0 or less the cast stands still, and there is no division by zero.
    if (const float multiplier = _unit->GetCastSpeedDurationMultiplier(); multiplier > 0)
        _castTimeRemaining -= BattleTime::Delta() * (1 / multiplier);
    if (_castTimeRemaining <= 0)
        StartExecutingPayloads();
}

// Delivers nothing itself; the timeline starts with the next Update. The phase is set before
// OnAbilityExecute is raised, so listeners already find the unit executing.
void CastingState::StartExecutingPayloads() {
    const AbilityData& data = Data();
    _phase = Phase::ExecutingPayloads;
    _abilityExecutionTime = 0;
    // A point in time, not a span. A delay of 0.5 s with a multiplier of 2 ends one second from
    // now.
    _abilityExecutionCancelableTime =
        BattleTime::Now() + data._selfCancelableDelaySeconds * _unit->GetSkillSpeedDurationMultiplier();
    UnitAnimationController* animation = _unit->UnitAnimationController();
    if (animation && data._reverseAnimation) {
        // A negative speed plays the animation backwards. Exit makes it positive again.
        animation->SetCombatSpeedMultiplier(-animation->CombatSpeedMultiplier());
        // An instant cast that isn't reversed needs no branch here, since its animation was
        // started in StartCastingAbility.
        animation->PlayAnimation("casting execute " + std::to_string(data._castingExecuteAnimationId), 1);
    } else if (animation && !CurrentAbilityInfo()->IsInstantCast())
        animation->SetCastingState(data._animationType == AbilityAnimationType::None ? AnimState::NotCasting
                                                                                     : AnimState::CastExecute);
    if (data._castFx)
        AssetReferenceUtility::SpawnVfx(data._castFx->_onCastExecute.get(), _unit, true, _unit->Scale(), _unit->SkillSpeed(),
                                        VFXPriority::High);
    StopLoopingCastFx();
    OnAbilityExecute.Invoke(CurrentAbilityInfo());
}

void CastingState::UpdateExecution() {
    if (_unit->GetSkillSpeedDurationMultiplier() <= 0)
        return;
    _abilityExecutionTime += BattleTime::Delta();
    // The effects stand first in the condition because they must run on each step, also before the
    // duration is over. The cast ends only when they report true and the time is past.
    if (ExecuteTimelineEffects() && _abilityExecutionTime > _abilityDuration)
        Complete();
}

// With the phase at None, CanBeInterrupted agrees to every source. The outcome of the command is
// settled in Exit.
void CastingState::Complete() {
    _phase = Phase::None;
    _stateMachine->ChangeToSearching();
}

// While turning, anything may interrupt. While casting, the unit's own AI and the other sources
// each have their own flag. While executing, a stun may break in early if the ability allows it,
// and every other source has to wait: with execution begun at 10 and a delay of 0.5, until after
// 10.5.
bool CastingState::CanBeInterrupted(InterruptSource source) const {
    if (_phase == Phase::None || _phase == Phase::Rotating || source == InterruptSource::PlayerInputHighPri)
        return true;
    const AbilityData& data = Data();
    if (source == InterruptSource::PlayerInput && data._isInterruptableByPlayerCommands)
        return true;
    if (_phase == Phase::Casting)
        return source == InterruptSource::selfAI ? data._isSelfCancelable : data._isInterruptable;
    return (source == InterruptSource::Stun && data._isInterruptable) || BattleTime::Now() > _abilityExecutionCancelableTime;
}

void CastingState::Exit() {
    const std::shared_ptr<AbilityCommand> command = _command;
    // Nothing is left to settle once the command is cleared, so a second call does nothing.
    if (!command)
        return;
    StopLoopingCastFx();
    if (UnitAnimationController* animation = _unit->UnitAnimationController()) {
        if (Data()._reverseAnimation) {
            animation->SetCombatSpeedMultiplier(std::abs(animation->CombatSpeedMultiplier()));
            animation->ResetAnimation();
        }
        animation->SetCastingState(AnimState::NotCasting);
    }

    _canceled = _canceled || command->IsCanceled;
    const bool hasBegun = _effectContextStatTracker != nullptr;  // or the timeline is still that of the cast before
    // A cancelled cast that has already had an effect counts as finished, so it still costs its
    // cooldown and mana. Without any effect it is free.
    if (!_canceled || (hasBegun && AnyEffectsApplied()))
        FinishCast(*command);
    else {
        command->MarkCanceled(*_unit);
        OnAbilityExecuteComplete.Invoke(&command->Ability->AbilityInfo);
    }

    _unitPostRender->PostRenderSignal.RemoveListener(this, &CastingState::RenderTells);
    // Cleared only now, as the steps above still read the ability's data through the command.
    _command = nullptr;
    _phase = Phase::None;
    _targetPositions.clear();
    _currentlyRenderingTells.clear();
    _effectContextStatTracker = nullptr;
}

// Only the slot that the ability was cast from is touched: an active ability starts the active
// cooldowns of all mates, but not the epic ones. An ability in neither slot starts none.
static void TriggerCooldownsOfSquad(const Unit& caster, const Ability& cast) {
    for (auto slot : {&Unit::ActiveAbility, &Unit::EpicAbility})
        if ((caster.*slot).get() == &cast)
            for (const Ref<Unit>& mate : caster.Squad()->Units)
                if (mate && (*mate).*slot)
                    ((*mate).*slot)->AbilityInfo.TriggerCooldown();
}

void CastingState::FinishCast(AbilityCommand& command) {
    ::Ability& ability = *command.Ability;
    // Filled in before the command is marked complete, so that whoever looks at a completed
    // command finds its targets.
    command.TargetsHit.assign(_unit->PreviousTargets()->begin(), _unit->PreviousTargets()->end());
    command.MarkComplete();
    OnAbilityExecuteComplete.Invoke(&ability.AbilityInfo);

    ability.AbilityInfo.TriggerCooldown();
    if (_unit->Squad() && DebugUtility::TriggerActiveAbilityCooldownsForWholeSquad)
        TriggerCooldownsOfSquad(*_unit, ability);
    if (_unit->Squad() && ability.SquadManaCost > 0)
        SpendSquadMana(ability);
    // The unit's own mana is separate from the squad's, and one cast may cost both. Units without
    // this stat pay nothing.
    if (Stat* mana = _unit->Stats.Stat(StatType::ManaPoints))
        mana->ApplyDelta(-ability.Data()->_manaCost);
    if (!ability.Data()->_offGlobalCooldown && &ability != _unit->ActiveAbility.get())
        _unit->ResetGlobalCoolDown();
}

/// What is used grows dearer, and all else cheaper, as the arena's rules say.
void CastingState::SpendSquadMana(::Ability& ability) {
    Squad& squad = *_unit->Squad();
    // Pays the present price; the new one, set below, holds from the next cast on.
    squad.ModifyMana(-ability.SquadManaCost);
    squad.SetRandomActiveAbilityUnit();

    const PvPGlobalsData& globals = *ServiceLocator::Get<StaticDataManager>()->Get<PvPGlobalsData>();
    // A delta of 0 leaves a price alone and doesn't even clamp it. Without active ability data
    // there is no original cost to clamp against.
    auto reprice = [&](::Ability& priced, int delta) {
        if (delta != 0 && priced.ActiveAbilityData)
            priced.SetSquadManaCost(
                ClampPvpAbilityManaCost(priced.SquadManaCost + delta, globals, priced.ActiveAbilityData->SquadManaPoolCost()));
    };
    reprice(ability, globals._onSkillActivateManaDeltaModifier);
    for (const Ref<Unit>& mate : squad.Units)
        if (mate)
            for (::Ability* other : {mate->ActiveAbility.get(), mate->EpicAbility.get()})
                if (other && other != &ability)
                    reprice(*other, globals._onOtherSkillActivateManaDeltaModifier);
}

// Limits the distance from the original cost first, then the cost itself. With an original of 4,
// deltas from -2 to 2 and costs from 1 to 5, a value of 7 becomes 6 and then 5. A largest delta of
// 0 or less switches the first step off.
int CastingState::ClampPvpAbilityManaCost(int val, const PvPGlobalsData& pvpGlobals, int originalManaCost) {
    if (pvpGlobals._maxSkillManaCostDelta > 0) {
        if (val - originalManaCost < pvpGlobals._minSkillManaCostDelta)
            val = originalManaCost + pvpGlobals._minSkillManaCostDelta;
        else if (val - originalManaCost > pvpGlobals._maxSkillManaCostDelta)
            val = originalManaCost + pvpGlobals._maxSkillManaCostDelta;
    }
    // The lower bound is applied last, so it wins if the two bounds ever cross.
    return std::max(pvpGlobals._minSkillManaCost, std::min(val, pvpGlobals._maxSkillManaCost));
}
