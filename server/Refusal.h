#pragma once
#include <stdexcept>
#include <string>

/// Ends a call: nothing that it did is kept, and the client is told why.
struct Refusal : std::runtime_error {
    Refusal(int status, const std::string& message, std::string cause = {})
        : std::runtime_error(message)
        , Status(status)
        , Cause(std::move(cause)) {}
    int Status;
    std::string Cause;  // for the client's log
};

inline void Require(bool condition, int status, const char* message) {
    if (!condition)
        throw Refusal(status, message);
}

inline void RequireAmount(int amount) { Require(amount >= 1, 400, "The amount must be at least 1"); }
