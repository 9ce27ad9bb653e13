#pragma once
#include "model/characters/CharacterRequirementData.h"

/// A buff that is offered, with the restrictions that may be drawn for it.
struct BattleBuff {
    VALUE(BattleBuff)
    BuffDataReference _buffDataReference;
    float _weight = 0;  // by which it is drawn; only whole numbers count
    AssetReference _buffImageReference;
    bool _allowRoleRestriction = false;
    bool _allowCategoryRestriction = true;
    bool _allowFactionRestriction = false;
    bool _allowClassRestriction = false;
    int _buffVariable1 = 0;  // 1 is a major buff
};

/// A buff as it was drawn.
struct BattleBuffWrapper {
    VALUE(BattleBuffWrapper)
    ::BattleBuff BattleBuff;
    CharacterRequirementData Restriction;
};
