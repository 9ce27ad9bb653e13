/*
 * Registers the fields of offered and drawn buffs, and keeps the four restriction switches out of
 * the JSON.
 */
#include "model/battle/BattleBuff.h"

FIELDS(BattleBuff, _buffDataReference, _weight, _buffImageReference, _allowRoleRestriction, _allowCategoryRestriction,
       _allowFactionRestriction, _allowClassRestriction, _buffVariable1)
FIELDS(BattleBuffWrapper, BattleBuff, Restriction)
NOT_IN_JSON(BattleBuff, _allowRoleRestriction, _allowCategoryRestriction, _allowFactionRestriction, _allowClassRestriction)
