#pragma once
#include "engine/base/Fields.h"

ENUM(ExpeditionState, Available, InProgress, ReadyToCollect)

/// A slot from which a character can be sent away.
struct Expedition {
    RECORD(Expedition)
    std::string GUID;
    int Index = 0;
    ExpeditionState State = ExpeditionState::Available;
    double StartTime = 0;
    std::vector<std::string> Characters;
    int Level = 0;
};
