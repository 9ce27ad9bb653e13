/*
 * Declares a pooled overlay that serves one unit at a time, from Init to OnReturnToPool. The
 * unit's events and the frame feed the private update methods, which share the normalized health
 * and the hiding timer.
 */
#pragma once
#include "battle_hud/overlays/AbstractPlumbobOverlay.h"
#include "engine/base/AssetReference.h"

class Animator;
class DamageShaker;
class Image;
class ImageFillHelper;
class Stat;
class Unit;

/// The bar over a unit: its health with what it has just lost, its cast, its states. An enemy's shows once he is engaged.
class HpBarPlumbob : public AbstractPlumbobOverlay {
    OBJECT(HpBarPlumbob, AbstractPlumbobOverlay)
public:
    void Init(Unit* unit, BattleInputManager* battleInputManager);
    void OnReturnToPool() override;
    std::optional<Vec3> GetDesiredWorldPosition() const override;

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    void OnHealthStatUpdated(Stat* stat);
    void OnUnitDeath();
    void ShowDeath();
    bool IsRelevant() const;
    void ShowHideHPBar(bool instant);
    void UpdateCastBar();
    void UpdateDamageFill();
    void UpdateBuffVisual();
    void UpdateElementVisual();

    Ref<Object> _mainObject, _deathGroup, _castBarGroup;
    Ref<ImageFillHelper> _healthBar, _healthBarDamageFill, _castBar;
    Optional<Animator> _animator;
    Ref<DamageShaker> _damageShaker;
    // A fraction, not a percentage: it is compared with a fill where 1 is full health.
    float _showWhenUnderPercentHP = 1;
    float _hideHPBarDelay = 0.3f;  // seconds
    std::vector<Ref<Image>> _buffs;
    Optional<Image> _elementIcon;
    AssetReference _elementPhysicalSprite, _elementMagicSprite;

    // Null while the bar lies in the pool, and OnFrame then does nothing.
    Ref<Unit> _unit;
    bool _isPlayerControled = false, _isCharacter = false, _anyBuffsShowing = false;
    float _currentNormalizedHealth = 0, _fillSmoothVelocity = 0;
    // Empty while no hiding is pending. It counts down from `_hideHPBarDelay` and stays below 0
    // once the bar is hidden.
    std::optional<float> _hideHPBarTimer;
};
