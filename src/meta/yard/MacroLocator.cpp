/*
 * Registers the fields by which a spot steers its visitors' emotes.
 */
#include "meta/yard/MacroLocator.h"

FIELDS(MacroLocator, LocationEmotes, AllowOtherEmotes)
