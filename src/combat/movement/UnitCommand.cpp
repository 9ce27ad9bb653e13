/*
 * The parts of commands that need the full ability or unit types: cancelling, setting targets, and
 * limits read from the ability at each call rather than copied.
 */
#include "combat/movement/UnitCommand.h"
#include "combat/abilities/Ability.h"
#include "combat/units/Unit.h"
#include "engine/scene/Object.h"

void UnitCommand::MarkCanceled(const Unit& unit) {
    if (FromActiveAbility)
        Log::Debug(unit.Owner().Name() + " canceled active ability command " + ToString());
    // A canceled command is complete too, so IsComplete alone tells that it is over.
    IsComplete = IsCanceled = true;
}

AbilityCommand::AbilityCommand(std::shared_ptr<::Ability> ability)
    : Ability(std::move(ability)) {}

AbilityCommand::AbilityCommand(std::shared_ptr<::Ability> ability, std::vector<TargetRef> targets)
    : Ability(std::move(ability)) {
    SetTargets(std::move(targets));
}

// Even an empty list sets RequiresTargets; Target() is then null, which fails a recheck in
// SearchingState.
void AbilityCommand::SetTargets(std::vector<TargetRef> targets) {
    Targets = std::move(targets);
    RequiresTargets = true;
}

float AbilityCommand::RequiredRange() const { return Ability->AimTargetRange; }
bool AbilityCommand::BackupToMaxRange() const { return Ability->Data()->_backUpToMaxRange; }
bool AbilityCommand::RequireLineOfSight() const { return Ability->Data()->_requireLineOfSight; }

std::string WaitCommand::ToString() const {
    return "WaitCommand SecondsToWait: " + (SecondsToWait ? Format("{0}", *SecondsToWait) : "");
}
