#pragma once
#include "engine/base/Fields.h"

ENUM(Condition, GreaterThan, LessThan, Equals)

struct ConditionUtility {
    /// False for a condition that isn't known.
    static bool ConditionCheck(Condition condition, int leftOperand, int rightOperand);
    static bool ConditionCheck(Condition condition, float leftOperand, float rightOperand);
};
