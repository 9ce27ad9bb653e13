#pragma once
#include "model/loot/RewardSource.h"
#include <optional>

/// What happens when the network fails, or the server doesn't want to answer now.
enum class Retry {
    Offered,      // the player may send the question again
    OnlyIfAsked,  // the same, but only when the server says so
    ByItself,     // whoever asks does so again after a while, whatever the server says
    None,         // whatever comes back is the answer
};

struct EndpointTraits {
    const char* Path;             // with {0}, {1} for the arguments of a GET
    const char* Event = nullptr;  // told to analytics when it succeeded
    Retry OnFailure = Retry::Offered;
    std::optional<RewardSource> LootFrom;  // the loot in the answer is told as well
    double TimeoutSeconds = 15;
};

/// A question to the game server as both sides know it: `inline constexpr Endpoint<DeleteMailRequest, DeleteMailResponse>
/// DELETE_MAIL{{"api/mail/deletemail", "DeleteMail"}};`. One whose Request is void is a GET.
template <class Request, class Response> struct Endpoint : EndpointTraits {};
