#include "model/globals/CombatGlobalsData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(CombatGlobalsData, _globalAbilityCooldownSeconds, _critRatingLevelDifferenceMultiplier, _critRatingLevelDiffernceMax,
       _critRatingDivider, _critChanceBaseValue, _critPowerDivider, _debuffResistanceBaseValue, _debuffResistanceRatingDivider,
       _blockChanceRatingDivider, _blockAmountRatingDivider, _pierceRatingDivider, _accuracyRatingDivider, _cooldownSpeedDivider,
       _castSpeedDivider, _healReceiveDivider, _damageReceiveDivider, _moveSpeedDivider, _skillSpeedDivider,
       _defaultAccuracyRating, _defaultCooldownSpeed, _defaultStartingCooldownSpeedMultiplier, _defaultActiveAbilityCooldownSpeed,
       _defaultCastSpeed, _defaultSkillSpeed, _defaultHealReceiveRating, _defaultLeechRating, _leechRatingDivider,
       _defaultGlobalCooldownRating, _globalCooldownRatingDivider, _scaleStatDivider, _damageTypeRatingDefaultValue,
       _damageTypeRatingDivider, _defaultSightRange, _moveSpeedOutOfCombatMultiplier, _defaultExecuteEffectHPThreshold,
       _damageVeryEffectiveMultiplierThreshold, _damagNotEffectiveMultiplierThreshold, _allyGroundCircle, _enemyGroundCircle,
       _unitMoveLinePrefab, _abilityRangePreviewPrefab, _groundSelectionTargetPrefab, _groundSelectionHoldTargetPrefab,
       _enemySelectionFocusPrefab, _playerTargetFocusPrefab, _playerTargetFocusLockPrefab, _unitSelectionLinePrefab,
       _unitAttackTargetLinePrefab, _enemyAttackTargetLinePrefab, _moveArrowPrefab, _moveArrowHoldPrefab, _deathColor,
       _allySelectionColor, _allySelectionOutlineColor, _allyTargetingSelectionColor, _allyTargetingDefaultColor,
       _enemyTargetingSelectionColor, _enemyTargetingDefaultColor, _allyDefaultLineThickness, _allySelectionLineThickness,
       _targetingLineAnimation, _enemyTargetingLineAnimation, _selectionPreviewLineGroundColor, _selectionPreviewLineEnemyColor,
       _selectionPreviewLineAllyColor, _selectionPreviewLineHazardColor, _defaultDashAnimation,
       _defaultAreaLockoutTeleportAnimation, _enemyKillFX, _faceData)
NOT_IN_JSON(CombatGlobalsData, _faceData)

void CombatGlobalsData::PopulateAssets(AssetSet& set) const {
    PreloadableUtility::PopulateAssets({_abilityRangePreviewPrefab, _enemySelectionFocusPrefab, _unitMoveLinePrefab,
                                        _enemyGroundCircle, _allyGroundCircle, _unitSelectionLinePrefab,
                                        _unitAttackTargetLinePrefab, _enemyAttackTargetLinePrefab, _playerTargetFocusPrefab,
                                        _playerTargetFocusLockPrefab, _moveArrowPrefab, _moveArrowHoldPrefab,
                                        _groundSelectionTargetPrefab, _groundSelectionHoldTargetPrefab, _enemyKillFX},
                                       set);
}

void CombatGlobalsData::PopulateChildren(std::vector<const IPreloadable*>& list) const {
    PreloadableUtility::PopulateChild(_defaultDashAnimation, list);
    PreloadableUtility::PopulateChild(_defaultAreaLockoutTeleportAnimation, list);
}
