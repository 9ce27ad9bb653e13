/*
 * Lists the fields of a dash and reports its two visual effects for loading.
 */
#include "model/abilities/DashAnimationData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(DashAnimationData, _dashTime, _dashAnimation, _yPositionOffset, _useYPositionOffset, _dashUnitFx, _trailUnitFx,
       _useCharacterAnimation, _faccDirection, _characterAnimationId, _requireLineOfSight, _ignoreNavMesh, _tickType, _tickRate,
       _tickOnSpawn, _endPayloads, _tickPayloads, _applyEndPayloadsAlongPreviousPath)
NOT_IN_JSON(DashAnimationData, _useYPositionOffset)

void DashAnimationData::PopulateAssets(AssetSet& set) const {
    // Both effects belong to the dash itself; those that its payloads bring are not added to this
    // set.
    PreloadableUtility::PopulateAsset(_dashUnitFx, set);
    PreloadableUtility::PopulateAsset(_trailUnitFx, set);
}
