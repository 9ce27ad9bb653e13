/*
 * Registers the behaviour setting and the buff references as fields.
 */
#include "model/BuffDataList.h"

FIELDS(BuffDataList, ListBehavior, list)
