#include "combat/units/Unit.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/session/BattleEventLog.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/CastingState.h"
#include "combat/ai/Squad.h"
#include "combat/ai/ThreatTable.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/CinematicState.h"
#include "combat/movement/DashState.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/MovementStrategyModule.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/PushpullState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitAnimationController.h"
#include "combat/visuals/UnitMaterialController.h"
#include "combat/visuals/UnitVisuals.h"
#include "engine/base/Ground.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Object.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/EffectData.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/units/AIStrategyData.h"
#include "model/units/UnitData.h"
#include "model/units/UnitDataTracker.h"

FIELDS(Unit, _audioClips, _showTargetLine)

static constexpr float TURN_STEP = 5, SNAP_ANGLE = 100;  // degrees, the first in a whole step
static constexpr float SMALLEST_SCALE = 0.01f;           // nothing has a place in a figure without size
static constexpr float INFLATION = 1.7f;

void Unit::UpdateTick() {
    if (!_initialized)
        return;
    _diedThisFrame = false;
    UnitMaterialController()->SetCenterOfMassDirty();
    if (!IsAlive() || IsCinematic()) {
        Visuals->UpdateGroundCircleRotation();
        return StateMachine->Update();
    }
    UpdateThreatTable();
    UpdateMana();
    StrategyDriver->ValidateCurrentState();
    StateMachine->Update();
    if (IsDestroyed())
        return;
    Buffs->Update();
    UpdateAbilityCooldowns();
    Visuals->UpdateGroundCircleRotation();
    if (_deathTime && BattleTime::Now() >= *_deathTime && IsAlive()) {
        HitPointsStat()->SetCurrent(0);
        AttemptDeath();
    }
    if (HitPointsStat()->Current() == 0)
        AddSaturating(DataTracker->NumFramesUndead, 1);
}

void Unit::UpdateThreatTable() {
    if (!FollowsThreat())
        return;
    for (Unit* other : PlayerControlled ? _unitManager->Units() : _unitManager->PlayerUnits())
        if (other->PlayerControlled != PlayerControlled && other->IsAlive() && ThreatTable->GetThreat(other) == 0 &&
            DistanceToTarget(*other) < SightRange())
            ThreatTable::AddThreatCalculated(
                *other, *this,
                std::max(other->Stats.Current(StatType::PhysicalPower), other->Stats.Current(StatType::MagicalPower)));
}

void Unit::UpdateMana() {
    if (BattleTime::Now() - _lastManaTickTime <= 1)
        return;
    Stats.Stat(StatType::ManaPoints)->ApplyDelta(Stats.Current(StatType::ManaPerSecond));
    _lastManaTickTime = BattleTime::Now();
}

void Unit::UpdateAbilityCooldowns() {
    if (IsUnprovoked())
        return;
    auto passed = [this](StatType speed, float divider) { return BattleTime::Delta() * (float(Stats.Current(speed)) / divider); };
    if (GlobalAbilityCoolDown > 0)
        GlobalAbilityCoolDown =
            std::max(GlobalAbilityCoolDown - passed(StatType::GlobalCoolDown, _combatGlobals->_globalCooldownRatingDivider), 0.f);
    const float ofKit = passed(StatType::CooldownSpeed, _combatGlobals->_cooldownSpeedDivider);
    const float ofActive = passed(StatType::ActiveAbilityCooldownSpeed, _combatGlobals->_cooldownSpeedDivider);
    ForEachAbility([&](Ability& ability, bool isActive) { ability.AbilityInfo.UpdateCooldown(isActive ? ofActive : ofKit); });
}

void Unit::ResetGlobalCoolDown() {
    const float own = UnitData->_globalCooldownOverride;
    GlobalAbilityCoolDown = own > 0 ? own : _combatGlobals->_globalAbilityCooldownSeconds;
}

void Unit::Clear() {
    _isCleared = true;
    if (!_initialized)
        return;
    StopFollowingBuffs();
    _unitManager->DeregisterUnit(this);
}

void Unit::OnDestroyed() {
    if (!std::exchange(_initialized, false))
        return;
    StateMachine->ChangeState(nullptr);
    Visuals->Clear();
    ThreatTable->Clear();
    StrategyDriver->Clear();
    StopFollowingBuffs();
    Buffs->DestroyFX();
}

void Unit::StopFollowingBuffs() {
    Buffs->OnBuffAdded.RemoveListener(this, &Unit::OnBuffChanged);
    Buffs->OnBuffRemoved.RemoveListener(this, &Unit::OnBuffChanged);
    Buffs->OnBuffRefreshed.RemoveListener(this, &Unit::OnBuffRefreshed);
}

void Unit::OnBuffChanged() {
    if (Buffs->IsStunned())
        StrategyDriver->ClearCurrentCommands();
    UnitAnimationController()->SetIsStunned(Buffs->IsStunned());
    const bool isSeen = HasCapability(UnitCapability::Render);
    if (_collider)
        _collider->SetEnabled(isSeen);
    UnitMaterialController()->EnableRenderers(isSeen);
    Visuals->UpdateMeshFx();
}

void Unit::OnBuffRefreshed() { Visuals->UpdateMeshFx(); }

void Unit::OnMoveSpeedChanged() {
    UnitAnimationController()->SetMoveSpeedMultiplier(MoveSpeed() <= 0 ? 0 : 1);
    UnitAnimationController()->SetIdleSpeedMultiplier(MoveSpeed() == 0 && Buffs->IsFrozen() ? 0 : 1);
}

void Unit::OnSkillSpeedChanged() { UnitAnimationController()->SetCombatSpeedMultiplier(SkillSpeed()); }

void Unit::OnScaleChanged() {
    if (_combatGlobals->_scaleStatDivider == 0)
        return Log::Error("BAD DATA: scaleStatDivider = 0!");
    CacheSize();
    Owner().SetLocalScale(_originalObjectScale * Scale());
    for (const std::shared_ptr<Ability>& ability : _abilities)
        ability->SetScale(Scale());
    Visuals->ResizeGroundCircle();
}

void Unit::CacheSize() {
    _scaleCached = std::max(float(Stats.Current(StatType::Scale)) / _combatGlobals->_scaleStatDivider, SMALLEST_SCALE);
    _heightCached = UnitData->_height * _scaleCached;
    _radiusCached = UnitData->_radius * _scaleCached;
}

void Unit::OnAbilityExecute(AbilityInfo* ability) {
    _encounterManager->BattleEventLog().AddSkillStartedEvent(*this, CommandAs<AbilityCommand>(StrategyDriver->CurrentCommand));
    if (ActiveAbility && ability == &ActiveAbility->AbilityInfo)
        OnActiveAbilityExecuted.Invoke(this);
}

void Unit::OnAbilityExecuteComplete() {
    _encounterManager->BattleEventLog().AddSkillCompleteEvent(*this, CommandAs<AbilityCommand>(StrategyDriver->CurrentCommand));
}

Vec3 Unit::Position() const { return IsDestroyed() ? Vec3(0) : Owner().Position(); }
Vec3 Unit::Forward() const { return IsDestroyed() ? Vec3(0, 0, 1) : Owner().Forward(); }

bool Unit::InRange(Vec3 point, float radius) const {
    const float reach = Radius() + radius;
    return !IsDestroyed() && reach > 0 && FlatDistanceSquared(Owner().Position(), point) < reach * reach;
}

float Unit::DistanceToTarget(const ITargetable& target) const { return DistanceToPosition(target.Position()) - target.Radius(); }
float Unit::DistanceToPosition(Vec3 point) const { return FlatDistance(Position(), point); }
Vec3 Unit::CenterOfMass() const { return IsDestroyed() ? Position() : UnitMaterialController()->CenterOfMass(); }

Vec3 Unit::GetNearestPositionOnCollider(Vec3 point) const {
    return _collider && _collider->Enabled() ? _collider->ClosestPoint(point) : Position();
}

void Unit::SetForward(Vec3 forward) {
    if (Normalized(Flat(forward)) != Vec3(0))
        Owner().SetRotation(Facing(Flat(forward)));
}

void Unit::TurnToward(Vec3 direction) {
    const Vec3 forward = Flat(Forward());
    SetForward(AngleBetween(forward, Flat(direction)) > SNAP_ANGLE
                   ? direction
                   : TurnedTowards(forward, direction, TURN_STEP * BattleTime::Share()));
}

void Unit::EnableInflateCollider(bool enable) {
    auto* capsule = dynamic_cast<CapsuleCollider*>(_collider.Get());
    if (!capsule || _colliderRadius <= 0 || _colliderHeight <= 0)
        return;
    capsule->_radius = _colliderRadius * (enable ? INFLATION : 1);
    capsule->_height = _colliderHeight * (enable ? INFLATION : 1);
}

/// Remains keep the one that they had.
template <class Controller> static Controller* ControllerOf(const Unit& unit, Ref<Controller>& known) {
    if (!known.Readable())
        known = unit.Owner().GetOrAdd<Controller>();
    return &*known;
}

UnitAnimationController* Unit::UnitAnimationController() const { return ControllerOf(*this, _unitAnimationController); }
UnitMaterialController* Unit::UnitMaterialController() const { return ControllerOf(*this, _unitMaterialController); }
void Unit::DoEmote(std::string_view name) const {
    UnitAnimationController()->SetTrigger(name);
    UnitMaterialController()->DoEmote(name);
}

float Unit::NormalizedHealthRemaining() const { return HitPointsStat() ? HitPointsStat()->Percentage() : 0; }
float Unit::NormalizedManaRemaining() const { return Stats.Stat(StatType::ManaPoints)->Percentage(); }
bool Unit::HasCapability(UnitCapability capability) const { return !Buffs->Prevents(capability); }
bool Unit::CanBeTargeted() const { return !IsDestroyed() && HasCapability(UnitCapability::CanBeTargetedByEnemies); }
bool Unit::CanBeInteractedWith() const { return !IsDestroyed() && HasCapability(UnitCapability::CanUserInteractWith); }
bool Unit::IsMainBoss() const { return UnitData->_isMainBoss; }
bool Unit::IsCinematic() const {
    return !StateMachine || !StateMachine->CurrentState() || StateMachine->Current<CinematicState>();
}

bool Unit::IsStuck() const {
    const auto* walk = StateMachine->Current<MoveToTargetState>();
    return _isStuck || (walk && !walk->PathValid());
}

bool Unit::IsUnprovoked() const {
    return !PlayerControlled && !UnitData->_focusNearestTargetIfNoThreat && !ThreatTable->EverHadThreat();
}

bool Unit::FollowsThreat() const {
    return AIStrategyData && AIStrategyData->_attackFocusStrategy == AttackFocusSelectionStrategy::HighestAggro;
}

int Unit::MoveSpeed() const { return Stats.Current(StatType::MoveSpeed); }
float Unit::SkillSpeed() const { return float(Stats.Current(StatType::SkillSpeed)) / 100; }
float Unit::CastSpeed() const { return float(Stats.Current(StatType::CastSpeed)) / 100; }

float Unit::SightRange() const {
    if (EncounterSightRangeOverride > 0)
        return EncounterSightRangeOverride;
    return UnitData->_sightRangeOverride > 0 ? UnitData->_sightRangeOverride : _combatGlobals->_defaultSightRange;
}

float Unit::DurationMultiplier(StatType speedStat, float divider) const {
    const auto speed = float(Stats.Current(speedStat));
    return speed <= 0 ? 0 : 1 / ((speed - divider) / divider + 1);
}

float Unit::GetSkillSpeedDurationMultiplier() const {
    return DurationMultiplier(StatType::SkillSpeed, _combatGlobals->_skillSpeedDivider);
}
float Unit::GetCastSpeedDurationMultiplier() const {
    return DurationMultiplier(StatType::CastSpeed, _combatGlobals->_castSpeedDivider);
}

void Unit::SetSquad(std::shared_ptr<::Squad> squad) {
    _squad = std::move(squad);
    StrategyDriver->OnAIStrategyChanged();
}

TargetRef Unit::GetTetherLeader() {
    if (SummonedBy && !_encounterManager->IsEncounterDirector(SummonedBy.Get()))
        return SummonedBy;
    if (const std::optional<Vec3> home = StrategyDriver->MovementModule->TryGetSquadHomePosition())
        return GroundPositionFocus::At(*home);
    return _squad ? _squad->GetLeader() : nullptr;
}

std::shared_ptr<Ability> Unit::FindOrCreateAbilityByData(const AbilityData* abilityData, const Ability* sourceAbility) {
    if (auto own = std::ranges::find(_abilities, abilityData, &Ability::Data); own != _abilities.end())
        return *own;
    auto isMadeOf = [&](const std::shared_ptr<Ability>& ability, auto entry) {
        return ability &&
               (ability->Data() == abilityData || (CharacterClassData && (CharacterClassData->*entry).Ability() == abilityData));
    };
    if (isMadeOf(ActiveAbility, &::CharacterClassData::_activeAbility))
        return ActiveAbility;
    if (isMadeOf(EpicAbility, &::CharacterClassData::_epicAbility))
        return EpicAbility;
    auto ability = std::make_shared<Ability>(abilityData, PlayerControlled, Scale(), false);
    if (sourceAbility) {
        ability->OverrideEffectValueDelta(sourceAbility->AbilityLevelEffectValueDelta);
        ability->OverridePercentChanceDelta(sourceAbility->AbilityPercentChanceDelta);
    }
    return ability;
}

int Unit::GetAbilityLevel(const std::string& abilityGuid) const {
    return Character ? CharacterUtils::AbilityUpgradeLevel(Character.get(), abilityGuid) : 0;
}

bool Unit::AbilityEffectHasDelta(const EffectData& effectData, int amount) const {
    return Stats.Stat(effectData._statType)->PotentialDelta(amount) != 0;
}

bool Unit::IsCasting() const { return _castingState->CurrentPhase() == ::CastingState::Phase::Casting; }
bool Unit::IsExecutingAbility() const { return _castingState->CurrentPhase() == ::CastingState::Phase::ExecutingPayloads; }
float Unit::CastingPercentage() const { return IsCasting() ? 1 - _castingState->NormalizedCastTimeRemaining() : 0; }

std::shared_ptr<Ability> Unit::ExecutingAbility() {
    return IsCasting() || IsExecutingAbility() ? FindOrCreateAbilityByData(_castingState->CurrentAbilityInfo()->Data()) : nullptr;
}

void Unit::AddPreviousTarget(Unit* target) {
    if (target != this && !std::ranges::count(_previousTargets, Ref(target)))
        _previousTargets.emplace_back(target);
}

void Unit::Interrupt(InterruptSource source) {
    if (StateMachine->CanBeInterrupted(source))
        StateMachine->ChangeToSearching();
}

bool Unit::OrderToPosition(Vec3 position, int offset, const FocusRef& focus) {
    auto* ground = dynamic_cast<GroundPositionFocus*>(focus.get());
    if (Buffs->IsCharmed() || !HasCapability(UnitCapability::Move)) {
        if (ground)
            ground->RegisterUnitComplete(this);
        return true;
    }
    if (!StrategyDriver->OrderToPosition(position, offset, focus, 0.f))
        return false;
    Interrupt(ground && ground->IsMovingOutOfDanger(*this) ? InterruptSource::PlayerInputHighPri : InterruptSource::PlayerInput);
    return true;
}

bool Unit::OnSquadFocusChanged(const FocusRef& focus, bool hasPriority) {
    if (!StrategyDriver->OnSquadFocusChanged(focus, hasPriority))
        return false;
    Interrupt(hasPriority ? InterruptSource::PlayerInput : InterruptSource::selfAI);
    return true;
}

bool Unit::AttemptActiveAbility(bool allowCastInplace, const std::vector<TargetRef>& targets) {
    if (!StrategyDriver->TryExecuteActiveSuperAbility(ActiveAbility, targets, allowCastInplace))
        return false;
    OnActiveAbilityQueued.Invoke(this);
    if (CanInteruptForActiveAbility())
        StateMachine->ChangeToSearching();
    return true;
}

bool Unit::AttemptEpicAbility(bool allowCastInplace, const std::vector<TargetRef>& targets) {
    if (!StrategyDriver->TryExecuteActiveSuperAbility(EpicAbility, targets, allowCastInplace))
        return false;
    if (CanInteruptForActiveAbility())
        StateMachine->ChangeToSearching();
    return true;
}

void Unit::AttemptAbility(const AbilityData* abilityData) {
    if (IsAlive() && HasCapability(UnitCapability::CastBasicAbility) &&
        StateMachine->CanBeInterrupted(InterruptSource::PlayerInput) &&
        StrategyDriver->TryExecuteAbility(FindOrCreateAbilityByData(abilityData), true, false))
        StateMachine->ChangeToSearching();
}

bool Unit::CanExecuteActiveAbility() const { return StrategyDriver->CanExecuteActiveAbility(ActiveAbility.get()); }
bool Unit::CanExecuteEpicAbility() const { return StrategyDriver->CanExecuteActiveAbility(EpicAbility.get()); }
bool Unit::CanInteruptForActiveAbility() const {
    return !StateMachine->Current<PushpullState>() && !StateMachine->Current<DashState>();
}
