/*
 * Names the tooltip's title, description and button to the engine's FIELDS macro.
 */
#include "rewards/RewardTooltip.h"

FIELDS(RewardTooltip, Title, Desc, Button)
