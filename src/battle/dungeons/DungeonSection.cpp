/*
 * Holds what identifies a room and lets its entry count once, until Init makes it ready again.
 */
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterManager.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "services/ServiceLocator.h"

FIELDS(DungeonSection)

void DungeonSection::Init(int id, const DungeonSectionData* data) {
    ID = id;
    Data = data;
    _roomTriggered = false;
}

void DungeonSection::RoomTriggerHit() {
    // The flag is set before the listeners run, so a hit caused by one of them stops here.
    if (std::exchange(_roomTriggered, true))
        return;
    OnRoomEnter.Invoke(this);
    Encounter* encounter = ServiceLocator::Get<EncounterManager>()->CurrentEncounter();
    // Only a lesser boss's room starts the bonus countdown, and only while an encounter is
    // current.
    if (IsMiniBoss && encounter)
        encounter->BonusTimerCountdown = Records().Globals()->_dailyDungeonSkipAheadTimer;
}
