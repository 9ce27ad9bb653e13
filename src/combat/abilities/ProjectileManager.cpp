#include "combat/abilities/ProjectileManager.h"
#include "combat/abilities/Projectile.h"
#include "engine/base/Log.h"
#include "engine/base/ObjectPool.h"
#include "model/abilities/ProjectileData.h"

FIELDS(ProjectileManager)

void ProjectileManager::DeregisterProjectile(const Projectile* projectile) {
    std::erase_if(_activeProjectiles, [&](const std::shared_ptr<Projectile>& active) { return active.get() == projectile; });
}

/// Those that are launched meanwhile fly from the next step on.
void ProjectileManager::Tick() {
    const auto projectiles = ListPool<std::shared_ptr<Projectile>>::Retrieve(_activeProjectiles);
    for (const std::shared_ptr<Projectile>& projectile : *projectiles)
        try {
            projectile->Update();
        } catch (const std::exception&) {  // which ends its turn, not those of all behind it
            Log::Unhandled("projectile " + projectile->Data()->_guid);
        }
}

void ProjectileManager::Clear() {
    for (const std::shared_ptr<Projectile>& projectile : std::exchange(_activeProjectiles, {}))
        projectile->End();
}
