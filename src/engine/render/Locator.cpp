#include "engine/render/Locator.h"

FIELDS(Locator, _tag)
