/*
 * Lists the fields that make up a list of buffs.
 */
#include "model/abilities/BuffDataList.h"

FIELDS(BuffDataList, ListBehavior, list)
