#include "server/NeighbourTalk.h"
#include "engine/base/Json.h"
#include "model/realtime/ChatMessage.h"

static constexpr int SHORTEST_PAUSE = 20, LONGEST_PAUSE = 40, SHORTEST_THOUGHT = 2, LONGEST_THOUGHT = 5;

NeighbourTalk::NeighbourTalk(const Neighbours& neighbours, RealtimeChat& chat, int seed)
    : _people(neighbours.All())
    , _chat(chat)
    , _random(seed)
    , _said(_people.size()) {}

void NeighbourTalk::GoOn(double now) {
    _now = now;
    if (_people.empty() || !_chat.IsAnybodyThere())
        return;
    if (_answer && now >= _answer->At) {
        const Neighbour& neighbour = *std::exchange(_answer, {})->By;
        Say(neighbour, neighbour.Greets);
    } else if (now >= _nextAt) {
        const Neighbour& neighbour = Choose();
        size_t& said = _said[size_t(&neighbour - _people.data())];
        Say(neighbour, neighbour.Says.at(said++ % neighbour.Says.size()));
        _nextAt = now + _random.Next(SHORTEST_PAUSE, LONGEST_PAUSE);
    }
}

const Neighbour& NeighbourTalk::Choose() {
    for (;;)
        if (const Neighbour& chosen = _people[size_t(_random.Next(0, int(_people.size())))];
            &chosen != _last || _people.size() == 1)
            return chosen;
}

void NeighbourTalk::Say(const Neighbour& neighbour, const std::string& words) {
    _last = &neighbour;
    ChatMessage message;
    message.SenderDisplayName = neighbour.Name;
    message.Role = AllianceOf ? AllianceOf(neighbour.Id) : "";
    message.PortraitId = neighbour.Portrait;
    message.TitleId = neighbour.Title;
    message.Message = words;
    _chat.Say(neighbour.Id, RealtimeChat::GLOBAL_ROOM, ToJson(message, ClassNames::Left));
}

static std::string Lowered(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
    return text;
}

static bool Greets(const std::string& lowered) {
    static const std::set<std::string_view> GREETINGS = {"hello", "hi", "hey", "hallo", "greetings", "morning", "evening"};
    for (size_t from = 0; (from = lowered.find_first_not_of(" .,!?", from)) != std::string::npos;) {
        size_t to = std::min(lowered.find_first_of(" .,!?", from), lowered.size());
        if (GREETINGS.contains(std::string_view(lowered).substr(from, to - from)))
            return true;
        from = to;
    }
    return false;
}

void NeighbourTalk::Hear(const ChannelMessage& heard) {
    auto isSender = [&](const Neighbour& neighbour) { return neighbour.Id == heard.sender_id; };
    if (_people.empty() || heard.channel_id != RealtimeChat::GLOBAL_ROOM || std::ranges::any_of(_people, isSender))
        return;
    ChatMessage message;
    try {
        message = FromJson<ChatMessage>(heard.content);
    } catch (const JsonError&) {  // whatever it is, nobody greets so
        return;
    }
    const std::string words = Lowered(message.Message);
    if (_answer || message.MessageType != ChatMessageType::User || !Greets(words))
        return;
    auto named = std::ranges::find_if(
        _people, [&](const Neighbour& person) { return words.find(Lowered(person.Name)) != std::string::npos; });
    _answer = {named == _people.end() ? &Choose() : &*named, _now + _random.Next(SHORTEST_THOUGHT, LONGEST_THOUGHT)};
}
