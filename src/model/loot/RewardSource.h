#pragma once
#include "engine/base/Fields.h"

/// Where granted loot came from. Its name is what analytics are told.
ENUM(RewardSource, StoreBundle = 1, Achievement, Leaderboard, EventLoginCalendar, MailGift, Battle, CloneTowerBlitz)
