#pragma once
#include "engine/base/Fields.h"

// When events run and store entries are sold.

ENUM(ScheduleType, Date, Immediate, Forever, Currency)
ENUM(ScheduleStartDateType, StartOfDay, ActualStartTime)
ENUM(ScheduleEndType, Duration, Date)
ENUM(ScheduleCadence, Never, Daily, Weekly, Monthly, EveryTwoMonths, EveryThreeMonths)
