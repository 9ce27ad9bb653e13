#pragma once
#include "model/net/ErrorDetails.h"

inline constexpr const char* CONNECTION_LOST = "The connection was lost.";  // all that a player is told of it

/// Of a gateway whose server restarts or is slow. That may have done the work all the same, as when the line is cut.
constexpr bool IsFromGateway(int status) { return status >= 502 && status <= 504; }

/// What became of a request to the game server.
template <class T = void> struct HttpResponse;

template <> struct HttpResponse<void> {
    int ResponseCode = 0;         // 0 when no reply arrived
    bool IsNetworkError = false;  // there was no whole reply, or none that could be read
    bool IsOvertaken = false;     // the account has changed since this was asked, so what it brings may be old
    bool WasLost = false;         // an earlier try was, so what it did isn't known
    ::ErrorDetails ErrorDetails;  // filled in unless it is successful

    bool IsSuccessful() const { return !IsNetworkError && ResponseCode == 200; }
    /// The server itself has said nothing.
    bool IsCut() const { return IsNetworkError || IsFromGateway(ResponseCode); }
    /// The server may have done it all the same, if not now, then at an earlier try.
    bool IsLost() const { return IsNetworkError || ResponseCode / 100 == 5 || (WasLost && !IsSuccessful()); }
    /// For the player, when what he asked for hasn't come.
    std::string Reason() const { return IsCut() || IsSuccessful() ? CONNECTION_LOST : ErrorDetails.Message; }
};

template <class T> struct HttpResponse : HttpResponse<> {
    /// Only of a successful reply, and none there too when the server answers null: nothing changed.
    std::conditional_t<std::is_class_v<T>, std::shared_ptr<T>, T> Value{};
};
