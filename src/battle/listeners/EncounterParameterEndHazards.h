#pragma once
#include "battle/listeners/EncounterParameterConditionalAction.h"

/// Ends the hazards that carry one of its tags.
class EncounterParameterEndHazards final : public EncounterParameterConditionalAction {
    OBJECT(EncounterParameterEndHazards, EncounterParameterConditionalAction)
protected:
    void DoAction(bool conditionMet) override;

private:
    std::vector<std::string> _tags;
};
