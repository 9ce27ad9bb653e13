#pragma once
#include "engine/base/Fields.h"

/// One layer of an emblem's file. Its place counts from the middle, y upwards.
struct theStore {
    RECORD(theStore)
    int order = 0;
    std::string shape;
    float positionX = 0, positionY = 0, scaleX = 0, scaleY = 0, rotation = 0;
    std::vector<float> mainColorArr;
};

struct EmblemStores {
    RECORD(EmblemStores)
    std::vector<theStore> Stores;
};
