/*
 * Registers the fields of a statue and hands its prefab to the preloader.
 */
#include "model/alliance/AllianceStatueData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(AllianceStatueData, _statueName, _statueDescription, _statuePrefab, _rewardsPerUpgrade)

void AllianceStatueData::PopulateAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_statuePrefab, set); }
