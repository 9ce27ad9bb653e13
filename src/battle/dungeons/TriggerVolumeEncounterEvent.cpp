/*
 * Turns a character's step into a trigger volume into an encounter parameter and a notice to the
 * room. OnHit works only while the current encounter belongs to the volume's own room; until then
 * it subscribes itself to the start of encounters and is tried again at each.
 */
#include "battle/dungeons/TriggerVolumeEncounterEvent.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/encounters/EncounterUtility.h"
#include "combat/units/Unit.h"
#include "model/battle/BattleData.h"
#include "services/ServiceLocator.h"

FIELDS(TriggerVolumeEncounterEvent, _collider, _encounterParameter, _value)

void TriggerVolumeEncounterEvent::OnCreated() {
    _collider->OnTriggerEnter.AddListener(this, &TriggerVolumeEncounterEvent::OnTriggerEnter);
}

void TriggerVolumeEncounterEvent::OnTriggerEnter(Ref<Collider> other) {
    // Other colliders, units that aren't characters and those that the player doesn't control are
    // ignored.
    if (const Unit* unit = other ? other->Owner().Get<Unit>() : nullptr; unit && unit->IsCharacter && unit->PlayerControlled)
        OnHit();
}

static const DungeonSection* CurrentRoom(const EncounterManager& encounters) {
    return encounters.CurrentEncounter() ? encounters.CurrentEncounter()->DungeonSection() : nullptr;
}

bool TriggerVolumeEncounterEvent::IsCurrentEncounter(const EncounterManager& encounterManager) const {
    const DungeonSection *own = EncounterUtility::GetDungeonSection(Owner()), *current = CurrentRoom(encounterManager);
    // Rooms are matched by ID, and without a room on either side the answer is no.
    return own && current && own->ID == current->ID;
}

void TriggerVolumeEncounterEvent::OnHit() {
    auto* encounters = ServiceLocator::Get<EncounterManager>();
    if (!encounters->BattleData())
        return;
    std::string name = _encounterParameter;
    // A name whose wildcards can't be filled in is logged and then used as it stands.
    if (!EncounterUtility::EncounterParameterReplaceWidcards(Owner(), name))
        Log::Error("failed to set parameter for gameobject " + Owner().Name());
    if (IsCurrentEncounter(*encounters)) {
        encounters->UpdateParameter(name, _value);
        // Collider and subscription both go, so neither a second entry nor a later encounter sets
        // the parameter again.
        _collider->SetEnabled(false);
        encounters->OnEncounterStarted.RemoveListener(this, &TriggerVolumeEncounterEvent::OnHit);
        // The room can't be null here, since IsCurrentEncounter has just found it.
        return EncounterUtility::GetDungeonSection(Owner())->RoomTriggerHit();
    }
    const DungeonSection* current = CurrentRoom(*encounters);
    Log::Error("Can't update parameter " + name + " in combat " + encounters->BattleData()->_name +
               " when current encounter is " + (current ? std::to_string(current->ID) : ""));
    // If the party enters room 3 during the encounter of room 2, this call only subscribes. When
    // room 3's encounter starts, OnHit runs again and succeeds, even if no one stands in the
    // volume any more.
    encounters->OnEncounterStarted.AddListener(this, &TriggerVolumeEncounterEvent::OnHit);
}
