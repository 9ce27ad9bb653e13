#pragma once
#include "assets/StringAudioClipDictionary.h"
#include "combat/ai/ICombatInteractable.h"
#include "combat/units/FilterableScope.h"
#include "combat/units/TargetRef.h"
#include "engine/scene/Component.h"
#include "model/stats/StatSimulation.h"

class Ability;
class AbilityInfo;
class BuffEffect;
class BuffSimulation;
class CastingState;
class Collider;
class Effect;
class EncounterManager;
class LocatorSet;
class Squad;
class StatEffect;
class ThreatTable;
class UnitAnimationController;
class UnitManager;
class UnitMaterialController;
class UnitStateMachine;
class UnitStrategyDriver;
class UnitVisuals;
enum class InterruptSource;
enum class UnitCapability : int;
struct AbilityCommand;
struct AbilityData;
struct ActiveAbilityDataEntry;
struct AIStrategyData;
struct BattleData;
struct BuffData;
struct Character;
struct CharacterClassData;
struct CombatGlobalsData;
struct EffectContext;
struct EffectData;
struct EquipmentData;
struct GodAbilityData;
struct LootBoxData;
struct Mod;
struct UnitData;
struct UnitDataTracker;

/// Somebody in the world: a character, a pet, an enemy, a battle's unseen director. The component on its figure, which ties its
/// stats, buffs, abilities, state and judgement together. Destroyed, it leaves remains that can still be read.
class Unit final : public Component, public ICaster, public ITargetable {
    OBJECT(Unit, Component)
public:
    using BuffList = std::vector<const BuffData*>;
    using ModList = std::vector<std::shared_ptr<const Mod>>;

    // Of its template.
    StringAudioClipDictionary _audioClips;  // by the cues of its figure
    bool _showTargetLine = false;           // for as long as there is a target

    Signal<Unit*> OnDeath, OnResurrect, OnFormChange, OnActiveAbilityQueued, OnActiveAbilityExecuted;
    Signal<Unit*, std::shared_ptr<AbilityCommand>> OnAbilityCastStarted;
    Signal<const StatEffect&, float> OnRecieveHpStatEffect;  // with what was applied

    const ::UnitData* UnitData = nullptr;
    std::shared_ptr<const ::Character> Character;              // if it was made from one
    const ::CharacterClassData* CharacterClassData = nullptr;  // if its class is a character's
    const ::AIStrategyData* AIStrategyData = nullptr;
    int CurrentLevel = 1;
    bool PlayerControlled = false;
    bool IsCharacter = false;  // one of the player's
    bool IsMainTank = false;
    std::string UnitForm;
    std::vector<std::string> Tags;
    Ref<Unit> SummonedBy;
    const LootBoxData* LootDrop = nullptr;
    std::vector<const EquipmentData*> Equipment;
    ModList Mods;
    BuffList AdditionalStartingBuffs, BakedStatBuffs;

    mutable StatSimulation Stats;  // which makes a missing stat when it is read
    std::unique_ptr<BuffSimulation> Buffs;
    std::unique_ptr<::ThreatTable> ThreatTable;
    std::unique_ptr<UnitStateMachine> StateMachine;
    std::unique_ptr<UnitStrategyDriver> StrategyDriver;
    std::shared_ptr<UnitDataTracker> DataTracker;
    std::unique_ptr<UnitVisuals> Visuals;  // circle, lines and tints
    std::shared_ptr<Ability> ActiveAbility, EpicAbility;
    Ref<LocatorSet> Locators;
    Vec3 GroundPosition{0};
    float GlobalAbilityCoolDown = 0;
    float EncounterSightRangeOverride = 0;  // 0 for none

    /// Both end by registering it with the unit manager.
    void Init(const ::UnitData* unitData, bool playerControlled, int level, float scale, const ::AIStrategyData* overrideAI,
              BuffList additionalBuffs = {});
    void Init(const ::UnitData* unitData, std::shared_ptr<const ::Character> character, ModList mods,
              const ::AIStrategyData* overrideAI, BuffList buffs, bool isPlayerControlled, float scale);
    void InitEncounterDirector(const BattleData& battleData, bool playerControlled,
                               const std::vector<const GodAbilityData*>& abilities);
    void BakeStatsWithEquipBaseBuffs(const ::Character* character, ModList mods);
    void ExecuteSpawnAbilities();
    void UpdateTick();
    /// Takes it out of the unit manager, for good: destroyed after this, it leaves no remains.
    void Clear();

    /// Zero once it is destroyed.
    Vec3 Position() const override;
    Vec3 Forward() const override;
    Unit* Source() const override { return const_cast<Unit*>(this); }
    const std::vector<Ref<Unit>>* PreviousTargets() const override { return &_previousTargets; }
    float Scale() const override { return _scaleCached; }
    float Radius() const override { return _radiusCached; }
    float Height() const override { return _heightCached; }
    bool IsDestroyed() const override { return Component::IsDestroyed(); }
    bool InRange(Vec3 point, float radius) const override;
    using ITargetable::InRange;
    /// On the ground, to the target's edge.
    float DistanceToTarget(const ITargetable& target) const;
    float DistanceToPosition(Vec3 point) const;
    Vec3 CenterOfMass() const;
    Vec3 GetNearestPositionOnCollider(Vec3 point) const;
    /// Turns it on the ground. Zero leaves it as it stands.
    void SetForward(Vec3 forward);
    /// By a step's few degrees, or at once if it faces away.
    void TurnToward(Vec3 direction);
    void LookAt(Vec3 point) { SetForward(point - Position()); }

    Stat* HitPointsStat() const { return Stats.HitPoints(); }
    bool IsAlive() const { return HitPointsStat() && HitPointsStat()->Current() > 0; }
    float NormalizedHealthRemaining() const;
    float NormalizedManaRemaining() const;
    bool HasCapability(UnitCapability capability) const;
    bool CanBeTargeted() const;
    bool CanBeInteractedWith() const;
    bool IsMainBoss() const;
    bool IsCompletingDeathAbility() const { return !IsAlive() && _isFirstDeath; }
    bool IsCinematic() const;
    /// An enemy who waits, his cooldowns too, until something threatens him.
    bool IsUnprovoked() const;
    /// Whether it goes after whoever threatens it most.
    bool FollowsThreat() const;
    bool IsStuck() const;
    void SetStuck(bool stuck) { _isStuck = stuck; }
    int MoveSpeed() const;
    float SkillSpeed() const;
    float CastSpeed() const;
    float SightRange() const;
    const CombatGlobalsData& CombatGlobals() const { return *_combatGlobals; }
    /// Below 1 is faster; 0 when it can't act at all.
    float GetSkillSpeedDurationMultiplier() const;
    float GetCastSpeedDurationMultiplier() const;

    const std::shared_ptr<::Squad>& Squad() const { return _squad; }
    void SetSquad(std::shared_ptr<::Squad> squad);
    /// What it must stay near, if anything.
    TargetRef GetTetherLeader();

    /// Without the active and the epic one.
    const std::vector<std::shared_ptr<Ability>>& Abilities() const { return _abilities; }
    std::shared_ptr<Ability> FindOrCreateAbilityByData(const AbilityData* abilityData, const Ability* sourceAbility = nullptr);
    int GetAbilityLevel(const std::string& abilityGuid) const;
    bool AbilityEffectHasDelta(const EffectData& effectData, int amount) const;
    ::CastingState* CastingState() const { return _castingState; }
    bool IsCasting() const;
    bool IsExecutingAbility() const;
    float CastingPercentage() const;
    std::shared_ptr<Ability> ExecutingAbility();
    void ResetGlobalCoolDown();
    void ClearGlobalCooldown() { GlobalAbilityCoolDown = 0; }
    /// Once, and never itself.
    void AddPreviousTarget(Unit* target);
    void ClearPreviousTargets() { _previousTargets.clear(); }

    /// Back to searching, if its state gives way to that source.
    void Interrupt(InterruptSource source);
    /// `offset` is its number among those who got the order together.
    bool OrderToPosition(Vec3 position, int offset, const FocusRef& focus);
    bool OnSquadFocusChanged(const FocusRef& focus, bool hasPriority);
    /// Without targets it chooses its own.
    bool AttemptActiveAbility(bool allowCastInplace, const std::vector<TargetRef>& targets);
    bool AttemptEpicAbility(bool allowCastInplace, const std::vector<TargetRef>& targets);
    void AttemptAbility(const AbilityData* abilityData);
    bool CanExecuteActiveAbility() const;
    bool CanExecuteEpicAbility() const;
    bool CanInteruptForActiveAbility() const;

    /// Answers what was really applied.
    int ReceiveStatEffect(StatEffect& effect, int abilityEffectAmount);
    void ReceiveBuffEffect(const BuffData& buffData, const EffectContext& context);
    void ReceiveFormChange(Effect& effect, const std::string& newForm);
    bool RecieveExecuteEffect();
    bool Flinch();
    /// Unless a buff saves it; with its death ability first.
    void AttemptDeath();
    void Die();
    void Resurrect();

    ::UnitAnimationController* UnitAnimationController() const;
    ::UnitMaterialController* UnitMaterialController() const;
    /// With the body by the motion of that name, with the face by the emote; many names are both.
    void DoEmote(std::string_view name) const;
    /// The player's units are easier to hit with a finger.
    void EnableInflateCollider(bool enable);

protected:
    void OnDestroyed() override;
    bool LeavesRemains() const override { return !_isCleared; }

private:
    void InitBody(const ::UnitData* unitData, bool playerControlled, int level);
    void InitMind(const ::AIStrategyData* profile, const BattleData* battle);
    void InitStats(float scale);
    void InitAbilities();
    void InitCharacterAbilities();
    std::shared_ptr<Ability> MakeActiveAbility(const ActiveAbilityDataEntry& entry) const;
    void InitCollider();
    void BakeStats();
    void ScaleStartingCooldowns();
    float DurationMultiplier(StatType speedStat, float divider) const;
    /// Each once, with whether it is the active or the epic one.
    template <class Visit> void ForEachAbility(Visit visit) const {
        for (const auto& ability : _abilities)
            if (ability != ActiveAbility)
                visit(*ability, false);
        for (Ability* ability : {ActiveAbility.get(), EpicAbility.get()})
            if (ability)
                visit(*ability, true);
    }

    void UpdateThreatTable();
    void UpdateMana();
    void UpdateAbilityCooldowns();
    void OnBuffChanged();
    void OnBuffRefreshed();
    void StopFollowingBuffs();
    void OnMoveSpeedChanged();
    void OnSkillSpeedChanged();
    void OnScaleChanged();
    void CacheSize();
    void OnAbilityExecute(AbilityInfo* ability);
    void OnAbilityExecuteComplete();

    UnitManager* _unitManager = nullptr;
    EncounterManager* _encounterManager = nullptr;
    const CombatGlobalsData* _combatGlobals = nullptr;
    ::CastingState* _castingState = nullptr;
    mutable Ref<::UnitAnimationController> _unitAnimationController;
    mutable Ref<::UnitMaterialController> _unitMaterialController;
    std::shared_ptr<::Squad> _squad;
    std::vector<std::shared_ptr<Ability>> _abilities;
    std::vector<Ref<Unit>> _previousTargets;
    Ref<Collider> _collider;
    float _colliderRadius = 0, _colliderHeight = 0;
    Vec3 _originalObjectScale{1};
    float _scaleCached = 1, _radiusCached = 0, _heightCached = 0;
    float _lastManaTickTime = 0;
    std::optional<float> _deathTime;
    bool _initialized = false, _isCleared = false, _isStuck = false;
    bool _isFirstDeath = true, _diedThisFrame = false;
};

/// A destroyed one too, as long as it can be read.
inline Unit* UnitOrRemains(const Ref<Unit>& unit) { return static_cast<Unit*>(unit.Readable()); }
