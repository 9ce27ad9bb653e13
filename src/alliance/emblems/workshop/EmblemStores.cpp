/*
 * Lists the fields that an emblem's records are stored by.
 */
#include "alliance/emblems/workshop/EmblemStores.h"

FIELDS(theStore, order, shape, positionX, positionY, scaleX, scaleY, rotation, mainColorArr)
FIELDS(EmblemStores, Stores)
