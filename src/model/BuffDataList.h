/*
 * Pairs a list of buff references with a behaviour that starts as Default.
 */
#pragma once
#include "model/ListBehaviour.h"
#include "model/StaticDataReference.h"

struct BuffDataList {
    RECORD(BuffDataList)
    ListBehaviour ListBehavior = ListBehaviour::Default;
    std::vector<BuffDataReference> list;
};
