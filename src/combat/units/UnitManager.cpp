/*
 * Keeps the register of units and squads and drives them step by step. Signals of registered units
 * and squads are passed on to this manager's own listeners, so others need listen in one place.
 * Tick lets the squads act first, then ranks threat and rebuilds the occupant lists that
 * IsOccupied reads, and then lets the units act on those fresh lists. A destroyed unit stays
 * registered until a tick removes it, whereas a death is handled at once through the unit's
 * signal.
 */
#include "combat/units/UnitManager.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/ai/Squad.h"
#include "combat/ai/ThreatTable.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/visuals/UnitGroundCircle.h"
#include "combat/visuals/UnitVisuals.h"
#include "engine/base/Ground.h"
#include "model/characters/CharacterClassData.h"
#include "model/units/UnitData.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"

FIELDS(UnitManager)
DEBUG_MEMBER(UnitManager::Debug_DisableIsOccupied, DebugToggleAttribute("Combat AI/DISABLE IS OCCUPIED"))

static FilterableScope<Unit*> ScopeOf(const std::vector<Ref<Unit>>& units) {
    // The scope gets a list of its own, so a loop over Units() may register or deregister units
    // without upsetting its iteration. Destroyed units whose remains can still be read are in it
    // too.
    auto readable = ListPool<Unit*>::Retrieve();
    for (const Ref<Unit>& unit : units)
        if (Unit* it = UnitOrRemains(unit))
            readable->push_back(it);
    return FilterableScope<Unit*>(std::move(readable));
}

FilterableScope<Unit*> UnitManager::Units() const { return ScopeOf(_units); }
FilterableScope<Unit*> UnitManager::PlayerUnits() const { return ScopeOf(_playerUnits); }

EncounterManager& UnitManager::Encounters() {
    // Looked up on the first call and kept from then on.
    if (!_encounterManager)
        ServiceLocator::Populate(_encounterManager);
    return *_encounterManager;
}

StringIntDictionary UnitManager::DeathTracker() const {
    StringIntDictionary deaths;
    for (const auto& [record, count] : _deathTracker)
        deaths[record->_guid] = count;
    return deaths;
}

void UnitManager::RegisterUnit(Unit* unit) {
    // Without this a second call would add the listeners again, and one death would count twice in
    // the tracker.
    if (std::ranges::count(_units, Ref(unit)))
        return;
    _units.emplace_back(unit);
    // Besides the player list, the occupant list of its side gets the unit at once, so that
    // IsOccupied sees it before the next CacheOccupants.
    if (unit->PlayerControlled)
        _playerUnits.emplace_back(unit);
    (unit->PlayerControlled ? _cachedPlayerUnitForOccupiedCheck : _cachedEnemyUnitForOccupiedCheck).emplace_back(unit);
    OnUnitAdded.Invoke(unit);
    unit->OnDeath.AddListener(this, &UnitManager::HandleUnitDeath);
    unit->OnAbilityCastStarted.AddListener(this, &UnitManager::ForwardCastStarted);
}

void UnitManager::DeregisterUnit(Unit* unit) {
    // Compares remains as well, so that Tick can still deregister a unit that is already
    // destroyed.
    auto isIt = [&](const Ref<Unit>& known) { return UnitOrRemains(known) == unit; };
    if (!std::erase_if(_units, isIt))
        return;
    std::erase_if(_playerUnits, isIt);
    // Goes out after the erasure: a listener that asks Units() no longer finds the unit.
    OnUnitRemoved.Invoke(unit);
}

void UnitManager::RegisterSquad(std::shared_ptr<Squad> squad) {
    if (std::ranges::count(_squads, squad))
        return;
    _squads.push_back(squad);
    _squadsInField.push_back(squad);
    squad->OnSquadMemberAdded.AddListener(this, &UnitManager::ForwardSquadMemberAdded);
    OnSquadAdded.Invoke(squad);
}

void UnitManager::DeregisterSquad(std::shared_ptr<Squad> squad) {
    if (!std::erase(_squads, squad))
        return;
    std::erase(_squadsInField, squad);
    squad->Cleanup();
    OnSquadRemoved.Invoke(squad);
}

void UnitManager::ForwardCastStarted(Unit* unit, std::shared_ptr<AbilityCommand> command) {
    OnAbilityCastStarted.Invoke(unit, command);
}
void UnitManager::ForwardSquadMemberAdded(std::shared_ptr<Squad> squad) {
    // Tick takes a squad out of the field once none of its members is left; a new member brings it
    // back here.
    if (!std::ranges::count(_squadsInField, squad))
        _squadsInField.push_back(squad);
    OnSquadMemberAdded.Invoke(squad);
}

void UnitManager::Clear(bool clearTracker) {
    // Told first, while the units still exist and the lists are still full.
    OnClearAll.Invoke();
    for (Unit* unit : Units())
        if (!unit->IsDestroyed())
            unit->Destroy();
    _units.clear();
    _playerUnits.clear();
    _squads.clear();
    _squadsInField.clear();
    // Lets the numbering of names in SpawnUnitInternal start afresh.
    _spawnCounts.clear();
    if (clearTracker) {
        _deathTracker.clear();
        DefeatedBosses.clear();
    }
    AnyEnemyHasThreat = AnyEnemiesAlive = false;
}

/// An exception ends one turn, not those of all behind it.
void UnitManager::Tick() {
    // The squad leaves the field but stays in _squads.
    std::erase_if(_squadsInField, [](const std::shared_ptr<Squad>& squad) {
        return std::ranges::none_of(squad->Units, [](const Ref<Unit>& member) { return bool(member); });
    });
    for (const std::shared_ptr<Squad>& squad : FilterableScope(_squadsInField))
        Frame::Guarded(*squad, [&] { squad->Update(); });
    RankThreat();
    CacheOccupants();
    for (Unit* unit : Units())
        if (unit->IsDestroyed())
            DeregisterUnit(unit);
        else
            Frame::Guarded(*unit, [&] { unit->UpdateTick(); });

    // Drops entries whose remains can't be read any more, which the loop above therefore didn't
    // see. No OnUnitRemoved goes out for them. Every player unit is also in _units, so the second
    // list needs a look just when the first one shrank.
    auto isGone = [](const Ref<Unit>& unit) { return !unit.Readable(); };
    if (std::erase_if(_units, isGone))
        std::erase_if(_playerUnits, isGone);
}

/// In the order in which the enemies name them.
void UnitManager::RankThreat() {
    // If three enemies name A, B and A as their highest threat, the ranking is A, B. A's visual
    // then gets 0, B's gets 1, and that of a player unit nobody names gets INT_MAX.
    auto ranking = ListPool<Unit*>::Retrieve();
    AnyEnemiesAlive = false;
    for (const Ref<Unit>& enemy : _units) {
        if (!enemy || enemy->PlayerControlled || !enemy->IsAlive())
            continue;
        AnyEnemiesAlive = true;
        if (Unit* target = enemy->ThreatTable->HighestThreatTarget(); target && !std::ranges::count(*ranking, target))
            ranking->push_back(target);
    }
    AnyEnemyHasThreat = !ranking->empty();
    for (const Ref<Unit>& unit : _playerUnits)
        if (unit) {
            const auto place = std::ranges::find(*ranking, unit.Get());
            unit->Visuals->UpdateThreatVisual(place == ranking->end() ? INT_MAX : int(place - ranking->begin()));
        }
}

// An enemy with class data goes into both lists, one without into the enemy list alone. The dead
// and the untargetable are in neither and so block no place. The lists settle who counts;
// positions are read when IsOccupied asks.
void UnitManager::CacheOccupants() {
    _cachedPlayerUnitForOccupiedCheck.clear();
    _cachedEnemyUnitForOccupiedCheck.clear();
    for (const Ref<Unit>& unit : _units) {
        if (!unit || !unit->IsAlive() || !unit->CanBeTargeted())
            continue;
        if (unit->PlayerControlled || unit->CharacterClassData)
            _cachedPlayerUnitForOccupiedCheck.push_back(unit);
        if (!unit->PlayerControlled)
            _cachedEnemyUnitForOccupiedCheck.push_back(unit);
    }
}

bool UnitManager::IsOccupied(Vec3 point, bool isPlayerControlled, const Unit* exclude, float pointRadius) const {
    if (Debug_DisableIsOccupied)
        return false;
    const auto& occupants = isPlayerControlled ? _cachedPlayerUnitForOccupiedCheck : _cachedEnemyUnitForOccupiedCheck;
    return std::ranges::any_of(occupants, [&](const Ref<Unit>& occupant) {
        const Unit* unit = occupant.Get();
        if (!unit || unit == exclude)
            return false;
        // A walking unit counts at its destination, not where it is now, so two units don't choose
        // the same spot while both are under way.
        const auto* walk = unit->StateMachine->Current<MoveToTargetState>();
        // With radii of 0.5 and 0.5 the reach is 1: a point 0.9 away is occupied, one exactly 1
        // away is free. Comparing squares saves the root.
        const float reach = unit->Radius() + pointRadius;
        return FlatDistanceSquared(walk ? walk->TargetPosition() : unit->Position(), point) < reach * reach;
    });
}

bool UnitManager::HasRoomFor(const Unit& unit, Vec3 point) const {
    // Asks both lists, since an enemy without class data is missing from the player's one.
    return !IsOccupied(point, true, &unit, unit.Radius()) && !IsOccupied(point, false, &unit, unit.Radius());
}

// The signal goes last, so its listeners find the count, the main tank, the threat and the
// defeated bosses already brought up to date.
void UnitManager::HandleUnitDeath(Unit* unit) {
    _deathTracker[unit->UnitData]++;
    // The flag is taken from the dead unit before an heir gets it, so the two don't hold it
    // together.
    if (std::exchange(unit->IsMainTank, false) && unit->PlayerControlled)
        PassOnMainTank();
    // The opponents' threat for the dead unit drops to 0.
    for (Unit* other : Units())
        if (other->PlayerControlled != unit->PlayerControlled)
            other->ThreatTable->SetThreat(unit, 0);
    if (unit->IsMainBoss()) {
        EnemyResult& result = DefeatedBosses.emplace_back();
        result.EnemyUnitDataId = unit->UnitData->_guid;
        result.MaxHealth = unit->HitPointsStat()->Max();
    }
    OnUnitDeath.Invoke(unit);
}

void UnitManager::PassOnMainTank() {
    // The lowest rank inherits: tanks before melee damage dealers, and those before everybody
    // else.
    auto rank = [](const Unit* unit) {
        const CharacterClassData& kind = *unit->CharacterClassData;
        return kind._role == ClassRoleType::Tank                                                 ? 0
               : kind._role == ClassRoleType::Damage && kind._rangeType == ClassRangeType::Melee ? 1
                                                                                                 : 2;
    };
    // The rank reads the class data without a check, so units that have none must be filtered out
    // here. If nobody is left, there is no main tank.
    const auto heirs = PlayerUnits().Filter([](const Unit* unit) { return unit->IsAlive() && unit->CharacterClassData; });
    if (Unit *heir = heirs.Best([&](const Unit* x, const Unit* y) { return Compare(rank(x), rank(y)); }))
        heir->IsMainTank = true;
}

// While the mode is on, just the selected squad keeps its ground circles and the colliders of
// living player units aren't inflated. Switching it off undoes both for all player squads,
// whichever was selected.
void UnitManager::OnSquadSelectedModeEnabled(const Squad* selectedSquad, bool enable) {
    for (const std::shared_ptr<Squad>& squad : _squads)
        for (const Ref<Unit>& unit : squad->Units) {
            if (!squad->IsPlayerControlled || !unit || !unit->IsAlive())
                continue;
            unit->EnableInflateCollider(!enable);
            if (UnitGroundCircle* circle = unit->Visuals->GroundCircle())
                circle->SetIsActive(!enable || squad.get() == selectedSquad);
        }
}
