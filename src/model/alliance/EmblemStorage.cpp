/*
 * Registers an emblem and its nested layers for JSON.
 */
#include "model/alliance/EmblemStorage.h"

JSON_NAMESPACE("Common.Alliance")
FIELDS(Shape, Name, Color, Position, Scale, RotationZ)
FIELDS(EmblemStorage, Id, Layers)
