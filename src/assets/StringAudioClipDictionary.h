#pragma once
#include "engine/base/Fields.h"

/// Sounds by id. A template writes them as "hit:sounds/hit roar:sounds/roar".
DICTIONARY(StringAudioClipDictionary, std::string, AssetReference)
