/*
 * Holds an account's expeditions together with their two limits, which both start at 1.
 */
#pragma once
#include "model/modes/Expedition.h"

struct ExpeditionInfo {
    RECORD(ExpeditionInfo)
    std::vector<Shared<Expedition>> Expeditions;
    double LastExpeditionUpdate = 0;
    int CurrentMaxExpeditions = 1;
    int MaxUpgradeLevel = 1;
};
