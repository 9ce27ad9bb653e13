/*
 * Groups units under a leader and keeps what they share: mana, focus and the units whose active
 * and epic abilities are used. Deaths and resurrections of members reach OnMemberDiedOrRose, which
 * picks a new leader or, in the arena, a new active ability unit. Update regenerates mana,
 * refreshes the focus and, under autoplay, tries those abilities. Squads are made through Create,
 * because members receive a shared pointer to their squad.
 */
#include "combat/ai/Squad.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/abilities/Ability.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitVisuals.h"
#include "model/battle/BattleType.h"
#include "model/characters/CharacterClassData.h"
#include "model/units/AIStrategyData.h"
#include "services/ServiceLocator.h"

static bool IsLiving(const Ref<Unit>& member) { return member && member->IsAlive(); }

std::shared_ptr<Squad> Squad::Create(const std::vector<Unit*>& units, const AIStrategyData* ai) {
    auto squad = std::make_shared<Squad>();
    ServiceLocator::Populate(squad->_unitManager, squad->_encounterManager, squad->_battleInputManager);
    squad->Units.assign(units.begin(), units.end());
    squad->InitialLeader = squad->GetLeader(true);
    // A given strategy wins, otherwise the leader's is taken. If there is no living leader it
    // stays null, and AddNewUnit takes that of the unit it adds.
    squad->AIStrategy = ai || !squad->InitialLeader ? ai : squad->InitialLeader->AIStrategyData;
    for (Unit* unit : units)
        squad->InitNewUnit(unit);
    return squad;
}

void Squad::InitNewUnit(Unit* unit) {
    if (!unit)
        return;
    // Cleanup must remove both listeners, since they are registered with `this`.
    unit->OnDeath.AddListener(this, &Squad::OnMemberDiedOrRose);
    unit->OnResurrect.AddListener(this, &Squad::OnMemberDiedOrRose);
    unit->SetSquad(shared_from_this());
    // The first unit with an epic ability keeps this role; later ones do not replace it.
    if (!_epicAbilityUnit && unit->EpicAbility)
        _epicAbilityUnit = unit;
    if (const Unit* leader = GetLeader())
        IsPlayerControlled = leader->PlayerControlled;
}

std::string Squad::Path() const { return InitialLeader ? "the squad of " + InitialLeader->Path() : "a squad"; }

void Squad::AddNewUnit(Unit* unit) {
    if (!AIStrategy)
        AIStrategy = unit->AIStrategyData;
    Units.emplace_back(unit);
    InitNewUnit(unit);
    OnSquadMemberAdded.Invoke(shared_from_this());
}

void Squad::Cleanup() {
    for (const Ref<Unit>& member : Units)
        if (member) {
            member->OnDeath.RemoveListener(this, &Squad::OnMemberDiedOrRose);
            member->OnResurrect.RemoveListener(this, &Squad::OnMemberDiedOrRose);
        }
}

int Squad::IndexOf(const Unit* unit) const {
    // Compared through UnitOrRemains, so a member of whom only remains are left still has its
    // index.
    auto found = std::ranges::find(Units, unit, UnitOrRemains);
    return found == Units.end() ? -1 : int(found - Units.begin());
}

bool Squad::IsInArena() const { return _encounterManager->BattleType() == BattleType::PvPArena; }
Unit* Squad::ActiveAbilityUnit() const { return _activeAbilityUnit.Get(); }
Unit* Squad::EpicAbilityUnit() const { return _epicAbilityUnit.Get(); }

// The leader is the first living member in the order of `Units`. Without force the current one is
// returned even if dead, as long as the unit still exists.
Unit* Squad::GetLeader(bool forceRevaluate) {
    Unit* const before = _currentLeader.Get();
    if (before && !forceRevaluate)
        return before;
    auto first = std::ranges::find_if(Units, IsLiving);
    Unit* const leader = first == Units.end() ? nullptr : first->Get();
    // No change means no cooldown and no signal.
    if (leader == before)
        return leader;

    _currentLeader = leader;
    _activeAbilityUnit = leader && leader->ActiveAbility ? leader : nullptr;
    // A first leader starts without this cooldown; only a successor gets it. With 20 remaining
    // after the trigger, UpdateCooldown is passed 10.
    if (before && _activeAbilityUnit && !IsInArena()) {
        Log::Debug("triggering cooldown on active ability " + leader->Owner().Name() + " cuz of leader change");
        AbilityInfo& info = leader->ActiveAbility->AbilityInfo;
        info.TriggerCooldown();
        info.UpdateCooldown(info.CooldownRemaining / 2);
    }
    OnActiveAbilityUnitChanged.Invoke(ActiveAbilityUnit());
    return leader;
}

bool Squad::IsAlive() {
    const Unit* leader = GetLeader();
    return leader && leader->IsAlive();
}

void Squad::OnMemberDiedOrRose(Unit*) {
    // Outside the arena the leader is chosen anew, so a risen member that stands earlier in
    // `Units` takes the lead back. In the arena the leader stays, and only the active ability
    // passes on when its unit is dead or gone.
    if (!IsInArena() || !_currentLeader)
        GetLeader(true);
    else if (!_activeAbilityUnit || !_activeAbilityUnit->IsAlive())
        SetRandomActiveAbilityUnit();
}

void Squad::SetRandomActiveAbilityUnit() {
    if (!IsInArena())
        return;
    const auto candidates = FilterableScope(Units).Filter([this](const Ref<Unit>& member) {
        return member && member->IsAlive() && member->ActiveAbility && member != _activeAbilityUnit;
    });
    // The present unit is not a candidate, so if nobody else qualifies it keeps the role, even
    // when dead.
    if (!candidates.Any())
        return;
    _activeAbilityUnit = candidates[Random::Default().Next(0, candidates.Count())];
    OnActiveAbilityUnitChanged.Invoke(ActiveAbilityUnit());
}

void Squad::Update() {
    const auto first = std::ranges::find_if(Units, IsLiving);
    // Without a living member, or while the first one is in a cinematic, mana, focus and autoplay
    // all pause.
    if (first == Units.end() || (*first)->IsCinematic())
        return;
    UpdateManaTick(BattleTime::Delta());
    if (AIStrategy && AIStrategy->_updateSquadFocusOnTick)
        UpdateFocus();
    if (!_battleInputManager->Autoplay || !_unitManager->AnyEnemyHasThreat)
        return;
    if (_activeAbilityUnit)
        TryAutoExecuteActiveAbility(*_activeAbilityUnit, false);
    if (_epicAbilityUnit)
        TryAutoExecuteActiveAbility(*_epicAbilityUnit, true);
}

void Squad::InitMana(int max, int starting, float manaPerSecond) {
    _squadManaMax = max;
    _squadManaRegenPerSecond = manaPerSecond;
    SetSquadManaCurrent(starting);
}

// Stops at 0 but not at the maximum: 30 with a delta of -50 gives 0, while a large gain may go
// past the maximum.
void Squad::ModifyMana(int delta) { _squadManaCurrent_Internal = std::max(_squadManaCurrent_Internal + float(delta), 0.f); }

void Squad::UpdateManaTick(float deltaTime) {
    // Kept as a float, so that small gains add up: 2 per second over 0.05 seconds is 0.1. The cap
    // applies only to regeneration; mana already above the maximum is not cut back.
    if (_squadManaRegenPerSecond > 0 && SquadManaCurrent() < _squadManaMax)
        _squadManaCurrent_Internal =
            std::min(_squadManaCurrent_Internal + _squadManaRegenPerSecond * deltaTime, float(_squadManaMax));
}

float Squad::SquadManaNormalized() const { return _squadManaMax == 0 ? 0 : _squadManaCurrent_Internal / float(_squadManaMax); }

bool Squad::CanBeTargetedByPlayerSquad() {
    // A squad of the player's gets no leader here and so is never a target.
    const Unit* leader = IsPlayerControlled ? nullptr : GetLeader();
    return leader && leader->CanBeTargeted();
}

bool Squad::CanActiveAbilityTarget(const Unit* squadLeader, const Ability* ability) {
    if (!squadLeader || !ability || !ability->RequiresTargets())
        return false;
    const Unit* leader = GetLeader();
    // This squad is the target and its leader stands for it; `squadLeader` is the one who would
    // use the ability.
    return leader && leader->CanBeTargeted() &&
           UnitManager::ValidTargetForUnitAbility(*leader, *squadLeader, ability->Data()->_targetRequirements);
}

bool Squad::IsSelected() const {
    return std::ranges::any_of(_battleInputManager->MultiSelectedSquads,
                               [this](auto& selected) { return selected.get() == this; });
}

bool Squad::HaveHealCapability() const {
    // Asks the player's units as a whole, not just the members of this squad.
    return _unitManager->PlayerUnits().FirstOrDefault([](const Unit* unit) {
        return unit->IsAlive() && unit->CharacterClassData && unit->CharacterClassData->_role == ClassRoleType::Support;
    });
}

bool Squad::HaveResCapability() const {
    return _unitManager->PlayerUnits().FirstOrDefault([](const Unit* unit) {
        return unit->IsAlive() &&
               std::ranges::any_of(unit->Abilities(), [](auto& ability) { return ability->AbilityInfo.Resurrects; });
    });
}

void Squad::EnableSelectionFx(bool enable) {
    for (const Ref<Unit>& member : Units)
        if (member)
            member->Visuals->EnableSelectionFX(enable);
}

void Squad::EnableSquadSelectionFx(bool enable) {
    for (const Ref<Unit>& member : Units)
        if (member)
            member->Visuals->EnableSquadSelectionFX(enable);
}

void Squad::EnableGroundTargetFx(bool enable) {
    // Dead members are switched off even when `enable` is true.
    for (const Ref<Unit>& member : Units)
        if (member)
            member->Visuals->EnablePreviewLineFx(enable && member->IsAlive());
}

void Squad::SetPreviewTarget(Vec3 groundPos, const Gradient& gradient) {
    for (const Ref<Unit>& member : Units)
        if (member)
            member->Visuals->SetPreviewLineData(groundPos, gradient);
}
