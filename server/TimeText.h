#pragma once
#include "model/time/DateTime.h"
#include <string>

/// A moment as the realtime server writes it, with no more decimals than it takes, in threes: "2031-05-17T20:15:00.120Z".
std::string TimeText(DateTime time);
