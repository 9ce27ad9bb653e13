/*
 * Hands the tooltip's Title, Desc and Button members to FIELDS.
 */
#include "battle_hud/rewards/RewardTooltip.h"

FIELDS(RewardTooltip, Title, Desc, Button)
