#pragma once
#include "battle/listeners/EncounterParameterConditionalAction.h"

/// Keeps objects switched on while its condition is met.
class EncounterParameterObjectEnabler final : public EncounterParameterConditionalAction {
    OBJECT(EncounterParameterObjectEnabler, EncounterParameterConditionalAction)
protected:
    void DoAction(bool conditionMet) override;

private:
    std::vector<Ref<Object>> _objects;
};
