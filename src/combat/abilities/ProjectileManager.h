#pragma once
#include "engine/scene/Component.h"

class Projectile;

/// Keeps what is flying, and moves it on once a step.
class ProjectileManager : public Component {
    OBJECT(ProjectileManager, Component)
public:
    using Projectiles = std::vector<std::shared_ptr<Projectile>>;

    const Projectiles& ActiveProjectiles() const { return _activeProjectiles; }
    void RegisterProjectile(std::shared_ptr<Projectile> projectile) { _activeProjectiles.push_back(std::move(projectile)); }
    void DeregisterProjectile(const Projectile* projectile);
    /// Nothing is delivered.
    void Clear();
    void Tick();

private:
    Projectiles _activeProjectiles;
};
