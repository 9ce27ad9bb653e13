/*
 * Names the weekdays from Sunday on; the order matters, because DateTime casts a remainder of 7 to
 * them.
 */
#pragma once
#include "engine/base/Fields.h"

ENUM_IN("System", DayOfWeek, Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday)
