/*
 * Plays the heroes' side of a battle by giving the orders that a quick player could give by hand.
 * Act looks at the field at intervals, considers the ability that belongs to the battle itself,
 * and then leads each living squad of the player. Lead goes by priority: out of danger first, then
 * abilities, then marked places, then the choice of a target. That choice weighs the danger of the
 * enemies against the time to defeat them, and NoteProgress remembers who could not be worn down.
 */
#include "tools/fight/SkilledPlayer.h"
#include "battle/encounters/EncounterDirectorSquad.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/input/AbilityForecast.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/AbilityUtils.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/clock/BattleTime.h"
#include "combat/movement/DangerZone.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/movement/MovementStrategyModule.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "engine/base/Ground.h"
#include "engine/navigation/NavMesh.h"
#include "model/abilities/BuffData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"

using enum ActiveAbilityAimType;

static constexpr float REACTION = 0.3f;      // seconds from one look at the field to the next
static constexpr float ORDER_RADIUS = 0.8f;  // metres; the ring of a quick order
static constexpr int FARTHEST_REFUGE = 12, DIRECTIONS = 16;
static constexpr float PATIENCE = 5, LEFT_ALONE = 10;  // seconds without a wound; and until he tries again
static constexpr float HELPER = 3;                     // how much more it is worth to be rid of one who helps the others
static constexpr float TURN_FROM = 1.5f;               // how much better another target must be
// Both are shares of full health, but the first is what is missing and the second what remains.
// DIRE is therefore compared as 1 - 0.35 = 0.65 missing.
static constexpr float MISSING_WORTH_A_HEAL = 0.25f, DIRE = 0.35f;

static bool IsFighting(const Unit* unit) { return unit && unit->IsAlive(); }
static float MissingHealth(const Unit& unit) { return 1 - unit.NormalizedHealthRemaining(); }
static float PowerOf(const Unit& unit) {
    return float(std::max(unit.Stats.Current(StatType::PhysicalPower), unit.Stats.Current(StatType::MagicalPower)));
}

static std::vector<Unit*> Living(const Squad& squad) {
    std::vector<Unit*> members;
    for (const Ref<Unit>& member : squad.Units)
        if (IsFighting(member.Get()))
            members.push_back(member.Get());
    return members;
}

static float HealthOf(const Squad& squad) {
    float health = 0;
    for (const Unit* member : Living(squad))
        health += float(member->HitPointsStat()->Current());
    return health;
}

SkilledPlayer::SkilledPlayer() { ServiceLocator::Populate(_units, _hazards, _encounters, _input); }

void SkilledPlayer::Act() {
    // Leaving here doesn't move _nextLook, so he reacts at the first call after input is allowed
    // again.
    if (BattleTime::Now() < _nextLook || !_input->InputAllowed() || !_units->AnyEnemiesAlive)
        return;
    _nextLook = BattleTime::Now() + REACTION;
    UseBattlesOwn();
    for (const std::shared_ptr<Squad>& squad : _units->Squads())
        if (squad->IsPlayerControlled && squad->IsAlive() && squad->GetLeader()->IsCharacter)
            Lead(*squad);
}

void SkilledPlayer::Lead(Squad& squad) {
    const bool isBusy =
        std::ranges::any_of(Living(squad), [](Unit* unit) { return unit->StrategyDriver->HasActiveAbilityQueued(); });
    // The order is the priority, and the first step that answers true ends the look. LeaveTells
    // comes before isBusy, so a queued ability doesn't keep a squad in danger.
    if (!LeaveTells(squad) && !isBusy && !UseAbilities(squad) && !StandOnMark(squad))
        Attack(squad);
}

bool SkilledPlayer::LeaveTells(Squad& squad) const {
    // A unit may stand in several zones and is listed once, or it would weigh double in
    // FindRefuge. Units that can't move are left out, as no order would help them.
    std::vector<Unit*> endangered;
    for (const DangerZone& zone : squad.GetCurrentDangerZones())
        for (const Ref<Unit>& unit : zone.AffectedUnits)
            if (unit->HasCapability(UnitCapability::Move) && !std::ranges::count(endangered, unit.Get()))
                endangered.push_back(unit.Get());
    if (endangered.empty() || !squad.GetLeader()->HasCapability(UnitCapability::GiveMoveCommands))
        return false;

    const auto* place = squad.FocusAs<GroundPositionFocus>();
    // Spares the squad a new order at each look while all the endangered are walking to a place
    // that is still outside the danger. If a new zone covers that place, another refuge is sought.
    const bool areOnTheirWay = place && std::ranges::all_of(endangered, [&](Unit* unit) {
                                   return unit->StateMachine->Current<MoveToTargetState>() &&
                                          !unit->StrategyDriver->MovementModule->InRedzone(place->Position(), false);
                               });
    if (!areOnTheirWay)
        if (const std::optional<Vec3> refuge = FindRefuge(endangered))
            squad.OrderUnitsToMoveToPoint(*refuge, ORDER_RADIUS, false);
    // True even if no refuge was found, so that nothing else is ordered while somebody who could
    // move stands in danger.
    return true;
}

/// The nearest for whoever has the longest way there, and back to the fight.
std::optional<Vec3> SkilledPlayer::FindRefuge(const std::vector<Unit*>& endangered) const {
    Vec3 middle{0};
    for (const Unit* unit : endangered)
        middle += unit->Position() / float(endangered.size());
    // After the last target he attacked, if it was a squad. Without living opponents only the way
    // to the refuge counts.
    const auto* enemies = dynamic_cast<Squad*>(_attacked.get());
    const std::vector<Unit*> opponents = enemies ? Living(*enemies) : std::vector<Unit*>();

    std::optional<Vec3> best;
    float least = 0;
    // Tries rings of 1 to 12 metres around the middle of the endangered, in steps of 360 / 16 =
    // 22.5 degrees. A point must lie near walkable ground and outside the danger for each of them.
    for (int distance = 1; distance <= FARTHEST_REFUGE; distance++)
        for (int i = 0; i < DIRECTIONS; i++) {
            const Vec3 way = TurnedAboutUp({0, 0, 1}, float(i) * 360 / DIRECTIONS);
            const auto point = NavMesh::SamplePosition(middle + way * float(distance), 0.5f);
            if (!point || std::ranges::any_of(endangered, [&](Unit* unit) {
                    return unit->StrategyDriver->MovementModule->InRedzone(*point, false);
                }))
                continue;
            // The cost is the longest walk of any endangered unit, or half the way to the first
            // opponent if that is more. With a longest walk of 4 and the opponent 10 away it is 5;
            // with 6 and 4 it is 6.
            float cost = opponents.empty() ? 0 : FlatDistance(*point, opponents.front()->Position()) / 2;
            for (const Unit* unit : endangered)
                cost = std::max(cost, FlatDistance(*point, unit->Position()));
            // Only a lower cost replaces the best, so among equals the nearer ring wins.
            if (!best || cost < least) {
                best = point;
                least = cost;
            }
        }
    return best;
}

/// A marked place that does no harm is there to be stood on.
bool SkilledPlayer::StandOnMark(Squad& squad) const {
    const Unit* leader = squad.GetLeader();
    for (const std::shared_ptr<Hazard>& hazard : _hazards->ActiveHazards())
        if (hazard->CanBeTargetedByPlayerSquad() && !hazard->ShouldAvoid(leader)) {
            // Ordered only if it isn't the focus yet, so that the order isn't repeated at each
            // look. The answer is true either way, which keeps Attack from calling the squad off
            // the mark.
            if (squad.CurrentFocus() != hazard && leader->HasCapability(UnitCapability::GiveTargetingCommands))
                squad.OrderUnitsToFocusInteractable(hazard, hazard->Position());
            return true;
        }
    return false;
}

void SkilledPlayer::Attack(Squad& squad) {
    // A position as focus means that the squad was sent somewhere, for instance to a refuge.
    // Choosing a target now would replace that order.
    if (squad.FocusAs<GroundPositionFocus>() || !squad.GetLeader()->HasCapability(UnitCapability::GiveTargetingCommands))
        return;
    const auto present = std::dynamic_pointer_cast<Squad>(squad.CurrentFocus());
    // Before the choice below, so that a target just found hopeless already loses its worth in
    // this look.
    if (present)
        NoteProgress(present);
    Enemies best;
    float most = 0;
    for (const Enemies& enemies : _units->Squads()) {
        if (!squad.IsSquadFocusable(*enemies))
            continue;
        // The present target counts one and a half times, which keeps him from wavering between
        // two of similar worth. If it is worth 10, another must be worth more than 15.
        const float worth = WorthOfAttacking(squad, enemies) * (enemies == present ? TURN_FROM : 1);
        if (!best || worth > most) {
            best = enemies;
            most = worth;
        }
    }
    if (best && best != present)
        squad.OrderUnitsToFocusInteractable(best);
}

static bool IsForAllies(const std::vector<TargetingFilter>& filters) {
    using enum TargetAffiliation;
    return std::ranges::any_of(filters, [](const TargetingFilter& filter) {
        const TargetAffiliation side = filter._targetAffiliation;
        // An inverted filter would mean everybody but the allies, so it doesn't count.
        return filter._type == TargetFilter::MatchesAfiiliation && !filter._invertSelection &&
               (side == Ally || side == AllyNotSelf || side == SquadmateAlly);
    });
}

/// As their descriptions say. Whoever can't hurt a hero is there for the others too.
static bool HelpsOthers(const Unit& unit) {
    // Stays false for a unit without abilities, which is therefore taken for a helper.
    bool attacks = false;
    for (const std::shared_ptr<Ability>& ability : unit.Abilities()) {
        if (IsForAllies(ability->Data()->_targetRequirements) || ability->AbilityInfo.Heals)
            return true;
        // A payload may choose targets of its own, so an ability aimed at an enemy can still help
        // the others.
        for (const AbilityPayload* payload : AbilityUtils::AllPayloads(*ability->Data()))
            if (const AbilityTargeting* own = AbilityUtils::OwnTargeting(*payload); own && IsForAllies(own->_targetRequirements))
                return true;
        attacks = attacks || ability->TargetsEnemies;
    }
    return !attacks;
}

/// How much danger goes with them, for each second that it takes.
float SkilledPlayer::WorthOfAttacking(Squad& squad, const Enemies& enemies) const {
    const std::vector<Unit*> members = Living(squad);
    float power = 0, danger = 0;
    for (const Unit* member : members)
        power += PowerOf(*member);
    const Unit& leader = *squad.GetLeader();
    // At least 1, so that a leader who can't move doesn't lead to a division by zero.
    const float pace = float(std::max(1, leader.MoveSpeed())) / leader.CombatGlobals()._moveSpeedDivider;  // metres a second
    const float walk = std::max(0.f, leader.DistanceToTarget(*enemies->GetLeader())) / pace;
    // A helper counts three times his own power or three times the average of the squad's members,
    // whichever is more. In a squad of four with 200 power together, a helper of 20 counts as 3 *
    // 50 = 150.
    for (const Unit* enemy : Living(*enemies))
        danger += HelpsOthers(*enemy) ? HELPER * std::max(PowerOf(*enemy), power / float(members.size())) : PowerOf(*enemy);
    const auto untouched = _leftAloneUntil.find(enemies.get());
    const bool isHopeless = untouched != _leftAloneUntil.end() && BattleTime::Now() < untouched->second;
    // The time is the walk and then the enemies' health over the squad's power. With 2 seconds to
    // walk, 2,000 health and 200 power it is 12 seconds, and a danger of 120 is worth 10. A
    // hopeless target keeps a hundredth of its worth, so that it is still attacked when there is
    // nothing else.
    return danger / (walk + HealthOf(*enemies) / power) * (isHopeless ? 0.01f : 1);
}

/// Whoever can't be hurt now, or is healed as fast, is left alone for a while.
void SkilledPlayer::NoteProgress(const Enemies& enemies) {
    const float health = HealthOf(*enemies);
    // Only a new low counts as progress. If enemies at 500 are healed to 600 and beaten down to
    // 520, the clock of PATIENCE runs on. A change of target starts it afresh.
    if (enemies != _attacked || health < _leastHealth) {
        _attacked = enemies;
        _leastHealth = health;
        _lastProgress = BattleTime::Now();
    } else if (BattleTime::Now() > _lastProgress + PATIENCE)
        _leftAloneUntil[enemies.get()] = BattleTime::Now() + LEFT_ALONE;
}

bool SkilledPlayer::UseAbilities(Squad& squad) const {
    // The epic ability has its turn if the active one isn't ready, has no worthwhile aim or is
    // refused. One order at most is given in a look.
    if (Unit* caster = squad.ActiveAbilityUnit(); caster && caster->CanExecuteActiveAbility())
        if (const Aim aim = BestAim(*caster, *caster->ActiveAbility);
            aim.Worth > 0 && squad.OrderUseLeaderAbility(aim.Targets, false))
            return true;
    if (Unit* caster = squad.EpicAbilityUnit(); caster && caster->CanExecuteEpicAbility())
        if (const Aim aim = BestAim(*caster, *caster->EpicAbility);
            aim.Worth > 0 && squad.OrderUseEpicAbility(aim.Targets, false))
            return true;
    return false;
}

/// Once the fight with the boss, or any that is nearly lost, has become dire.
void SkilledPlayer::UseBattlesOwn() const {
    const std::shared_ptr<EncounterDirectorSquad>& owner = _encounters->PlayerEncounterDirectorSquad();
    Unit* caster = owner ? owner->ActiveAbilityUnit() : nullptr;
    if (!caster || !caster->ActiveAbility || !caster->CanExecuteActiveAbility())
        return;
    // Missing health is a share between none and all of it, so the average doesn't depend on how
    // many heroes are left standing.
    float missing = 0, worst = 0, heroes = 0;
    for (const Unit* hero : _units->PlayerUnits())
        if (hero->IsCharacter && hero->IsAlive()) {
            heroes++;
            missing += MissingHealth(*hero);
            worst = std::max(worst, MissingHealth(*hero));
        }
    const bool isBossThere =
        std::ranges::any_of(_units->Units(), [](const Unit* unit) { return unit->IsAlive() && unit->IsMainBoss(); });
    // With a boss, half the health missing on average is enough, or one hero who lacks more than
    // 0.8. Without one the average must reach 0.65. Four heroes lacking 0.9, 0.3, 0.2 and 0.2
    // average 0.4, which is enough only against a boss.
    if (missing / heroes < (isBossThere ? 0.5f : 1 - DIRE) && !(isBossThere && worst > 0.8f))
        return;
    if (const Aim aim = BestAim(*caster, *caster->ActiveAbility); aim.Worth > 0)
        owner->OrderUseLeaderAbility(aim.Targets, false);
}

SkilledPlayer::Aim SkilledPlayer::BestAim(Unit& caster, const Ability& ability) const {
    Aim best;
    auto consider = [&](std::vector<TargetRef> targets, std::optional<Vec3> point) {
        // An aim must be worth more than the best so far, so the first of several equals stays.
        if (const float worth = Worth(caster, ability, targets, point); worth > best.Worth)
            best = {std::move(targets), worth};
    };
    const ActiveAbilityAimType aimType = ability.ActiveAbilityData->AimType();
    // These need no target. FixedSelfAoe is considered here around the caster and goes on to be
    // tried at points below, while the other two are finished.
    if (aimType == FixedSelf || aimType == FixedSelfAoe || aimType == FixedSelfSquad)
        consider({}, {});
    if (aimType == FixedSelf || aimType == FixedSelfSquad)
        return best;

    const float reach = AbilityForecast::GetAimRange(ability);
    for (Unit* unit : _units->Units()) {
        // Of his own side only characters matter as targets, and of the others only those who can
        // be targeted now.
        if (!unit->IsAlive() || !(unit->PlayerControlled ? unit->IsCharacter : unit->CanBeTargeted()))
            continue;
        const Vec3 position = unit->Position();
        // Aims at the ground are tried where somebody stands, not at points in between, so there
        // is one try for each unit in reach.
        if (aimType != UnitTarget && aimType != UnitTargetAoe) {
            if (FlatDistance(caster.Position(), position) <= reach)
                consider({GroundPositionFocus::At(position)}, position);
        } else if (UnitManager::ValidTargetForUnitAbility(*unit, caster, ability.Data()->_targetRequirements) &&
                   AbilityUtils::TargetInRange(caster, *unit, reach))
            consider(ability.Data()->_aimTargetCount > 1
                         ? caster.StrategyDriver->GetAllAimTargetsForActiveAbility(caster, ability, unit)
                         : std::vector<TargetRef>{unit},
                     position);
    }
    return best;
}

float SkilledPlayer::Worth(Unit& caster, const Ability& ability, const std::vector<TargetRef>& targets,
                           std::optional<Vec3> point) const {
    const bool helps = ability.ActiveAbilityData->PrimaryTargetType() != TargetAffiliation::Enemy;
    const bool isDetached = point && ability.ActiveAbilityData->AimType() == FixedSelfAoe;
    // Calling up units reaches nobody directly and would count as 0 below. It is worth 1 while any
    // enemy has threat.
    if (!helps && ability.AbilityInfo.SpawnsUnits)
        return _units->AnyEnemyHasThreat;
    int reached = 0;
    float missing = 0, worst = 0;
    for (const Unit* unit : AbilityForecast::GatherAffectedUnits(caster, ability, targets, point, isDetached))
        if (unit->PlayerControlled == helps) {
            reached++;
            missing += MissingHealth(*unit);
            worst = std::max(worst, MissingHealth(*unit));
        }
    // Without healing the worth is the number of units reached, and 0 before the enemies have
    // threat, which saves the ability for the fight.
    if (!helps || !ability.AbilityInfo.Heals)
        return _units->AnyEnemyHasThreat ? float(reached) : 0;
    // The sum of missing health, if it averages a quarter for each one reached or somebody lacks
    // more than 0.65. Lacks of 0.1, 0.1 and 0.4 add up to 0.6, short of 0.75, and give 0. With
    // 0.05 three times and 0.7 once the sum misses 1.0, but the one in need makes it worth 0.85.
    return missing >= MISSING_WORTH_A_HEAL * float(reached) || worst > 1 - DIRE ? missing : 0;
}
