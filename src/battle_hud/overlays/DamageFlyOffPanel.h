/*
 * Declares the panel that turns combat events into UIFlyOff elements. Its Add methods cover damage
 * and healing, words such as a miss or an immunity, and buff icons, and they take the source and
 * target units. The looks come as UIFlyOff templates, with a pool manager held beside them. Two
 * tables of times by unit go with the grouping of effectiveness.
 */
#pragma once
#include "battle_hud/overlays/UIFlyOff.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class Camera;
class TemplatePoolManager;

/// Lets a number, a word or an icon fly from a unit for all that happens to it. Without a camera it shows nothing.
class DamageFlyOffPanel : public Panel {
    OBJECT(DamageFlyOffPanel, Panel)
public:
    // Static, so this limit belongs to no single panel, whereas `_maxDamageFloatNums` below is a
    // number that each panel has for itself.
    static int MaxDamageNumbers();
    static void SetMaxDamageNumbers(int most);

    void Init() override;
    void SetCamera(Camera* camera);
    /// Oldest first.
    const std::vector<Ref<UIFlyOff>>& ActiveElements() const { return _activeElements; }

    /// Above 0 it heals. `isActive`: it came from an ability that the player triggers.
    void AddDamageFlyoff(Unit* source, Unit* target, int delta, bool isActive, bool isCrit, bool isBlocked,
                         StatEffect::Effectiveness effectiveness, const std::vector<StatType>& damageTypes);
    void AddBlockFlyoff(Unit* source, Unit* target);
    void AddMissFlyOff(Unit* source, Unit* target);
    void AddImmunityFlyOff(Unit* source, Unit* target, const std::string& immunityName);
    void AddDebuffResistFlyOff(Unit* source, Unit* target);
    void AddFlinchFlyOff(Unit* source, Unit* target);
    void AddExecuteFlyOff(Unit* source, Unit* target);
    void AddBuffFlyOff(Unit* source, Unit* target, const AssetReference& sprite);

protected:
    void OnClose() override;

private:
    using LastTimes = std::unordered_map<Ref<Unit>, float>;

    // Gets the whole StatEffect, while AddDamageFlyoff wants crit, block, effectiveness and damage
    // types as separate arguments.
    void OnDamage(Unit* source, Unit* target, int delta, bool isActive, const StatEffect& effect);
    /// Nothing without a camera, and when there are too many.
    UIFlyOff* GetUIFlyOff(const TemplateOf<UIFlyOff>& pattern);
    void RemoveDamageNumber(UIFlyOff* flyOff);
    UIFlyOff::Origin OriginAt(Unit* source, Unit* target, Vec3 point) const;
    void AddWord(const TemplateOf<UIFlyOff>& pattern, Unit* source, Unit* target, UIFlyOff::Words words);
    float SizeOf(const Unit& target, int delta, StatEffect::Effectiveness effectiveness) const;
    // Not const, unlike SizeOf, so it is free to change the tables of times at the end of the
    // class.
    StatEffect::Effectiveness Grouped(Unit* target, StatEffect::Effectiveness effectiveness);

    TemplateOf<UIFlyOff> _damageFlyOffPrefab, _smallDamageFlyOffPrefab, _buffFlyOffPrefab, _healFlyOffPrefab;
    TemplateOf<UIFlyOff> _playerDamageFlyOffPrefab;
    float _limitSuperEffectiveGroupTimeInterval = 5, _limitNotEffectiveGroupTimeInterval = -1;  // seconds
    Vec2 _playerDamageFontScale{1, 1}, _enemyDamageFontScale{1, 1}, _playerHealFontScale{1, 1}, _enemyHealFontScale{1, 1};
    float _immuneFontScale = 1;
    int _maxDamageFloatNums = 200;
    Color _staggerColor, _immuneColor, _executeColor, _missColor, _playerResistStatusColor, _enemyResistStatusColor;
    Color _defaultDamageColor, _elementMagicColor, _elementPhysicalColor;
    Color _elementMagicSubEffectColor, _elementPhysicalSubEffectColor;
    Ref<Object> _contentRect;
    AssetReference _criticalSound;

    Ref<Camera> _mainCamera;
    // Null until it is set, and a plain pointer, so the panel does not own the manager.
    TemplatePoolManager* _prefabPoolManager = nullptr;
    // ActiveElements() hands this very vector out by reference. Adding or removing an element
    // while a caller walks it would invalidate the caller's iterators.
    std::vector<Ref<UIFlyOff>> _activeElements;
    LastTimes _lastSuperEffectiveTime, _lastNotEffectiveTime;
};
