#pragma once
#include "engine/physics/Collider.h"
#include "engine/render/Locator.h"

/// When the first character walks in, the player's squads gather here, and perhaps wait. It acts once.
class TriggerVolumeWaitForSquadZone final : public Component {
    OBJECT(TriggerVolumeWaitForSquadZone, Component)
protected:
    void OnCreated() override;

private:
    void OnTriggerEnter(Ref<Collider> other);

    Ref<Collider> _collider;
    bool _teleportCorpses = false, _waitForeHealing = false, _waitForUserInput = false;
    Optional<Locator> _corpseTeleportLocation;  // without one, to him who walked in
};
