/*
 * Chooses whom a unit attacks, whom it moves by and whom its abilities hit. UpdateFocuses picks an
 * attack target and a positioning target from the unit's AI profile, and SetFocuses stores them
 * for later checks and for squad members that copy their leader. For abilities,
 * GetTargetsForAbility narrows a scope of units step by step, and PickBestTargets then ranks what
 * is left by an override, an enemy priority or an ally priority. When the highest threat or the
 * squad's focus changes, the focuses are worked out anew before it is decided whether the running
 * commands are dropped.
 */
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/ai/Squad.h"
#include "combat/ai/ThreatTable.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "combat/visuals/UnitVisuals.h"
#include "engine/base/Ground.h"
#include "engine/base/MemberName.h"
#include "model/abilities/BuffData.h"
#include "model/characters/CharacterClassData.h"
#include "model/units/AIStrategyData.h"
#include "model/units/UnitData.h"

using UnitScope = UnitStrategyDriver::UnitScope;

// A null unit is simply not eligible, so an unset focus can be passed straight in.
static bool IsEligible(const Unit* unit) { return unit && unit->IsAlive() && unit->CanBeTargeted(); }
// Null both for a unit without a squad and for a squad whose focus is something other than a
// squad. A result that is not null therefore also proves that the unit has a squad.
static Squad* FocusedSquadOf(const Unit& unit) { return unit.Squad() ? unit.Squad()->FocusAs<Squad>() : nullptr; }

Unit* UnitStrategyDriver::CurrentFocusAttackableTarget() const { return _currentFocusAttackableTarget.Get(); }
Unit* UnitStrategyDriver::CurrentFocusPositioningTarget() const { return _currentFocusPositioningTarget.Get(); }

void UnitStrategyDriver::SetFocuses(::Unit* attackTarget, ::Unit* positioningTarget) {
    // Stored ahead of the early return, because the positioning target may change while the attack
    // target stays the same.
    _currentFocusPositioningTarget = positioningTarget;
    if (attackTarget == CurrentFocusAttackableTarget())
        return;
    // The new target is in place before the visuals are told, so that whoever asks for the focus
    // during that call gets the new one.
    _currentFocusAttackableTarget = attackTarget;
    Unit->Visuals->OnFocusAttackableTargetChanged();
}

void UnitStrategyDriver::UpdateFocuses() {
    // Without a profile both focuses are cleared. The two Choose methods read the profile without
    // a check of their own and rely on this one.
    if (!Unit->AIStrategyData)
        return SetFocuses(nullptr, nullptr);
    // Charm overrides the profile's strategies: the unit both attacks and follows the nearest of
    // its allies.
    const bool isCharmed = Unit->Buffs->IsCharmed();
    ::Unit* attackTarget = isCharmed ? Nearest(TargetAffiliation::AllyNotSelf) : ChooseAttackTarget();
    ::Unit* positioningTarget = isCharmed ? attackTarget : ChoosePositioningTarget(attackTarget);
    // Waiting holds back the attack focus alone. The positioning target was derived from the
    // attack target beforehand, so the unit can still move into place by a target it may not
    // attack yet.
    SetFocuses(WaitsForMainTank() ? nullptr : attackTarget, positioningTarget);
}

bool UnitStrategyDriver::WaitsForMainTank() const {
    // The main tank is exempt, since the others wait for its threat and it would otherwise wait
    // for itself. The wait is over for everyone as soon as the unit manager reports that any enemy
    // has threat.
    return Unit->AIStrategyData && Unit->AIStrategyData->_doNotEngageUntilMainTankHasThreat && !Unit->IsMainTank &&
           !_unitManager->AnyEnemyHasThreat;
}

Unit* UnitStrategyDriver::ChooseAttackTarget() const {
    const AIStrategyData& profile = *Unit->AIStrategyData;
    // A follower takes over the leader's stored focus as it is, even when it is null, and does not
    // fall back on its own strategy. The leader itself goes on to the switch below.
    if (profile._copySquadLeaderAttackFocus && Unit->Squad())
        if (const ::Unit* leader = Unit->Squad()->GetLeader(); leader && leader != Unit)
            return leader->StrategyDriver->CurrentFocusAttackableTarget();
    switch (profile._attackFocusStrategy) {
    case AttackFocusSelectionStrategy::ClosestInTargetedSquad:
        if (::Unit* target = ChooseInTargetedSquad())
            return target;
        // Reached when the squad has no enemy squad as its focus, or when nobody in that squad is
        // eligible; the nearest enemy then has to do.
        [[fallthrough]];
    case AttackFocusSelectionStrategy::Closest: return Nearest(TargetAffiliation::Enemy);
    case AttackFocusSelectionStrategy::HighestAggro: {
        ::Unit* target = Unit->ThreatTable->HighestThreatTarget();
        // If the unit with the highest threat cannot be targeted, there is no attack target at
        // all; the next one in the table is not tried.
        return target && target->CanBeTargeted() ? target : nullptr;
    }
    }
    // A strategy without a case is logged and leaves the unit without a target, so the battle goes
    // on.
    Log::Error("missing case for " + MemberName(profile._attackFocusStrategy));
    return nullptr;
}

Unit* UnitStrategyDriver::ChooseInTargetedSquad() const {
    const Squad* enemies = FocusedSquadOf(*Unit);
    if (!enemies)
        return nullptr;
    // The present target is kept for as long as it is eligible and belongs to the targeted squad.
    // Without this the unit could change targets whenever the order of its enemies shifts.
    if (::Unit* current = CurrentFocusAttackableTarget(); IsEligible(current) && enemies->IndexOf(current) >= 0)
        return current;
    ::Unit* best = nullptr;
    std::tuple<bool, bool, float> bestOrder;
    for (const Ref<::Unit>& enemy : enemies->Units) {
        if (!IsEligible(enemy.Get()))
            continue;
        // Tuples compare field by field, so distance only decides between enemies that are equal
        // in both flags. The unit's squad needs no check here, because the enemies were found
        // through it.
        const std::tuple order(Unit->Squad()->MemberHasFocusTarget(enemy.Get()), AbilityUtils::HaveLineOfSight(*Unit, *enemy),
                               Unit->DistanceToTarget(*enemy));
        // The first eligible enemy is taken without a look at bestOrder, which holds nothing
        // useful until then. On a full tie the one that comes earlier in the squad stays.
        if (!best || order < bestOrder) {
            best = enemy.Get();
            bestOrder = order;
        }
    }
    return best;
}

/// The affiliation is the others' view of it, so that one who is charmed counts for the other side.
Unit* UnitStrategyDriver::Nearest(TargetAffiliation affiliation) const {
    const Vec3 position = Unit->Position();
    ::Unit* nearest = nullptr;
    float least = 0;
    for (::Unit* other : _unitManager->Units()) {
        if (!UnitManager::MatchesAffiliation(*Unit, *other, affiliation) || !IsEligible(other))
            continue;
        // Squared distances have the same order as the distances themselves, so no root is needed.
        // The test for a missing nearest lets the first match in; without it no distance could be
        // less than the starting 0.
        if (const float distance = FlatDistanceSquared(position, other->Position()); !nearest || distance < least) {
            nearest = other;
            least = distance;
        }
    }
    return nearest;
}

// Needs a profile, which UpdateFocuses has made sure of. A null result is valid:
// IsOptimalRangeMoveNeeded then has nothing to measure from and lets a running move go on, unless
// a better command turns up.
Unit* UnitStrategyDriver::ChoosePositioningTarget(::Unit* attackTarget) const {
    const MoveFocusSelectionStrategy strategy = Unit->AIStrategyData->_moveFocusStrategy;
    switch (strategy) {
    case MoveFocusSelectionStrategy::None: return nullptr;
    case MoveFocusSelectionStrategy::MatchAttackFocus: return attackTarget;
    // The search goes through the player's units, whichever side this unit is on.
    case MoveFocusSelectionStrategy::FollowMainTank: return _unitManager->PlayerUnits().FirstOrDefault(&::Unit::IsMainTank);
    }
    Log::Error("missing case for " + MemberName(strategy));
    return nullptr;
}

// The unit handed in is not used, since UpdateFocuses reads the threat table itself where the
// strategy calls for it.
void UnitStrategyDriver::OnHighestThreatChanged(::Unit*) {
    if (!Unit->FollowsThreat())
        return;
    UpdateFocuses();
    UnitStateMachine& machine = *Unit->StateMachine;
    // Only a unit that is walking to a target, and may be interrupted by its own AI, starts over.
    // In any other state it keeps its commands and just has new focuses.
    if (!machine.Current<MoveToTargetState>() || !machine.CanBeInterrupted(InterruptSource::selfAI))
        return;
    // The commands go first, so that the search does not start with one that was meant for the
    // former target.
    ClearCurrentCommands();
    machine.ChangeToSearching();
}

// Returns true if the running commands were dropped to make way for the new focus, false if the
// unit carries on as before.
bool UnitStrategyDriver::OnSquadFocusChanged(const FocusRef& newFocus, bool hasPriority) {
    UpdateFocuses();
    // Depends on the update just above. If the squad turns to an enemy squad but this unit has no
    // attack target, it keeps what it is doing. A place, a hazard or no focus at all passes this
    // test even without a target.
    if (!CurrentFocusAttackableTarget() && dynamic_cast<const Squad*>(newFocus.get()))
        return false;
    // A player's order counts while it is being carried out and unfinished, or when it is next in
    // the queue; orders further back are not looked at. Such an order survives the change unless
    // the new focus has priority.
    const bool hasOrders = (CurrentCommand && !CurrentCommand->IsComplete && CurrentCommand->FromPlayerSquadOrder) ||
                           (!CommandQueue.empty() && CommandQueue.front()->FromPlayerSquadOrder);
    if (hasOrders && !hasPriority)
        return false;
    ClearCurrentCommands();
    return true;
}

// Measures from a point and not from a unit, so that the same filter serves for the squad leader,
// a held place and the unit itself.
static UnitScope Within(UnitScope targets, Vec3 origin, float range) {
    return std::move(targets).Filter([&](const Unit* target) { return AbilityUtils::TargetInRange(origin, target, range); });
}

/// Those who hold a place fight from it, and what matters little is left alone unless the squad is after it.
static UnitScope KeepToFocus(UnitScope targets, const Unit& unit, float range) {
    // Applies only once the unit stands in the place. The limit is what it could reach from the
    // inner edge: with range 10, a place of radius 4 and a unit of radius 1, its centre can be 3
    // from the middle, so targets up to 13 from the middle remain.
    if (const ITargetable* place = unit.Squad()->FocusedPlace(); place && place->InRange(unit))
        targets = Within(std::move(targets), place->Position(), range + place->Radius() - unit.Radius());
    Squad* enemies = FocusedSquadOf(unit);
    const Unit* leader = enemies ? enemies->GetLeader() : nullptr;
    // The leader stands for the whole squad: if it is of low priority, all its members are
    // excepted from the filter below. Without a leader nobody is excepted.
    const Squad* excepted = leader && leader->UnitData->_lowPriorityTarget ? enemies : nullptr;
    return std::move(targets).Filter([&](const Unit* target) {
        // Ordinary targets pass whatever squad they are in, so this does not limit the unit to the
        // focused squad. If only low-priority targets are around, the result may be empty.
        return !target->UnitData->_lowPriorityTarget || (excepted && target->Squad().get() == excepted);
    });
}

UnitScope UnitStrategyDriver::GetTargetsForAbility(const Ability& ability, bool bypassTetherCheck) const {
    return GetTargetsForAbility(ability, bypassTetherCheck, _unitManager->Units());
}

// Works by narrowing: each step takes the scope left by the one before, so a caller can start from
// any preselection. An empty scope simply stays empty.
UnitScope UnitStrategyDriver::GetTargetsForAbility(const Ability& ability, bool bypassTetherCheck,
                                                   UnitScope filteredTargets) const {
    const AbilityData& data = *ability.Data();
    const float range = ability.AimTargetRange;
    UnitScope targets = std::move(filteredTargets).Filter([&](const ::Unit* target) {
        return UnitManager::ValidTargetForUnitAbility(*target, *Unit, data._targetRequirements);
    });
    Squad* squad = Unit->Squad().get();
    // A follower may stray from its leader only so far, which bounds what it can ever hit. With
    // range 12 and a maximum distance of 8, targets farther than 20 from the leader are dropped.
    // With range 5 the condition fails and nothing is dropped here.
    if (const AIStrategyData* profile = Unit->AIStrategyData; profile && squad && range > profile->_maxDistanceFromSquadLeader)
        if (const ::Unit* leader = squad->GetLeader(); leader && leader != Unit)
            targets = Within(std::move(targets), leader->Position(), range + profile->_maxDistanceFromSquadLeader);
    // The bypass lifts only this narrowing by the squad's focus; the limit around the leader has
    // already been applied.
    if (!bypassTetherCheck && squad && squad->HasFocus())
        targets = KeepToFocus(std::move(targets), *Unit, range);
    // A unit that can walk may approach a target, so its present distance does not matter. One
    // that cannot, or an ability with ActiveAbilityData, has to reach the target from where the
    // unit stands.
    if (Unit->MoveSpeed() != 0 && Unit->HasCapability(UnitCapability::Move) && !ability.ActiveAbilityData)
        return targets;
    // A dash replaces the range if it is longer and is not added to it: range 3 and a dash of 10
    // give 10.
    return Within(std::move(targets), Unit->Position(), data._dashToTarget ? std::max(range, data._maxDashDistance) : range);
}

// Measures from the position handed in, which need not be where the caster stands now. The limits
// set by leader and squad focus play no part here.
UnitScope UnitStrategyDriver::GetTargetsInRange(const Ability& ability, const ::Unit& caster, Vec3 casterPosition) const {
    return _unitManager->Units().Filter([&](const ::Unit* target) {
        return UnitManager::ValidTargetForUnitAbilityInRange(*target, casterPosition, caster, ability.AimTargetRange,
                                                             ability.Data()->_targetRequirements);
    });
}

/// Mostly one is wanted, for which nothing needs to be put in order.
template <class Comparison> static UnitScope TakeBest(UnitScope targets, int count, bool allowDuplicates, Comparison compare) {
    // An empty scope goes the ordinary way below, so that Best is never asked to choose from
    // nothing.
    if (count == 1 && targets.Any())
        return UnitScope(ListPool<Unit*>::Retrieve({targets.Best(compare)}));
    return std::move(targets).OrderBy(compare).Take(count, allowDuplicates);
}

UnitScope UnitStrategyDriver::PickBestTargets(UnitScope targets, const Ability& ability, int desiredTargetCount,
                                              bool bypassAggroCheck) const {
    // An empty result can mean that there was nobody to pick or that the unit still waits for the
    // main tank. Abilities that do not target enemies are not held back by that wait.
    if (!targets.Any() || (ability.TargetsEnemies && !bypassAggroCheck && WaitsForMainTank()))
        return {};
    const AbilityData& data = *ability.Data();
    // An override in the ability's data wins over the priorities of the AI profile.
    if (data._aimTargetPriorityOverride != TargetPriorityOverride::None)
        return PickByOverride(std::move(targets), data, desiredTargetCount);

    // The profile's priorities count only within a squad. A unit without one is treated as having
    // no preference, even if it has a profile.
    const AIStrategyData* profile = Unit->Squad() ? Unit->AIStrategyData : nullptr;
    // A desired count of 0 or less still yields one target.
    const int count = std::max(desiredTargetCount, 1);
    // An ability that can hit both sides is ranked by the ally priority below. One that targets
    // neither gets there too, with the priority None.
    if (ability.TargetsEnemies && !ability.TargetsAllies)
        return PickBestTargets(profile ? profile->_enemyTargetingPriority : EnemyTargetingPriority::None, std::move(targets),
                               count, data._allowTargetStacking);
    return PickBestTargets(profile && ability.TargetsAllies ? profile->_allyTargetingPriority : AllyTargetingPriority::None,
                           std::move(targets), count, data._allowTargetStacking);
}

UnitScope UnitStrategyDriver::PickByOverride(UnitScope targets, const AbilityData& data, int count) const {
    // Moves the scope away, so it can run only once per call; each case below returns straight
    // after using it.
    auto best = [&](auto compare) { return TakeBest(std::move(targets), count, data._allowTargetStacking, compare); };
    // Smaller values come first, so a sign of -1 reverses the order: distances 4 and 9 become -4
    // and -9, and the target at 9 leads.
    auto byDistance = [&](float sign) {
        return best(
            [&](::Unit* x, ::Unit* y) { return Compare(sign * Unit->DistanceToTarget(*x), sign * Unit->DistanceToTarget(*y)); });
    };
    auto byRole = [&](ClassRoleType role) {
        return best([&](::Unit* x, ::Unit* y) { return UnitManager::SortByRole(*x, *y, role); });
    };
    auto byRange = [&](ClassRangeType type) {
        auto fights = [&](::Unit* unit) { return unit->CharacterClassData && unit->CharacterClassData->_rangeType == type; };
        // The arguments are swapped to put those that fit first. The others, including units
        // without class data, are ranked behind them and not removed, so an ability still finds a
        // target when nobody fits.
        return best([&](::Unit* x, ::Unit* y) { return Compare(fights(y), fights(x)); });
    };
    switch (data._aimTargetPriorityOverride) {
    case TargetPriorityOverride::Random: return std::move(targets).TakeRandom(count, data._allowTargetStacking);
    case TargetPriorityOverride::Closest: return byDistance(1);
    case TargetPriorityOverride::Farthest: return byDistance(-1);
    case TargetPriorityOverride::PreferHealers: return byRole(ClassRoleType::Support);
    case TargetPriorityOverride::PreferTanks: return byRole(ClassRoleType::Tank);
    case TargetPriorityOverride::PreferDPS: return byRole(ClassRoleType::Damage);
    case TargetPriorityOverride::PreferRanged: return byRange(ClassRangeType::Ranged);
    case TargetPriorityOverride::PreferMelee: return byRange(ClassRangeType::Melee);
    default: throw NotImplemented(data._aimTargetPriorityOverride);
    }
}

UnitScope UnitStrategyDriver::PickBestTargets(EnemyTargetingPriority priority, UnitScope targets, int count,
                                              bool allowDuplicates) const {
    auto taunters = ListPool<::Unit*>::Retrieve();
    if (Unit->Buffs->IsTaunted())
        Unit->Buffs->GetTauntedTargetsList(*taunters);
    // Taunters take the place of the focused squad as preferred targets; the squad counts only
    // when there are none.
    auto preferred = ListPool<Ref<::Unit>>::Retrieve();
    preferred->assign(taunters->begin(), taunters->end());
    if (const Squad* enemies = FocusedSquadOf(*Unit); enemies && preferred->empty())
        *preferred = enemies->Units;

    const std::optional<bool> preferBosses = UnitManager::PrefersBosses(priority);
    // Stays null for every other priority, which makes the threat comparison below a tie and
    // leaves the choice to nearness and preference.
    const ThreatTable* threats = priority == EnemyTargetingPriority::HighestAggro ? Unit->ThreatTable.get() : nullptr;
    auto taunts = [&](const ::Unit* unit) { return std::ranges::count(*taunters, unit) > 0; };
    return TakeBest(std::move(targets), count, allowDuplicates, [&](const ::Unit* x, const ::Unit* y) {
        // Taunt decides first, then threat, then nearness. With y ahead of x the higher value
        // wins: threats of 30 for x and 50 for y put y first. Taunters only move up among the
        // targets that passed the earlier filters; none are added.
        if (const int byTaunt = Compare(taunts(y), taunts(x)))
            return byTaunt;
        const int byThreat = threats ? Compare(threats->GetThreat(y), threats->GetThreat(x)) : 0;
        return byThreat ? byThreat : UnitManager::SortByNearestPreferedTargets(*Unit, *x, *y, *preferred, preferBosses);
    });
}

UnitScope UnitStrategyDriver::PickBestTargets(AllyTargetingPriority priority, UnitScope targets, int count,
                                              bool allowDuplicates) const {
    auto neediest = [&](auto healthOf) {
        auto order = [&](const ::Unit* unit) {
            const Stat& health = *unit->HitPointsStat();
            // False sorts before true, so the wounded come before those at full health, and units
            // without a summoner before summoned ones. Only then does the measure count, lowest
            // first. Nobody is removed, so a heal may still go to a unit at full health.
            return std::tuple(health.Current() >= health.Max(), bool(unit->SummonedBy.Readable()), healthOf(health));
        };
        return TakeBest(std::move(targets), count, allowDuplicates,
                        [&](::Unit* x, ::Unit* y) { return Compare(order(x), order(y)); });
    };
    switch (priority) {
    // Without a priority the targets keep the order in which they came.
    case AllyTargetingPriority::None: return std::move(targets).Take(count, allowDuplicates);
    case AllyTargetingPriority::MostMissingHp:
        // The two measures can disagree. A unit at 150 of 200 lacks 50 and one at 10 of 40 lacks
        // 30, so the first leads here with -50 against -30. By percentage the second leads, with a
        // quarter of its health against three quarters.
        return neediest([](const Stat& health) { return health.Current() - health.Max(); });
    case AllyTargetingPriority::MostMissingHpPerecent: return neediest([](const Stat& health) { return health.Percentage(); });
    }
    throw NotImplemented(priority);
}

bool UnitStrategyDriver::HasValidTargetForAbility(const Ability& ability, std::vector<TargetRef>& bestTargets,
                                                  bool firstTargetOnly, bool bypassAggroCheck) const {
    // Cleared before the early return, so an ability that needs no targets answers true with an
    // empty list. The return value tells success, not the list.
    bestTargets.clear();
    if (!ability.RequiresTargets())
        return true;
    const int count = firstTargetOnly ? 1 : ability.Data()->_aimTargetCount;
    const UnitScope best = PickBestTargets(GetTargetsForAbility(ability, false), ability, count, bypassAggroCheck);
    bestTargets.assign(best.begin(), best.end());
    return best.Any();
}

std::vector<TargetRef> UnitStrategyDriver::GetAdditionalAimTargetsForAbility(const Ability& ability, const ::Unit& caster,
                                                                             Vec3 casterPosition, const TargetRef& mainTarget,
                                                                             bool bypassAggroCheck) const {
    if (!ability.RequiresTargets())
        return {};
    const int count = ability.Data()->_aimTargetCount;
    const UnitScope ranked =
        PickBestTargets(GetTargetsInRange(ability, caster, casterPosition), ability, count, bypassAggroCheck);
    std::vector<TargetRef> targets(ranked.begin(), ranked.end());
    // A main target that is missing from the ranking goes to the front and the list is cut back to
    // the count: with a count of 3, ranked A, B, C and main target M give M, A, B. If it was
    // ranked already, it keeps its place there.
    if (::Unit* main = mainTarget.AsUnit(); main && !ranked.Contains(main)) {
        targets.insert(targets.begin(), mainTarget);
        targets.resize(std::min(targets.size(), size_t(count)));
    }
    return targets;
}

// The caster's present position is used, and the wait for the main tank is bypassed so that it
// cannot leave a running ability without targets.
std::vector<TargetRef> UnitStrategyDriver::GetAllAimTargetsForActiveAbility(const ::Unit& caster, const Ability& ability,
                                                                            const TargetRef& mainTarget) const {
    return GetAdditionalAimTargetsForAbility(ability, caster, caster.Position(), mainTarget, true);
}
