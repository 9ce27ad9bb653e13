/*
 * Works the sky's angle out from the clock each frame, so nothing adds up, and sets it to zero
 * when disabled.
 */
#include "assets/visuals/SkyboxRotate.h"
#include "engine/render/World.h"

FIELDS(SkyboxRotate, RotateSpeed)

void SkyboxRotate::OnFrame() { World::SetSkyRotation(Time::Now() * RotateSpeed); }
void SkyboxRotate::OnDisabled() { World::SetSkyRotation(0); }
