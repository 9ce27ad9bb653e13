/*
 * Names the fields of MeshFx for the FIELDS macro.
 */
#include "combat/rules/MeshFx.h"

FIELDS(MeshFx, MeshFX, Color, MaterialOverride)
