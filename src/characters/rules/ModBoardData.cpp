/*
 * Lists by name the fields of a mod board and its list.
 */
#include "characters/rules/ModBoardData.h"

FIELDS(ModBoardData, _boardName, _boardDescription, _modSlots)
FIELDS(ModBoardDataList, list)
