#pragma once
#include "engine/scene/Component.h"

ENUM(SquadSpawnLocatorType, PlayerSquad, EnemySquad)

/// Where the members of one squad begin: the children of its object, a slot each.
class SquadLocatorSet : public Component {
    OBJECT(SquadLocatorSet, Component)
public:
    /// Nothing beyond the last.
    Object* operator[](int unitIndex) const;
};

/// Where the squads of one side begin a battle.
class SquadSpawnLocators : public Component {
    OBJECT(SquadSpawnLocators, Component)
public:
    SquadSpawnLocatorType LocatorType() const { return _locatorType; }
    /// Nothing if there is no such squad or slot.
    Object* TryGetLocator(int squadIndex, int unitIndex) const;

private:
    SquadSpawnLocatorType _locatorType = SquadSpawnLocatorType::PlayerSquad;
    std::vector<Ref<SquadLocatorSet>> _locatorSets;
    std::vector<Ref<SquadLocatorSet>> _locatorSetsMulti;  // for battles of several squads
};
