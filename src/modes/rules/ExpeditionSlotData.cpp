/*
 * Names the slot's rewards by level for the FIELDS macro.
 */
#include "modes/rules/ExpeditionSlotData.h"

FIELDS(ExpeditionSlotData, _rewardsPerUpgrade)
