/*
 * Lists the fields of buffs, their immunities and stacked looks, and reports what a buff needs
 * loaded. Effects and materials, child effects and icons go through three separate methods, so a
 * new field that refers to an asset must be added to the one that fits.
 */
#include "model/abilities/BuffData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(ImmunityData, _immunityType, _statType, _statTypeAdd, _unitCapability, _tag)
FIELDS(StackedEffect, MinStackCount, MeshFx, OngoingFx)
FIELDS(BuffData, _hiddenOnUI, _iconAsset, _miniIconAsset, _displayName, _displayDescription, _duration, _ongoingFx, _meshFx,
       _stackedFx, _bakeStatModifiers, _applyDebuffResistanceCheck, _bypassImmunityChecks, _statModifiers,
       _preventUnitCapabilities, _immunities, _tags, _overrideDamageTags, _allowDuplicates, _consumeOnTrigger, _stackLimit,
       _notRemovable, _tickRate, _tickEffects, _startEffects, _endEffects, _triggerType, _triggerEffectsTargetTriggerSource,
       _triggerEffects)

static void PopulateLook(const std::unique_ptr<CastFXLocatorPair>& ongoingFx, const std::unique_ptr<MeshFx>& meshFx,
                         AssetSet& set) {
    // Both parts of a look are optional, for the buff itself as for a stack level.
    if (ongoingFx)
        PreloadableUtility::PopulateAsset(ongoingFx->_fx, set);
    if (meshFx)
        PreloadableUtility::PopulateAsset(meshFx->MaterialOverride, set);
}

void BuffData::PopulateAssets(AssetSet& set) const {
    PopulateLook(_ongoingFx, _meshFx, set);
    // Every stack level is reported, since any of them may be reached while the buff lasts.
    for (auto& stacked : _stackedFx)
        PopulateLook(stacked.OngoingFx, stacked.MeshFx, set);
}

void BuffData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // Pointers to the four lists avoid copying them, and the effects in them report their own
    // needs in turn.
    for (auto* effects : {&_tickEffects, &_startEffects, &_endEffects, &_triggerEffects})
        PreloadableUtility::PopulateChildren(*effects, list);
}

void BuffData::PopulateSpriteAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAsset(_iconAsset, set);
    PreloadableUtility::PopulateAsset(_miniIconAsset, set);
}

std::string_view BuffData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
