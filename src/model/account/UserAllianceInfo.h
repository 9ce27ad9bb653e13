/*
 * Keeps the player's current, pending and former alliance ties as plain values.
 */
#pragma once
#include "engine/base/Fields.h"

struct UserAllianceInfo {
    RECORD(UserAllianceInfo)
    std::string AllianceId;
    double JoinTimestamp = 0;
    bool PendingJoin = false;
    std::string OldAllianceId;
    double LastStatueClaimTime = 0;
};
