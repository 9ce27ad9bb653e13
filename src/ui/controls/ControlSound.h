#pragma once
#include "engine/base/AssetReference.h"

/// Silent where there is no audio manager, as in a picture of a template.
void PlayControlSound(const AssetReference& clip);
