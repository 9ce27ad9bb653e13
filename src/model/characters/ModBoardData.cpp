/*
 * Lists the serialised fields of boards and of board lists.
 */
#include "model/characters/ModBoardData.h"

FIELDS(ModBoardData, _boardName, _boardDescription, _modSlots)
FIELDS(ModBoardDataList, list)
