#pragma once
#include "model/characters/ModData.h"

/// A board whose slots take a character's powerstones.
struct ModBoardData : StaticData {
    RECORD(ModBoardData, StaticData)
    std::string _boardName;
    std::string _boardDescription;  // nothing reads it
    std::vector<ModShape> _modSlots;
};

/// The boards that one character can use; the first is the default.
struct ModBoardDataList {
    RECORD(ModBoardDataList)
    std::vector<ModBoardDataReference> list;
};
