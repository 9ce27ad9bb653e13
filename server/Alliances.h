#pragma once
#include "model/alliance/Alliance.h"
#include "model/realtime/RealtimeProtocol.h"
#include "server/Database.h"
#include <optional>
#include <set>

/// The alliances, which the game server and the realtime server share: one table of groups, one of who is in them or asks to be.
class Alliances {
public:
    /// Somebody in an alliance, or before its door. Nobody is in two.
    struct Member {
        std::string Account, AllianceId;
        AllianceRole Role = AllianceRole::Member;
        double Since = 0;  // his cooldown begins here; 0 for who has none
        double Seen = 0;   // when he last signed in; 0 for who comes by every day, since nobody plays him
        bool IsPlayed = true;

        bool IsIn() const { return Role < AllianceRole::PendingRequest; }
        bool IsOfficer() const { return Role <= AllianceRole::Officer; }
    };

    explicit Alliances(Database& data);

    std::optional<Member> Find(const std::string& accountId) const;
    bool IsMember(const std::string& accountId, const std::string& allianceId) const;
    /// In the order in which they came, with those who wait.
    std::vector<Member> MembersOf(const std::string& allianceId) const;
    int CountMembers(const std::string& allianceId) const;
    void Put(const Member& member);
    /// With the last member goes the alliance, and with it whoever waits to be let in.
    void Remove(const std::string& accountId);
    void NoteLogin(const std::string& accountId);
    /// Whoever is there came and signed in by now, and the next neighbour comes no later than `latest`.
    void ForgetTheFuture(const std::string& allianceId, double now, double latest) const;
    /// The player signs in another way from now on.
    void Rename(const std::string& accountId, const std::string& newId);

    /// Without an id, it gets a new one. Refused for a name that can't be, or is taken.
    std::string Create(const std::string& name, const std::string& creatorId, bool isOpen, const std::string& id = {},
                       double secondsAgo = 0);
    bool IsTaken(const std::string& name) const;
    /// Answers whether it is the first one that he founds.
    bool NoteFounder(const std::string& founderId) const;
    /// Empty for one that is gone.
    std::string NameOf(const std::string& allianceId) const;
    /// The name of the one that he is in; empty for who is in none.
    std::string NameFor(const std::string& accountId) const;
    /// All that there is to know but its members. Nothing for one that is gone or damaged.
    std::shared_ptr<Alliance> Read(const std::string& allianceId) const;
    /// Whether that failed the last time.
    bool IsDamaged(const std::string& allianceId) const { return _damaged.contains(allianceId); }
    /// Whatever isn't the group's or its members'.
    void Store(const Alliance& alliance) const;
    /// Something was changed by an officer.
    void NoteUpdate(const std::string& allianceId) const;
    /// Those with room and an open door first. Without a name, all of them.
    std::vector<std::string> Search(const std::string& name, bool openOnly, int page, int pageLength) const;

    /// When the next neighbour comes to a founder; 0: never.
    double CompanyAt(const std::string& allianceId) const;
    void SetCompanyAt(const std::string& allianceId, double time) const;

    struct WonRaid {
        std::string RaidId;
        int Nodes = 0, Stars = 0;
    };
    /// So that his quests hear of it with his next call.
    void NoteWonRaid(const std::string& accountId, const std::string& raidId, int nodes, int stars) const;
    std::vector<WonRaid> TakeWonRaids(const std::string& accountId) const;

    // What the realtime server tells of them.

    RealtimeUserGroupList GroupsOf(const std::string& userId, std::optional<int> role, int limit,
                                   const std::string& cursor) const;
    RealtimeGroupUserList UsersOf(const std::string& groupId, std::optional<int> role, int limit,
                                  const std::string& cursor) const;
    /// In a name, "%" stands for any letters.
    RealtimeGroupList FindGroups(const std::string& name, int limit, const std::string& cursor) const;
    /// By one of its officers.
    void UpdateGroup(const std::string& userId, const std::string& groupId, const RealtimeGroupUpdate& update) const;

private:
    RealtimeGroup GroupOf(const Database::Row& row) const;

    Database& _data;
    mutable std::set<std::string> _damaged;
};
