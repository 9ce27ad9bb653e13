/*
 * Registers the table of values by level that StatCurveData evaluates.
 */
#include "model/stats/StatCurveData.h"

JSON_NAMESPACE("QLV.Units")
FIELDS(StatCurveData, _values)
