/*
 * Names the fields of abilities and their payloads, and reports what they need to have preloaded.
 * PopulateAssets adds the effects that a record shows by itself, while PopulateChildren hands on
 * the nested records, which report their own. The icon goes a separate way, through
 * PopulateSpriteAssets.
 */
#include "model/abilities/AbilityData.h"
#include "model/data/PreloadableUtility.h"

JSON_NAMESPACE("QLV.Units")
FIELDS(AbilityPayload, _onPayloadExecute, _onPayloadExecuteAimTargets, _deliveryDelaySeconds, _abilityEffect,
       _additionalTargeting, _abilityTargeting)
FIELDS(AbilityData, _displayName, _displayDescription, _abilityIconAsset, _showsRaidWarning, _aiAbilityPriority,
       _startingCooldown, _cooldown, _offGlobalCooldown, _manaCost, _conditions, _aimTargetCount, _aimTargetRange, _infiniteRange,
       _allowTargetStacking, _aimTargetPriorityOverride, _backUpToMaxRange, _dashToTarget, _dashAnimationData, _maxDashDistance,
       _recheckAimTargetsAtExecution, _requireLineOfSight, _targetRequirements, _animationType, _castingLoopAnimationId,
       _castingExecuteAnimationId, _reverseAnimation, _loopExecuteAnimation, _abilityPrecastPayloads, _castFx, _castTime,
       _ignoreAccuracy, _isSelfCancelable, _isInterruptable, _isInterruptableByPlayerCommands, _abilityDuration,
       _selfCancelableDelaySeconds, _facing, _facingAngle, _facingWorldPoint, _lockTargetPositionAtStart, _persistAllTells,
       _tickRate, _abilityStartPayloads, _abilityTickPayloads, _abilityEndPayloads, _tags, _damageTags)
NOT_IN_JSON(AbilityData, _showsRaidWarning, _aiAbilityPriority, _isInterruptableByPlayerCommands)
FIELDS(AbilityDataList, list)

static void PopulateEffect(const std::unique_ptr<CastFXLocatorPair>& effect, AssetSet& set) {
    // Each cast effect is optional, so callers may pass empty pointers.
    if (effect)
        PreloadableUtility::PopulateAsset(effect->_fx, set);
}

void AbilityPayload::PopulateAssets(AssetSet& set) const {
    PopulateEffect(_onPayloadExecute, set);
    PopulateEffect(_onPayloadExecuteAimTargets, set);
}

void AbilityPayload::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // The payload keeps ownership of its effect, so the list must not outlive it.
    PreloadableUtility::PopulateChild(_abilityEffect.get(), list);
}

void AbilityData::PopulateAssets(AssetSet& set) const {
    // Without this the lines below would dereference null. Nothing else is lost by returning, as
    // the payloads' effects are reached through PopulateChildren.
    if (!_castFx)
        return;
    PopulateEffect(_castFx->_onCastStart, set);
    PopulateEffect(_castFx->_onCastLoop, set);
    PopulateEffect(_castFx->_onCastExecute, set);
}

void AbilityData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    // Goes over addresses because payloads hold unique_ptrs and cannot be copied. A further
    // payload list must be added here, or its contents would not be reported.
    for (auto* payloads : {&_abilityPrecastPayloads, &_abilityStartPayloads, &_abilityTickPayloads, &_abilityEndPayloads})
        PreloadableUtility::PopulateChildren(*payloads, list);
    PreloadableUtility::PopulateChild(_dashAnimationData, list);
}

void AbilityData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_abilityIconAsset, set); }

// Ignores which asset is asked about, as the icon is the only sprite reported above.
std::string_view AbilityData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_DEFAULT;
}
