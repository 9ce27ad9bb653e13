#pragma once
#include "engine/canvas/Controls.h"

class GodAbilityGroup;
class SquadMemberStatusElement;
class Unit;

/// The arena's card of one hero: his face and health, and the buttons of what he can do.
class PvpUnitStatusElement : public Component {
    OBJECT(PvpUnitStatusElement, Component)
public:
    void Init(Unit* unit);
    void Clear();

private:
    Ref<SquadMemberStatusElement> _squadMemberElement;
    Optional<GodAbilityGroup> _epicAbilityGroup, _activeAbilityGroup;
};
