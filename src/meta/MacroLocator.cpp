/*
 * Lists two fields of MacroLocator and holds no other code.
 */
#include "meta/MacroLocator.h"

FIELDS(MacroLocator, LocationEmotes, AllowOtherEmotes)
