#pragma once
#include "engine/base/Signal.h"
#include "engine/scene/Component.h"

struct DungeonSectionData;

/// One room of a dungeon: the component on its root.
class DungeonSection : public Component {
    OBJECT(DungeonSection, Component)
public:
    Signal<DungeonSection*> OnRoomEnter;
    int ID = 0;                                // in the order of their placing
    const DungeonSectionData* Data = nullptr;  // none for the room that came with the scene
    bool IsMiniBoss = false;

    void Init(int id, const DungeonSectionData* data);
    /// The party has come in. Only the first time counts.
    void RoomTriggerHit();

protected:
    bool LeavesRemains() const override { return true; }  // an encounter may outlast its room

private:
    bool _roomTriggered = false;
};
