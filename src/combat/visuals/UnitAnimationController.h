#pragma once
#include "engine/base/Curve.h"
#include "engine/scene/Component.h"

class AbilityInfo;
class FigureAnimator;

/// Drives the animator of a unit's figure by the parameters that the rig's states ask for. Without a figure it does nothing.
class UnitAnimationController : public Component {
    OBJECT(UnitAnimationController, Component)
public:
    enum class CastingAnimState { NotCasting, CastExecute, CastLoop };

    static constexpr int WEAPON_ATTACK_COMBO_MAX = 3;
    static inline const std::string NORAMLIZED_MOVE_SPEED = "NormalizedMoveSpeed", MOVE_SPEED_MULTIPLIER = "MoveSpeedMultiplier",
                                    COMBAT_SPEED_MULTIPLIER = "CombatSpeedMultiplier", IS_STUNNED = "IsStunned",
                                    CASTING_STATE = "CastingState", INSTANT_CAST = "InstantCast",
                                    BASIC_WEAPON_ATTACK = "BasicWeaponAttack",
                                    BASIC_WEAPON_ATTACK_COMBO = "BasicWeaponAttackCombo",
                                    SPECIAL_WEAPON_ATTACK = "SpecialWeaponAttack", IS_DEAD = "IsDead",
                                    CASTING_LOOP_ID = "CastingLoopId", CASTING_EXECUTE_ID = "InstantCastId", INTRO = "Intro",
                                    FLINCH = "Flinch", REVIVING = "Reviving";

    Curve _moveSpeedCurve = Curve::EaseInOut(0, 0, 1, 1);
    float _moveSpeedTransitionDuration = 0.2f;  // seconds

    /// Only while it is does the figure take steps: one that is pushed slides.
    bool IsMoving() const { return _targetNormalizedMoveSpeed > 0; }
    void SetIsMoving(bool moving);
    float MoveSpeedMultiplier() const { return _moveSpeedMultiplier; }
    void SetMoveSpeedMultiplier(float multiplier);
    float IdleSpeedMultiplier() const { return _idleSpeedMultiplier; }
    void SetIdleSpeedMultiplier(float multiplier);
    float CombatSpeedMultiplier() const;
    void SetCombatSpeedMultiplier(float multiplier);
    bool IsStunned() const;
    void SetIsStunned(bool stunned);
    bool IsDead() const;
    void SetIsDead(bool dead);
    bool IsReviving() const;
    void SetIsReviving(bool reviving);
    /// The form's name is a parameter too, so that poses and parts of the figure can belong to it.
    void SetForm(const std::string& before, const std::string& now);
    CastingAnimState CastingState() const;
    void SetCastingState(CastingAnimState state);
    int CastingLoopId() const;
    void SetCastingLoopId(int id);
    int CastingExecuteId() const;
    void SetCastingExecuteId(int id);

    void DoInstantCastAbility(const AbilityInfo& ability);
    void DoBasicAttack();
    void DoDashAnimation(int animationId);
    void DoCelebration();
    void Flinch();
    /// One that the rig's states ask for, or the name of any other motion that the figure knows.
    void SetTrigger(std::string_view name);
    void ResetTriggers();
    /// Back to standing or walking; but the dead stay down, and the stunned dazed.
    void ResetAnimation();
    /// `startTime` is a share of its length.
    void PlayAnimation(const std::string& animationName, float startTime);
    /// Whether it does more than stand or walk.
    bool IsPlaying() const;

protected:
    void OnStarted() override;
    void OnFrame() override;

private:
    FigureAnimator* Animator() const;
    float Get(const std::string& parameter) const;
    void Set(const std::string& parameter, float value);

    mutable Ref<FigureAnimator> _animator;
    float _currentNormalizedMoveSpeed = 0, _targetNormalizedMoveSpeed = 0, _lastMovementChangeTime = 0;
    float _moveSpeedMultiplier = 1, _idleSpeedMultiplier = 1;
    int _weaponAttackComboCount = 0;
};
