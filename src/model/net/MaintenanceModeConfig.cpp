/*
 * Lists the two fields under which the maintenance switch travels as JSON.
 */
#include "model/net/MaintenanceModeConfig.h"

JSON_NAMESPACE("Common.MaintenanceMode")
FIELDS(MaintenanceModeConfig, Id, Enabled)
