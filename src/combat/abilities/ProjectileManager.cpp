#include "combat/abilities/ProjectileManager.h"
#include "combat/abilities/Projectile.h"
#include "engine/base/ObjectPool.h"
#include "services/FrameOrder.h"

FIELDS(ProjectileManager)

int ProjectileManager::FramePhase() const { return FrameOrder::Projectiles; }

void ProjectileManager::DeregisterProjectile(const Projectile* projectile) {
    std::erase_if(_activeProjectiles, [&](const std::shared_ptr<Projectile>& active) { return active.get() == projectile; });
}

/// Those that are launched meanwhile fly from the next frame on.
void ProjectileManager::OnFrame() {
    const auto projectiles = ListPool<std::shared_ptr<Projectile>>::Retrieve(_activeProjectiles);
    for (const std::shared_ptr<Projectile>& projectile : *projectiles)
        projectile->Update();
}

void ProjectileManager::Clear() {
    for (const std::shared_ptr<Projectile>& projectile : std::exchange(_activeProjectiles, {}))
        projectile->End();
}
