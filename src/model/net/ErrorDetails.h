#pragma once
#include "engine/base/Fields.h"

/// Why the game server refused a request. Players read the message; the exception is for the log.
struct ErrorDetails {
    VALUE(ErrorDetails)
    int StatusCode = 0;
    std::string Message;
    std::string Exception;

    std::string ToString() const { return std::to_string(StatusCode) + " : " + Message; }
};

// The game server's own statuses.
inline constexpr int ASK_AGAIN = 601;
inline constexpr int SESSION_EXPIRED = 602;  // also when the account has logged in on another device
