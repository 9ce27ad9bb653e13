/*
 * Lists the fields of a director's ability and passes the wrapped ability on as its one child for
 * loading.
 */
#include "model/abilities/GodAbilityData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(GodAbilityData, _aimType, _primaryTargetType, _ability, _defaultAbilityLevelDescription, _usageRestiction,
       _usagesTrackingEncounterParamenter)

void GodAbilityData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChild(_ability, list);
}
