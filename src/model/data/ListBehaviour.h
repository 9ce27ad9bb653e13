#pragma once
#include "engine/base/Fields.h"

/// Whether every entry of a list is meant, or one that is drawn.
ENUM(ListBehaviour, Default, RandomSelect)
