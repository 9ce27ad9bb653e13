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
    AbilityUsageConditionList _additionalConditions;
    float _weight = 0;  // the heaviest that can act wins; 0 and less never does
};

/// How a unit fights on its own: what it considers doing, whom it targets, and how far it strays.
struct AIStrategyData : StaticData {
    RECORD(AIStrategyData, StaticData)
    std::vector<AIStrategyEntry> _strategies;
    bool _cycleAbilities = false;
    bool _updateSquadFocusOnTick = false;
    bool _usingLeaderAbilityClearsCurrentFocus = true;
    EnemyTargetingPriority _enemyTargetingPriority = EnemyTargetingPriority::None;
    AllyTargetingPriority _allyTargetingPriority = AllyTargetingPriority::MostMissingHp;
    float _maxDistanceFromSquadLeader = 0;
    AttackFocusSelectionStrategy _attackFocusStrategy = AttackFocusSelectionStrategy::ClosestInTargetedSquad;
    MoveFocusSelectionStrategy _moveFocusStrategy = MoveFocusSelectionStrategy::None;
    bool _copySquadLeaderAttackFocus = false;
    bool _doNotEngageUntilMainTankHasThreat = false;
    bool _allowAttackingOutsideOfTetherRaidus = false;
    std::string _displayName;
    TacticsDataReference _tacticForSquadMovement;
};
