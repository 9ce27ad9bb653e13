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
    bool _invertSelection = false;
    bool _ignoreCanBeTargeted = false;
    TargetAffiliation _targetAffiliation = TargetAffiliation::Ally;
    StatType _thresholdStat = StatType::HitPoints;
    float _percentage = 1;
    int _amount = 0;
    float _range = 0;
    BuffDataReference _buffData;
    ClassRoleType _role = ClassRoleType::Tank;
    std::string _tag;
    std::string _buffTag;
    int _targetChainLimit = 0;
};

struct TargetingFilterList {
    RECORD(TargetingFilterList)
    std::vector<TargetingFilter> list;
};
