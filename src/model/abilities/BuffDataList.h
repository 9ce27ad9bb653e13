/*
 * Holds references to buffs along with the list's behaviour setting.
 */
#pragma once
#include "model/data/ListBehaviour.h"
#include "model/data/StaticDataReference.h"

struct BuffDataList {
    RECORD(BuffDataList)
    ListBehaviour ListBehavior = ListBehaviour::Default;
    std::vector<BuffDataReference> list;
};
