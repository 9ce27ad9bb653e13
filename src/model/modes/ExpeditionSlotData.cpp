/*
 * Lists the one member of an expedition slot, its rewards by level, for FIELDS.
 */
#include "model/modes/ExpeditionSlotData.h"

FIELDS(ExpeditionSlotData, _rewardsPerUpgrade)
