#pragma once
#include "model/net/ErrorDetails.h"

/// What became of a request to the game server.
template <class T = void> struct HttpResponse;

template <> struct HttpResponse<void> {
    int ResponseCode = 0;         // 0 when no reply arrived
    bool IsNetworkError = false;  // there was no whole reply
    bool IsOvertaken = false;     // the account has changed since this was asked, so what it brings may be old
    bool WasLost = false;         // an earlier try was, so what it did isn't known
    ::ErrorDetails ErrorDetails;  // filled in unless it is successful

    bool IsSuccessful() const { return !IsNetworkError && ResponseCode == 200; }
    /// The server may have done it all the same, if not now, then at an earlier try.
    bool IsLost() const { return IsNetworkError || ResponseCode / 100 == 5 || (WasLost && !IsSuccessful()); }
};

template <class T> struct HttpResponse : HttpResponse<> {
    /// Only of a successful reply, and none there too when the server answers null: nothing changed.
    std::conditional_t<std::is_class_v<T>, std::shared_ptr<T>, T> Value{};
};
