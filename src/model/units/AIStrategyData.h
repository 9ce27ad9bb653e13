#pragma once
#include "model/abilities/AbilityUsageCondition.h"
#include "model/data/StaticData.h"

/// What a unit can choose to do. Records refer to these by value; 2, 3 and 4 stay free.
ENUM(AIStrategy, UseBasicAttack, UseAttackSkills, UseHealingAbilities = 5, UseSquadTargetedAbilities, UseAllyBuffingAbilities,
     UseAnyAvailableSkill, SpawnAdds, MoveToRandomPoint, MoveToOptimalRange, UseSelfTargetedAbilities, AvoidOtherUnits,
     MoveToNextObjective, UseActiveAbilityIfLeaderOnly, MoveToSpawnPosition, MoveToSquadHomePos, UpdateAttackFocus,
     UseActiveAbility, UseNonBasicAbilities)
ENUM(EnemyTargetingPriority, None, HighestAggro, Boss, Adds)
ENUM(AllyTargetingPriority, None, MostMissingHp, MostMissingHpPerecent)
ENUM(AttackFocusSelectionStrategy, ClosestInTargetedSquad, Closest, HighestAggro)
ENUM(MoveFocusSelectionStrategy, None, MatchAttackFocus, FollowMainTank)

DICTIONARY(AIStrategyFloatDictionary, AIStrategy, float)

struct AIStrategyEntry {
    RECORD(AIStrategyEntry)
    AIStrategy _action = AIStrategy::UseBasicAttack;
    AbilityUsageConditionList _additionalConditions;  // besides those of the abilities
    float _weight = 0;                                // the heaviest that can act wins; 0 and less never does
};

/// How a unit fights on its own: what it considers doing, whom it targets, and how far it strays.
struct AIStrategyData : StaticData {
    RECORD(AIStrategyData, StaticData)
    std::vector<AIStrategyEntry> _strategies;           // none at all: it only does what effects and encounters make it do
    bool _cycleAbilities = false;                       // takes the one that it hasn't used for longest
    bool _updateSquadFocusOnTick = false;               // its squad goes for the next enemies by itself
    bool _usingLeaderAbilityClearsCurrentFocus = true;  // after the player's ability it forgets the place where it was sent
    EnemyTargetingPriority _enemyTargetingPriority = EnemyTargetingPriority::None;  // for abilities and its squad's next enemies
    AllyTargetingPriority _allyTargetingPriority = AllyTargetingPriority::MostMissingHp;  // whom abilities help first
    float _maxDistanceFromSquadLeader = 0;  // metres; of a summoned unit, from its summoner
    AttackFocusSelectionStrategy _attackFocusStrategy = AttackFocusSelectionStrategy::ClosestInTargetedSquad;  // whom it goes for
    MoveFocusSelectionStrategy _moveFocusStrategy = MoveFocusSelectionStrategy::None;  // MoveToOptimalRange needs one
    bool _copySquadLeaderAttackFocus = false;                                          // goes for whom its leader goes for
    bool _doNotEngageUntilMainTankHasThreat = false;  // attacks nobody until an enemy is provoked; doesn't hold for the main tank
    bool _allowAttackingOutsideOfTetherRaidus = false;  // may go further for a target that it can't reach otherwise
    std::string _displayName;                           // tells only who reads the record what it does
    TacticsDataReference _tacticForSquadMovement;       // its place beside its leader, for MoveToSquadHomePos
};
