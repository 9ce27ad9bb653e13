#pragma once
#include "engine/base/Fields.h"

/// Base of what is sent to the game server. Requests of its own tools carry no session.
struct BaseRequest : VirtualRecord {
    RECORD(BaseRequest)
    std::string SessionId;
};

/// The field that holds the account's id: some requests call it AccountID, others AccountId. Nothing for those that have none.
std::string* AccountIdOf(BaseRequest& request);
