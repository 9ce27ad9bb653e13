/*
 * Lists the fields of abilities and their levels, and leads preloading from an entry to its
 * ability and its levels, and from a level to the ability that replaces it there.
 */
#include "model/abilities/UnlockableAbility.h"
#include "model/data/PreloadableUtility.h"

FIELDS(AbilityLevelData, _statValueDelta, _percentChanceDelta, _buffStatModifierOverride, _overrideAbility, _upgradeCostData,
       _description)
NEVER_NULL_IN_JSON(AbilityLevelData, _upgradeCostData)
FIELDS(ActiveAbilityDataEntry, _aimType, _primaryTargetType, _minTier, _ability, _defaultAbilityLevelDescription, _levelData,
       _squadManaPoolCost)
FIELDS(UnlockableAbilityWrapper, _ability, _minTier, _defaultAbilityLevelDescription, _levelData)

void AbilityLevelData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // Only the override is reported; the upgrade cost is no child.
    PreloadableUtility::PopulateChild(_overrideAbility, list);
}

void ActiveAbilityDataEntry::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChild(_ability, list);
    // The levels are children too, since a level may bring an override that _ability itself need
    // not lead to.
    PreloadableUtility::PopulateChildren(_levelData, list);
}

void UnlockableAbilityWrapper::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChild(_ability, list);
    PreloadableUtility::PopulateChildren(_levelData, list);
}
