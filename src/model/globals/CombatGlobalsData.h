#pragma once
#include "model/data/IPreloadable.h"
#include "model/data/StaticData.h"
#include "model/data/StaticDataReference.h"
#include "model/units/UnitFaceAnimationData.h"

/// The numbers of the battle's rules, and what every battle shows. There is one. A stat's rating divided by its divider is a
/// share or a factor.
struct CombatGlobalsData : StaticData, IPreloadable {
    RECORD(CombatGlobalsData, StaticData)
    float _globalAbilityCooldownSeconds = 0;
    float _critRatingLevelDifferenceMultiplier = 0;
    float _critRatingLevelDiffernceMax = 0;
    float _critRatingDivider = 0;
    float _critChanceBaseValue = 0;
    float _critPowerDivider = 0;
    float _debuffResistanceBaseValue = 0;
    float _debuffResistanceRatingDivider = 0;
    float _blockChanceRatingDivider = 0;
    float _blockAmountRatingDivider = 0;
    float _pierceRatingDivider = 0;
    float _accuracyRatingDivider = 0;
    float _cooldownSpeedDivider = 0;
    float _castSpeedDivider = 0;
    float _healReceiveDivider = 0;
    float _damageReceiveDivider = 0;
    float _moveSpeedDivider = 0;
    float _skillSpeedDivider = 0;
    int _defaultAccuracyRating = 0;
    int _defaultCooldownSpeed = 0;
    int _defaultStartingCooldownSpeedMultiplier = 0;
    int _defaultActiveAbilityCooldownSpeed = 0;
    int _defaultCastSpeed = 0;
    int _defaultSkillSpeed = 0;
    int _defaultHealReceiveRating = 0;
    int _defaultLeechRating = 0;
    float _leechRatingDivider = 0;
    int _defaultGlobalCooldownRating = 0;
    float _globalCooldownRatingDivider = 0;
    float _scaleStatDivider = 0;
    int _damageTypeRatingDefaultValue = 0;
    float _damageTypeRatingDivider = 0;
    float _defaultSightRange = 0;
    float _moveSpeedOutOfCombatMultiplier = 1;
    float _defaultExecuteEffectHPThreshold = 0.2f;
    float _damageVeryEffectiveMultiplierThreshold = 1;
    float _damagNotEffectiveMultiplierThreshold = 1;
    AssetReference _allyGroundCircle;
    AssetReference _enemyGroundCircle;
    AssetReference _unitMoveLinePrefab;
    AssetReference _abilityRangePreviewPrefab;
    AssetReference _groundSelectionTargetPrefab;      // loaded, but nothing shows it
    AssetReference _groundSelectionHoldTargetPrefab;  // loaded, but nothing shows it
    AssetReference _enemySelectionFocusPrefab;
    AssetReference _playerTargetFocusPrefab;
    AssetReference _playerTargetFocusLockPrefab;
    AssetReference _unitSelectionLinePrefab;
    AssetReference _unitAttackTargetLinePrefab;
    AssetReference _enemyAttackTargetLinePrefab;
    AssetReference _moveArrowPrefab;
    AssetReference _moveArrowHoldPrefab;
    Color _deathColor{0, 0, 0, 0};
    Color _allySelectionColor{0, 0, 0, 0};
    Color _allySelectionOutlineColor{0, 0, 0, 0};
    Color _allyTargetingSelectionColor{0, 0, 0, 0};
    Color _allyTargetingDefaultColor{0, 0, 0, 0};  // nothing reads it
    Color _enemyTargetingSelectionColor{0, 0, 0, 0};
    Color _enemyTargetingDefaultColor{0, 0, 0, 0};  // nothing reads it
    float _allyDefaultLineThickness = 10;           // nothing reads it
    float _allySelectionLineThickness = 20;
    Curve _targetingLineAnimation;
    Curve _enemyTargetingLineAnimation;
    Gradient _selectionPreviewLineGroundColor;
    Gradient _selectionPreviewLineEnemyColor;
    Gradient _selectionPreviewLineAllyColor;
    Gradient _selectionPreviewLineHazardColor;
    DashAnimationDataReference _defaultDashAnimation;
    DashAnimationDataReference _defaultAreaLockoutTeleportAnimation;
    AssetReference _enemyKillFX;
    UnitFaceAnimationData _faceData;  // of everybody

    void PopulateAssets(AssetSet& set) const override;
    void PopulateChildren(std::vector<const IPreloadable*>& list) const override;
};
