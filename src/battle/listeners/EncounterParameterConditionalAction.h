#pragma once
#include "battle/listeners/EncounterParameterListener.h"

ENUM(CheckType, GreaterThan, LessThan, EqualTo)

/// A listener that holds each new value against a threshold.
class EncounterParameterConditionalAction : public EncounterParameterListener {
    OBJECT(EncounterParameterConditionalAction, EncounterParameterListener)
public:
    CheckType Type = CheckType::GreaterThan;
    int Threshold = 0;

protected:
    static constexpr float NEVER = std::numeric_limits<float>::infinity();

    void DoAction(int value) final;
    virtual void DoAction(bool conditionMet) = 0;
    /// Now, or with a `max` above 0 some time between the two from now. Only for what is merely seen.
    static float TimeAfterDelay(float min, float max);
};
