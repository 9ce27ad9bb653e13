#pragma once
#include "engine/physics/Collider.h"

class EncounterManager;

/// Sets an encounter parameter when one of the player's characters walks in, and tells its room that the party has come. When
/// they are early, it waits for the room's encounter.
class TriggerVolumeEncounterEvent final : public Component {
    OBJECT(TriggerVolumeEncounterEvent, Component)
public:
    void OnHit();

protected:
    void OnCreated() override;

private:
    void OnTriggerEnter(Ref<Collider> other);
    bool IsCurrentEncounter(const EncounterManager& encounterManager) const;

    Ref<Collider> _collider;
    std::string _encounterParameter;
    int _value = 0;
};
