#pragma once
#include "combat/effects/EffectContext.h"

class Object;
class ProjectileManager;
enum class ProjectileTargetType : int;
struct AbilityPayload;
struct ProjectileData;

/// Flies from its caster to a unit or a place, and delivers payloads on the way and where it arrives. It is their caster.
class Projectile final : public ICaster, public std::enable_shared_from_this<Projectile> {
public:
    /// The projectiles of one effect share its context. One sees it leave `seenFrom`, the weapon in its caster's swing.
    void Initialize(std::shared_ptr<EffectContext> context, const ProjectileData* data, ProjectileTargetType targetType,
                    Vec3 spawnPosition, Vec3 seenFrom);
    void Update();
    /// At once, without delivering anything.
    void End();

    Vec3 Position() const override { return _position; }
    Vec3 Forward() const override { return _currentDestination - _internalCurrentPos; }
    Unit* Source() const override;
    const std::vector<Ref<Unit>>* PreviousTargets() const override;
    float Scale() const override { return _scale; }

    const ProjectileData* Data() const { return _data; }
    Vec3 CurrentDestination() const { return _currentDestination; }
    bool IsDestroyed() const { return _isDestroyed; }

private:
    void InitializeVisual();
    void SetPosition(Vec3 position, float progress);
    void ChooseDestination();
    void UpdateDestination();
    Vec3 AimPointOn(const Unit& target) const;
    Vec3 AtFlightHeight(Vec3 point) const;
    Vec3 WithCurveOffsets(Vec3 point, float progress) const;
    void TurnVisual(float progress) const;
    bool TickIsDue();
    void Arrive();
    void DeliverPayloads(const std::vector<AbilityPayload>& payloads);
    void PlayFXForPayload(const AbilityPayload& payload) const;

    Ref<Object> _visual;
    float _scale = 1;
    std::shared_ptr<EffectContext> _context;
    const ProjectileData* _data = nullptr;
    Vec3 _currentDestination{0}, _spawnPosition{0};
    Vec3 _internalCurrentPos{0};  // on the straight line
    Vec3 _position{0};            // with the offsets of its curves
    Vec3 _seenOffset{0};          // at its start; it fades on the way
    float _tickTime = 0;
    bool _currentDestinationLocked = false, _isComplete = false, _isDestroyed = false;
    float _completeTimer = 0;
    Vec3 _lastTickPos{0};
    float _lastTickTime = 0;
    ProjectileTargetType _targetType{};
    ProjectileManager* _projectileManager = nullptr;
    int _randomSeed = 0;
    Vec3 _originalAssetScale{1};
};
