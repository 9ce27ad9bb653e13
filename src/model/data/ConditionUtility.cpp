/*
 * Compares two numbers by a condition taken from data, with one template behind the int and float
 * versions.
 */
#include "model/data/ConditionUtility.h"

template <class Number> static bool Holds(Condition condition, Number left, Number right) {
    switch (condition) {
    case Condition::GreaterThan: return left > right;
    case Condition::LessThan: return left < right;
    // Exact for floats too, with no tolerance for rounding.
    case Condition::Equals: return left == right;
    }
    // Reached by values outside the enumerators.
    return false;
}

bool ConditionUtility::ConditionCheck(Condition condition, int leftOperand, int rightOperand) {
    return Holds(condition, leftOperand, rightOperand);
}

bool ConditionUtility::ConditionCheck(Condition condition, float leftOperand, float rightOperand) {
    return Holds(condition, leftOperand, rightOperand);
}
