#pragma once
#include "engine/base/Math.h"
#include "engine/base/Ref.h"

class ITargetable;
class Object;
class Unit;
enum class VFXPriority;
struct CastFXLocatorPair;

/// Effects on those who fight.
namespace AssetReferenceUtility {

/// For a developer: none is shown.
inline bool Debug_DisableVFX = false;
/// Shows a preloaded effect on a target; perhaps not, when there are too many. One that is shown once goes back by itself. Any
/// other is the caller's, until he hands it to ReleaseVfx.
Object* SpawnVfx(const CastFXLocatorPair* castExecuteFX, const ITargetable* target, Vec3 sourcePoint, Vec3 sourceForward,
                 bool isOneShot, float scaleStat, float speedMultiplier, VFXPriority priority);
/// As coming from in front of the unit.
Object* SpawnVfx(const CastFXLocatorPair* castExecuteFX, const Unit* target, bool isOneShot, float applyScale,
                 float speedMultiplier, VFXPriority priority);
/// For one that its owner took from the pool, and for which he was granted a place: it lasts until ReleaseVfx.
void KeepVfx(Object& instance, float particleScale);
/// Back to its pool, with its place among the effects. Bears one that is gone.
void ReleaseVfx(const Ref<Object>& instance);

}  // namespace AssetReferenceUtility
