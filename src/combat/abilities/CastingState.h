/*
 * Declares the state a unit is in while it casts: one command, and a timeline of deliveries sorted
 * by due time with an index that moves along it as the execution clock advances. The marks on the
 * ground are worked out from the deliveries still to come, and the zone tests read those same
 * marks, so what others avoid matches what is drawn. A delivery can end the cast or begin another,
 * so code that delivers compares the command before and after.
 */
#pragma once
#include "combat/effects/Effect.h"
#include "combat/movement/IZone.h"
#include "combat/movement/UnitState.h"

class AbilityInfo;
class Object;
class UnitPostRender;
struct AbilityCommand;
struct AbilityPayload;
struct AbilityTargeting;
struct PvPGlobalsData;
struct WalkedPath;

/// A unit casts an ability: it turns, lets the cast time pass, and delivers the payloads when they are due. Only a cast that
/// counts as done is paid for. What is about to land is marked on the ground, and others keep out of it.
class CastingState final : public UnitState, public IZone, public Referable {
public:
    enum class Phase { None, Casting, ExecutingPayloads, Rotating };

    /// One delivery.
    struct PayloadBlob {
        // Start payloads hold each target once; tick and end payloads keep the command's list,
        // repeats included. May be empty.
        std::vector<TargetRef> AimingTargets;
        // Points into the ability's data, which has to outlive the timeline. Delivery dereferences
        // it without a null test.
        const AbilityPayload* Payload = nullptr;
        float ExecutionTime = 0;  // from the end of the cast time
        // Set before the delivery is tried, so it is also true of one that failed. Success is what
        // tells them apart.
        bool HasExecuted = false;
        bool Success = false;
    };

    CastingState();

    Signal<AbilityInfo*> OnAbilityExecute;
    Signal<AbilityInfo*> OnAbilityExecuteComplete;  // also of a canceled cast
    Signal<Unit*, std::shared_ptr<AbilityCommand>>& OnAbilityCastStarted() const;

    void EnterCastingState(std::shared_ptr<AbilityCommand> command);
    void Enter() override;
    void Update() override;
    void Exit() override;
    bool CanBeInterrupted(InterruptSource source) const override;

    Phase CurrentPhase() const { return _phase; }
    bool Canceled() const { return _canceled; }
    // Nothing, or 0, between casts.
    const std::shared_ptr<AbilityCommand>& Command() const { return _command; }
    std::shared_ptr<::Ability> Ability() const;
    AbilityInfo* CurrentAbilityInfo() const;
    float OriginalCastTime() const;
    float NormalizedCastTimeRemaining() const;
    float CastTimeRemaining() const { return _castTimeRemaining; }
    const std::vector<PayloadBlob>& PayloadTimeline() const { return _payloadTimeline; }

    Vec3 GetTargetPosition() const;
    /// One at least.
    std::vector<Vec3> GetTargetPositions() const;
    Vec3 GetOriginPosition(const AbilityTargeting& targeting) const;

    std::vector<const AbilityPayload*> CurrentlyRenderingTells() const;
    bool AnyRenderingTells() const { return !_currentlyRenderingTells.empty(); }
    /// Warnings are ignored only beside a real tell.
    bool InZone(Vec3 position, float radius, bool ignoreWarningTells) const override;
    // Tests one shape at the cast's target positions, whether or not a tell for it is showing.
    bool InZone(Vec3 position, const AbilityTargeting& targeting, std::optional<float> overrideScale, float radius) const;

    static int ClampPvpAbilityManaCost(int val, const PvPGlobalsData& pvpGlobals, int originalManaCost);

private:
    struct Tell {
        const AbilityPayload* Payload;
        // Set when a projectile on the way to the payload overrides the scale; the outermost
        // override wins.
        std::optional<float> Scale;  // instead of the caster's

        bool IsWarning() const;
    };

    const AbilityData& Data() const;
    std::string UnitRecordName() const;
    Vec3 AimWithoutTarget() const;
    void ChooseFacing();
    bool UpdateHeading();
    bool CanGoOn();
    void StartCastingAbility();
    void StartExecutingPayloads();
    void UpdateCastTime();
    void UpdateExecution();
    void Complete();

    // With targets A, A, B, asking for 1 gives A, B, asking for 2 gives A, and asking for 3 gives
    // nothing.
    static std::vector<TargetRef> ChosenAtLeast(const std::vector<TargetRef>& targets, int times);
    void BuildPayloadTimeline();
    void AddStartPayloads(float multiplier);
    void AddTickPayloads(float multiplier);
    void AddEndPayloads(float multiplier);
    void ComplainOfTiming(const std::string& complaint) const;
    // After false, the timeline and command may belong to another cast, so the caller must not go
    // on with this one.
    bool ExecuteTimelineEffects();
    bool Deliver(const AbilityPayload& payload, const std::vector<TargetRef>& aimingTargets);
    bool ApplyAbilityEffects(const EffectList& effects);
    bool AnyEffectsApplied() const;

    void FinishCast(AbilityCommand& command);
    void SpendSquadMana(::Ability& ability);

    // The second argument is the chain of payloads already walked through, which stops projectiles
    // that carry each other from recursing forever.
    static std::optional<Tell> TryGetTellTargeting(const AbilityPayload& payload, const WalkedPath& before);
    void DetermineCurrentlyRenderingTells(bool findNext);
    Vec3 OriginAt(const AbilityTargeting& targeting, Vec3 targetPosition) const;
    void RenderTells();
    void PlayFXForPayload(const AbilityPayload& payload, const std::vector<TargetRef>& aimTargets);
    void StopLoopingCastFx();

    Phase _phase = Phase::None;
    bool _canceled = false;
    UnitPostRender* _unitPostRender;
    std::shared_ptr<AbilityCommand> _command;
    float _abilityExecutionCancelableTime = 0;
    // The execution time is what the timeline's due times are compared with, so both count from
    // the end of the cast time. The duration bounds tick payloads and places the end payloads.
    float _abilityDuration = 0, _abilityExecutionTime = 0, _castTimeRemaining = 0;
    Ref<Object> _loopingFX;
    std::shared_ptr<EffectContextStatTracker> _effectContextStatTracker;
    std::vector<PayloadBlob> _payloadTimeline;
    // The next delivery to make; those before it have been tried.
    size_t _payloadTimeineExecutionIndex = 0;
    // Warnings first, then real tells, each group in timeline order.
    std::vector<Tell> _currentlyRenderingTells;
    // Empty means that the positions are asked for anew at each use.
    std::vector<Vec3> _targetPositions;  // if the record locks them
    bool _facingTrackTarget = false;
    std::optional<Vec3> _facingDesiredLookAtPoint;
    int _randomSeed = 0;
};
