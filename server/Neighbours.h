#pragma once
#include "engine/base/Fields.h"
#include <filesystem>

class GameServer;
struct Character;

/// A guild that others meet: in the chat, and in whatever else needs rivals or companions.
struct Neighbour {
    RECORD(Neighbour)
    std::string Id;  // of his account
    std::string Name, Title, Portrait;
    int Level = 1;
    OrderedMap<std::string, int> Heroes;  // unit ids, with their levels; his best squad first
    std::string Greets;
    std::vector<std::string> Says;
};

/// The guilds of content/neighbours.json. Their accounts are like any other: profiles open, and they can be muted.
class Neighbours {
public:
    /// Nobody, without a file.
    explicit Neighbours(const std::filesystem::path& file = {});

    const std::vector<Neighbour>& All() const { return _people; }
    /// Nothing for a player.
    const Neighbour* Find(const std::string& accountId) const;
    /// As a player would have him by that level.
    static Shared<Character> HeroOf(const std::string& unitId, int level);
    /// Makes their accounts, the same each time.
    void MoveIn(GameServer& server) const;

private:
    std::vector<Neighbour> _people;
};
