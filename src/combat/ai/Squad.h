#pragma once
#include "combat/ai/IActiveAbilityOwner.h"
#include "engine/base/Signal.h"

class Ability;
class BattleInputManager;
class Collider;
class EncounterManager;
class GroundPositionFocus;
class UnitManager;
struct AIStrategyData;
struct DangerZone;
struct FormationData;
struct Gradient;

/// Units that fight together: who leads them, what they are after, and the orders that they get as one.
class Squad final : public Referable,
                    public IActiveAbilityOwner,
                    public ICombatInteractable,
                    public std::enable_shared_from_this<Squad> {
public:
    /// A unit may be missing: the slot stays empty. Without a profile it takes its leader's.
    static std::shared_ptr<Squad> Create(const std::vector<Unit*>& units, const AIStrategyData* ai = nullptr);

    Signal<std::shared_ptr<Squad>> OnSquadMemberAdded;
    Signal<Unit*> OnActiveAbilityUnitChanged;  // perhaps to nobody

    const AIStrategyData* AIStrategy = nullptr;
    const ::FormationData* FormationData = nullptr;
    bool IsPlayerControlled = false;
    Ref<Unit> InitialLeader;
    std::vector<Ref<Unit>> Units;  // the first who lives leads

    std::string Path() const override;
    void AddNewUnit(Unit* unit);
    /// Stops listening to its members.
    void Cleanup();
    void Update();
    /// -1 for a stranger.
    int IndexOf(const Unit* unit) const;

    /// Unless it is chosen anew, the leader may be dead.
    Unit* GetLeader(bool forceRevaluate = false);
    bool IsAlive();
    Unit* ActiveAbilityUnit() const override;
    Unit* EpicAbilityUnit() const;
    /// In the arena only.
    void SetRandomActiveAbilityUnit();

    void InitMana(int max, int starting, float manaPerSecond);
    void ModifyMana(int delta);
    void UpdateManaTick(float deltaTime);
    /// 0 if it has no pool.
    int SquadManaMax() const { return _squadManaMax; }
    int SquadManaCurrent() const { return int(_squadManaCurrent_Internal); }
    void SetSquadManaCurrent(int mana) { _squadManaCurrent_Internal = float(mana); }
    float SquadManaFloatVal() const { return _squadManaCurrent_Internal; }
    float SquadManaNormalized() const;

    FocusRef CurrentFocus() const override { return _currentFocus; }
    /// Nothing while the focus is of another kind.
    template <class Kind> Kind* FocusAs() const {
        ICombatInteractable* focus = _currentFocus.get();
        return focus && typeid(*focus) == typeid(Kind) ? static_cast<Kind*>(focus) : nullptr;
    }
    /// A point on the ground or a hazard; nothing for a squad.
    const ITargetable* FocusedPlace() const { return _focusedPlace; }
    bool HasFocus() const { return _currentFocus != nullptr; }
    bool LockFocus() const { return _lockFocus; }
    void SetSquadFocus(FocusRef focus, float weight, bool lockFocus);
    std::shared_ptr<Squad> GetBestFocus(float& highestWeight);
    bool IsSquadFocusable(Squad& other);
    /// Notes on a point on the ground who has come near enough to it.
    bool IsFocusValid(ICombatInteractable& interactable);
    bool MemberHasFocusTarget(const Unit* target) const;
    std::vector<DangerZone> GetCurrentDangerZones() const;

    void OrderUnitsToMoveToPoint(Vec3 point, float radius, bool hold);
    void OrderUnitsToMoveToWaitPoint(Vec3 point, Collider* collider, bool waitForHealing, bool waitForever);
    void OrderUnitsToFocusInteractable(const FocusRef& interactable, std::optional<Vec3> point = {});
    bool OrderUseLeaderAbility(const std::vector<TargetRef>& targets, bool allowCastInPlace) override;
    bool OrderUseEpicAbility(const std::vector<TargetRef>& targets, bool allowCastInPlace);
    void TryAutoExecuteActiveAbility(Unit& unit, bool isEpic);

    bool CanBeTargetedByPlayerSquad() override;
    bool CanActiveAbilityTarget(const Unit* squadLeader, const Ability* ability);
    bool IsSelected() const;
    /// Both ask all of the player's units.
    bool HaveHealCapability() const;
    bool HaveResCapability() const;

    void EnableSelectionFx(bool enable) override;
    void EnableSquadSelectionFx(bool enable);
    void EnableGroundTargetFx(bool enable) override;
    void SetPreviewTarget(Vec3 groundPos, const Gradient& gradient);
    void ShowMoveArrows(Vec3 pos, bool hold) const;

private:
    void InitNewUnit(Unit* unit);
    void OnMemberDiedOrRose(Unit* member);
    bool IsInArena() const;

    void UpdateFocus();
    void StoreFocus(FocusRef focus);
    bool IsGroundFocusValid(GroundPositionFocus& focus) const;
    bool HasArrived(GroundPositionFocus& focus) const;
    bool NeedsHealing(const GroundPositionFocus& focus) const;
    void DistributeMove(Vec3 point, const FocusRef& focus, bool showMoveArrows);
    void DropGroundFocusAfterAbility(const Unit& caster);

    UnitManager* _unitManager = nullptr;
    EncounterManager* _encounterManager = nullptr;
    BattleInputManager* _battleInputManager = nullptr;
    FocusRef _currentFocus;
    const ITargetable* _focusedPlace = nullptr;
    bool _lockFocus = false;  // it was ordered, and gives way to no better one
    float _currentFocusWeight = 0;
    Ref<Unit> _currentLeader, _activeAbilityUnit, _epicAbilityUnit;
    int _squadManaMax = 0;
    float _squadManaRegenPerSecond = 0, _squadManaCurrent_Internal = 0;
};
