#pragma once
#include "combat/units/ITargetable.h"
#include "model/stats/StatSimulation.h"

class LocatorSet;
class UnitAnimationController;
class UnitManager;
struct AIStrategyData;
struct CharacterClassData;
struct UnitData;

/// Somebody in the world: a character, a pet, an enemy. The component on its figure.
class Unit : public ITargetable {
    OBJECT(Unit, Component)
public:
    // Set by Init.
    const ::UnitData* UnitData = nullptr;
    const ::CharacterClassData* CharacterClassData = nullptr;  // if its class is a character's
    const ::AIStrategyData* AIStrategyData = nullptr;
    int CurrentLevel = 1;
    bool PlayerControlled = false;
    std::vector<std::string> Tags;
    StatSimulation Stats;
    Ref<LocatorSet> Locators;

    /// Gives it its stats, its size and a collider, and registers it with the unit manager.
    void Init(const ::UnitData* unitData, bool playerControlled, int level, float scale, const ::AIStrategyData* overrideAI);
    /// Takes it out of the unit manager, for good: destroyed after this, it leaves no remains.
    void Clear();

    /// Zero once it is destroyed.
    Vec3 Position() const override;
    float Scale() const { return _scaleCached; }
    float Radius() const override;
    float Height() const override;
    /// From a point to its edge, on the ground.
    float EdgeDistanceFrom(Vec3 point) const;

    bool IsAlive() const { return Stats.HitPoints() && Stats.HitPoints()->Current() > 0; }
    bool CanBeTargeted() const { return !IsDestroyed(); }
    bool CanBeInteractedWith() const { return !IsDestroyed(); }

    UnitAnimationController* Animation() const;
    /// A figure has one face: it shows a feeling with its body, by the motion of that name.
    void DoEmote(std::string_view name) const;

protected:
    bool LeavesRemains() const override { return !_isCleared; }

private:
    void InitScale(float scale);
    void AddCollider();

    UnitManager* _unitManager = nullptr;
    float _scaleCached = 1;
    bool _isCleared = false;
};
