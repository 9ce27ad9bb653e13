#pragma once
#include "model/net/Endpoint.h"

struct AllianceInfo;

/// Status 204 without an answer: the player is in none.
inline constexpr Endpoint<void, AllianceInfo> GET_ALLIANCE_INFO{
    {"api/alliance/allianceInfo/{0}/{1}", "GetAlliance", Retry::Offered, {}, 30}};
