#pragma once
#include "engine/base/Fields.h"

/// Base of what is sent to the game server. Requests of its own tools carry no session.
struct BaseRequest : VirtualRecord {
    RECORD(BaseRequest)
    std::string SessionId;
};
