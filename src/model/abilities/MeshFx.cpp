/*
 * Lists the three fields of a surface change: its kind and the two values.
 */
#include "model/abilities/MeshFx.h"

FIELDS(MeshFx, MeshFX, Color, MaterialOverride)
