#pragma once
// What nearly every file needs, compiled once.
#include "engine/base/Fields.h"
#include "engine/base/Log.h"
#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "engine/base/Signal.h"
#include "engine/base/Task.h"
#include "engine/base/Time.h"
#include <algorithm>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>
