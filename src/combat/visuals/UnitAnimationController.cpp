#include "combat/visuals/UnitAnimationController.h"
#include "combat/abilities/AbilityInfo.h"
#include "engine/render/FigureAnimator.h"
#include "engine/scene/Object.h"

FIELDS(UnitAnimationController, _moveSpeedCurve, _moveSpeedTransitionDuration)

FigureAnimator* UnitAnimationController::Animator() const {
    if (!_animator)
        _animator = Owner().GetInChildren<FigureAnimator>();
    return _animator.Get();
}

float UnitAnimationController::Get(const std::string& parameter) const {
    return Animator() ? Animator()->GetFloat(parameter) : 0;
}

void UnitAnimationController::Set(const std::string& parameter, float value) {
    if (Animator())
        Animator()->SetFloat(parameter, value);
}

void UnitAnimationController::OnStarted() { Set(NORAMLIZED_MOVE_SPEED, _currentNormalizedMoveSpeed); }

void UnitAnimationController::OnFrame() {
    const float NEAR = 1e-4f;
    float& current = _currentNormalizedMoveSpeed;
    if (current == _targetNormalizedMoveSpeed)
        return;
    const float share = std::clamp((Time::Now() - _lastMovementChangeTime) / _moveSpeedTransitionDuration, 0.f, 1.f);
    current = std::lerp(current, _targetNormalizedMoveSpeed, share);
    if (std::abs(current - _targetNormalizedMoveSpeed) > NEAR)
        return Set(NORAMLIZED_MOVE_SPEED, _moveSpeedCurve.Evaluate(current));
    current = _targetNormalizedMoveSpeed;
    Set(NORAMLIZED_MOVE_SPEED, current);
}

void UnitAnimationController::SetIsMoving(bool moving) {
    if (!Animator())
        return;
    _lastMovementChangeTime = Time::Now();
    _targetNormalizedMoveSpeed = moving ? 1 : 0;
    Set(MOVE_SPEED_MULTIPLIER, moving ? _moveSpeedMultiplier : _idleSpeedMultiplier);
}

void UnitAnimationController::SetMoveSpeedMultiplier(float multiplier) {
    if (!Animator())
        return;
    _moveSpeedMultiplier = multiplier;
    if (IsMoving())
        Set(MOVE_SPEED_MULTIPLIER, multiplier);
}

void UnitAnimationController::SetIdleSpeedMultiplier(float multiplier) {
    if (!Animator())
        return;
    _idleSpeedMultiplier = multiplier;
    if (!IsMoving())
        Set(MOVE_SPEED_MULTIPLIER, multiplier);
}

float UnitAnimationController::CombatSpeedMultiplier() const { return Get(COMBAT_SPEED_MULTIPLIER); }
void UnitAnimationController::SetCombatSpeedMultiplier(float multiplier) { Set(COMBAT_SPEED_MULTIPLIER, multiplier); }

bool UnitAnimationController::IsStunned() const { return Get(IS_STUNNED) != 0; }

void UnitAnimationController::SetIsStunned(bool stunned) {
    if (stunned == IsStunned())
        return;
    ResetTriggers();
    Set(IS_STUNNED, stunned);
}

bool UnitAnimationController::IsDead() const { return Get(IS_DEAD) != 0; }
void UnitAnimationController::SetIsDead(bool dead) { Set(IS_DEAD, dead); }
bool UnitAnimationController::IsReviving() const { return Get(REVIVING) != 0; }
void UnitAnimationController::SetIsReviving(bool reviving) { Set(REVIVING, reviving); }

void UnitAnimationController::SetForm(const std::string& before, const std::string& now) {
    if (!before.empty())
        Set(before, 0);
    if (!now.empty())
        Set(now, 1);
}

UnitAnimationController::CastingAnimState UnitAnimationController::CastingState() const {
    return CastingAnimState(ToInt(Get(CASTING_STATE)));
}
void UnitAnimationController::SetCastingState(CastingAnimState state) { Set(CASTING_STATE, float(state)); }
int UnitAnimationController::CastingLoopId() const { return ToInt(Get(CASTING_LOOP_ID)); }
void UnitAnimationController::SetCastingLoopId(int id) { Set(CASTING_LOOP_ID, float(id)); }
int UnitAnimationController::CastingExecuteId() const { return ToInt(Get(CASTING_EXECUTE_ID)); }
void UnitAnimationController::SetCastingExecuteId(int id) { Set(CASTING_EXECUTE_ID, float(id)); }

void UnitAnimationController::DoInstantCastAbility(const AbilityInfo& ability) {
    if (ability.Data()->_reverseAnimation)
        return;
    switch (ability.AnimationType()) {
    case AbilityAnimationType::WeaponBasic: return DoBasicAttack();
    case AbilityAnimationType::WeaponSpecial: return SetTrigger(SPECIAL_WEAPON_ATTACK);
    case AbilityAnimationType::Spell: return SetTrigger(INSTANT_CAST);
    case AbilityAnimationType::None: return;
    }
}

void UnitAnimationController::DoBasicAttack() {
    Set(BASIC_WEAPON_ATTACK_COMBO, float(_weaponAttackComboCount));
    SetTrigger(BASIC_WEAPON_ATTACK);
    _weaponAttackComboCount = (_weaponAttackComboCount + 1) % WEAPON_ATTACK_COMBO_MAX;
}

void UnitAnimationController::DoDashAnimation(int animationId) {
    SetCastingExecuteId(animationId);
    SetTrigger(INSTANT_CAST);
}

void UnitAnimationController::DoCelebration() { SetTrigger("Victory"); }
void UnitAnimationController::Flinch() { SetTrigger(FLINCH); }

void UnitAnimationController::SetTrigger(std::string_view name) {
    if (!name.empty() && Animator())
        Animator()->SetTrigger(std::string(name));
}

void UnitAnimationController::ResetTriggers() {
    if (Animator())
        for (const std::string* trigger : {&BASIC_WEAPON_ATTACK, &SPECIAL_WEAPON_ATTACK, &INSTANT_CAST, &FLINCH})
            Animator()->ResetTrigger(*trigger);
}

void UnitAnimationController::ResetAnimation() {
    if (Animator())
        Animator()->Settle();
}

void UnitAnimationController::PlayAnimation(const std::string& animationName, float startTime) {
    if (Animator())
        Animator()->Play(animationName, startTime);
}

bool UnitAnimationController::IsPlaying() const { return Animator() && !Animator()->IsAtRest(); }
