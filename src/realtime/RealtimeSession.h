#pragma once
#include <optional>
#include <string>

/// The right to speak to the realtime server for one of its accounts, for a while.
struct RealtimeSession {
    /// Nothing for an empty token. Throws std::runtime_error for one that can't be read.
    static std::optional<RealtimeSession> Restore(std::string token);
    bool IsExpired() const;

    std::string AuthToken;
    std::string UserId;
    double ExpireTime = 0;
};
