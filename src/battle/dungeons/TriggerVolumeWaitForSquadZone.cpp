/*
 * Gathers the player's squads at the place where a character first enters the volume, and can
 * bring the dead along. The collider is switched off at that first entry, which is what makes it
 * act once.
 */
#include "battle/dungeons/TriggerVolumeWaitForSquadZone.h"
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/units/UnitManager.h"
#include "services/ServiceLocator.h"

FIELDS(TriggerVolumeWaitForSquadZone, _collider, _teleportCorpses, _waitForeHealing, _waitForUserInput, _corpseTeleportLocation)

void TriggerVolumeWaitForSquadZone::OnCreated() {
    _collider->OnTriggerEnter.AddListener(this, &TriggerVolumeWaitForSquadZone::OnTriggerEnter);
}

void TriggerVolumeWaitForSquadZone::OnTriggerEnter(Ref<Collider> other) {
    const Unit* entering = other ? other->Owner().Get<Unit>() : nullptr;
    // Asking for Enabled turns away a second entry that is still reported after the first has
    // switched the collider off.
    if (!_collider->Enabled() || !entering || !entering->IsCharacter || !entering->Squad())
        return;
    _collider->SetEnabled(false);
    const auto* units = ServiceLocator::Get<UnitManager>();
    // Every squad of the player gets the order, not only that of the one who came in.
    for (const std::shared_ptr<Squad>& squad : units->Squads().Filter(&Squad::IsPlayerControlled))
        squad->OrderUnitsToMoveToWaitPoint(entering->Position(), _collider.Get(), _waitForeHealing, _waitForUserInput);
    if (!_teleportCorpses)
        return;
    // Only the dead are teleported; the living walk there by the order above.
    for (Unit* unit : units->PlayerUnits())
        if (!unit->IsDestroyed() && unit->IsCharacter && !unit->IsAlive())
            unit->StrategyDriver->TeleportToTarget(_corpseTeleportLocation ? _corpseTeleportLocation->Position()
                                                                           : entering->Position());
}
