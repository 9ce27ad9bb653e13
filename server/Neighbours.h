#pragma once
#include "engine/base/Fields.h"
#include "model/alliance/AllianceRaid.h"
#include "model/alliance/EmblemStorage.h"
#include <filesystem>

class GameServer;
struct Character;
struct UserAccount;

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

/// An alliance that was here before any player.
struct NeighbourAlliance {
    RECORD(NeighbourAlliance)
    std::string Id, Name, Motto;
    bool Open = true;
    int Level = 1;
    int Members = 1;
    std::vector<std::string> Neighbours;  // the names of those who are in it; the first one leads
    int LevelWanted = 0;                  // of a guild that asks to join
    int LeaderAwayDays = 0;               // since the leader was last seen
    Shared<EmblemStorage> Emblem;
};

/// What an officer among them says of a place in a raid.
struct RaidNote {
    RECORD(RaidNote)
    AllianceRaidNodeOfficerCommand Command = AllianceRaidNodeOfficerCommand::None;
    std::string Text;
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
    static Shared<Character> HeroOf(const std::string& unitId, int level, int moreStars = 0);
    /// Makes their accounts, the same each time, and their alliances, unless these are there.
    void MoveIn(GameServer& server) const;

    /// For the members of alliances whom nobody plays. Each `number` is another one.
    static std::string MadeUpId(const std::string& allianceId, int number);
    /// The same each time for the same seed.
    std::shared_ptr<UserAccount> MakeUp(const std::string& accountId, int level, int seed) const;
    /// How strong guilds are in an alliance of that level.
    static int LevelIn(int allianceLevel) { return 4 + 2 * allianceLevel; }
    int LevelWantedBy(const std::string& allianceId) const;
    const std::vector<RaidNote>& RaidNotes() const { return _raidNotes; }

private:
    void Found(GameServer& server, const NeighbourAlliance& alliance) const;

    std::vector<NeighbourAlliance> _alliances;
    std::vector<std::string> _firstNames, _lastNames;
    std::vector<Neighbour> _people;
    std::vector<RaidNote> _raidNotes;
};
