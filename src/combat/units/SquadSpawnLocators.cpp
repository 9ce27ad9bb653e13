#include "combat/units/SquadSpawnLocators.h"
#include "battle/encounters/EncounterManager.h"
#include "model/battle/BattleData.h"
#include "services/ServiceLocator.h"

FIELDS(SquadLocatorSet)
FIELDS(SquadSpawnLocators, _locatorType, _locatorSets, _locatorSetsMulti)

Object* SquadLocatorSet::operator[](int unitIndex) const {
    const auto slots = Owner().Children();
    return size_t(unitIndex) < slots.size() ? slots[size_t(unitIndex)] : nullptr;
}

Object* SquadSpawnLocators::TryGetLocator(int squadIndex, int unitIndex) const {
    const BattleData* battle = ServiceLocator::Get<EncounterManager>()->BattleData();
    const bool severalSquads = battle && battle->_squadSizes.size() >= 2 && !_locatorSetsMulti.empty();
    const auto& sets = severalSquads ? _locatorSetsMulti : _locatorSets;
    return size_t(squadIndex) < sets.size() ? (*sets[size_t(squadIndex)])[unitIndex] : nullptr;
}
