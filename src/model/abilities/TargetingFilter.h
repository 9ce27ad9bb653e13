#pragma once
#include "model/characters/ClassTypes.h"
#include "model/data/StaticDataReference.h"
#include "model/stats/StatType.h"

ENUM_IN("QLV.Units", TargetFilter, IsAlive, MatchesAfiiliation, AboveOrEqualStatPercent, AboveOrEqualStatAmount, HasBuff,
        MinimumRange, HasTag, NotPreviousTarget, TargetChainLimit, MaximumTargetDistance, HasBuffTag, IsRole, IsCharacter,
        HasBuffFromSource)
ENUM_IN("QLV.Units", TargetAffiliation, Ally, Enemy, All = 3, None, AllButSelf, SquadmateAlly, PlayerControlled, AllyNotSelf)

/// What a unit must be to count as a target. Each kind reads its own fields.
struct TargetingFilter {
    RECORD(TargetingFilter)
    TargetFilter _type = TargetFilter::IsAlive;
    bool _invertSelection = false;      // leaves out those who pass
    bool _ignoreCanBeTargeted = false;  // lets who can't be targeted pass, if every filter of the list has it
    TargetAffiliation _targetAffiliation = TargetAffiliation::Ally;  // MatchesAfiiliation
    StatType _thresholdStat = StatType::HitPoints;                   // AboveOrEqualStat…
    float _percentage = 1;                                           // AboveOrEqualStatPercent: 1 is its maximum
    int _amount = 0;                                                 // AboveOrEqualStatAmount
    float _range = 0;                           // MinimumRange, MaximumTargetDistance: metres to the target's edge
    BuffDataReference _buffData;                // HasBuff, HasBuffFromSource
    ClassRoleType _role = ClassRoleType::Tank;  // IsRole: only the player's heroes have one
    std::string _tag;                           // HasTag: of UnitData's Tags
    std::string _buffTag;                       // HasBuffTag
    int _targetChainLimit = 0;                  // TargetChainLimit: passes until so many were hit
};

struct TargetingFilterList {
    RECORD(TargetingFilterList)
    std::vector<TargetingFilter> list;
};
