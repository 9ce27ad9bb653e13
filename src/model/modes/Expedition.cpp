/*
 * Lists the six members of an expedition for FIELDS, under the JSON namespace Common.Account.
 */
#include "model/modes/Expedition.h"

JSON_NAMESPACE("Common.Account")
FIELDS(Expedition, GUID, Index, State, StartTime, Characters, Level)
