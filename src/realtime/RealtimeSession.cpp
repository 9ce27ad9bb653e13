/*
 * Reads the user and the time of expiry out of the token itself, without asking the server.
 */
#include "realtime/RealtimeSession.h"
#include "engine/base/Json.h"
#include "engine/http/Base64.h"
#include "model/realtime/RealtimeProtocol.h"

std::optional<RealtimeSession> RealtimeSession::Restore(std::string token) {
    if (token.empty())
        return std::nullopt;
    if (std::ranges::count(token, '.') != 2)
        throw std::runtime_error("The session token can't be read");
    // The claims lie between the two dots: in "aa.bb.cc", `begin` is 3 and the last dot 5, which
    // cuts out "bb".
    size_t begin = token.find('.') + 1;
    auto claims = FromJson<RealtimeClaims>(Base64::Decode(token.substr(begin, token.rfind('.') - begin)));
    return RealtimeSession{std::move(token), std::move(claims.uid), double(claims.exp)};
}

bool RealtimeSession::IsExpired() const { return Clock::Now() >= ExpireTime; }
