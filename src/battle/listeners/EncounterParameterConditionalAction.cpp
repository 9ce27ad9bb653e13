/*
 * Turns a parameter's number into a met or unmet condition for the derived class, and offers it a
 * random delay.
 */
#include "battle/listeners/EncounterParameterConditionalAction.h"
#include "engine/base/Random.h"
#include "engine/base/Time.h"

FIELDS(EncounterParameterConditionalAction, Type, Threshold)

void EncounterParameterConditionalAction::DoAction(int value) {
    switch (Type) {
    case CheckType::GreaterThan: return DoAction(value > Threshold);
    case CheckType::LessThan: return DoAction(value < Threshold);
    case CheckType::EqualTo: return DoAction(value == Threshold);
    }
    DoAction(true);
}

float EncounterParameterConditionalAction::TimeAfterDelay(float min, float max) {
    // With min 1 and max 3, a draw of 0.5 gives two seconds from now. With max 0, min is ignored.
    return Time::Now() + (max > 0 ? std::lerp(min, max, float(Random::Cosmetic().NextDouble())) : 0);
}
