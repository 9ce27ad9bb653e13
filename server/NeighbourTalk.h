#pragma once
#include "engine/base/Random.h"
#include "server/Neighbours.h"
#include "server/RealtimeChat.h"

/// What the neighbours say in the global room while somebody is there: something now and then, and an answer to who greets.
/// The same for the same seed, calls and times.
class NeighbourTalk {
public:
    NeighbourTalk(const Neighbours& neighbours, RealtimeChat& chat, int seed);

    /// The name of the alliance that he is in, if any.
    std::function<std::string(const std::string& accountId)> AllianceOf;
    /// To be called every second or so. `now`: seconds of any clock that runs on.
    void GoOn(double now);
    /// Whatever is said in the chat.
    void Hear(const ChannelMessage& heard);

private:
    struct Answer {
        const Neighbour* By;
        double At;
    };
    void Say(const Neighbour& neighbour, const std::string& words);
    /// Not the one who spoke last.
    const Neighbour& Choose();

    const std::vector<Neighbour>& _people;
    RealtimeChat& _chat;
    Random _random;
    std::vector<size_t> _said;  // by each of them; they begin anew when they have said all
    const Neighbour* _last = nullptr;
    std::optional<Answer> _answer;
    double _now = 0, _nextAt = 0;
};
