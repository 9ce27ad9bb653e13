#pragma once
#include "server/Alliances.h"

class Caller;
class GameServer;
struct LootData;
struct UserAccount;

/// The alliance as it is by now. Nothing there runs by itself: whoever asks for it brings it up to date. Nothing for one that is
/// gone or damaged.
std::shared_ptr<Alliance> AllianceOfNow(GameServer& server, const std::string& id);

/// What ties a player to an alliance. While that is damaged he stays its member, but plays as if he had none.
std::optional<Alliances::Member> TiesOf(const GameServer& server, const std::string& accountId);

/// Where no player decides, the neighbours do.
bool HasPlayedOfficer(const std::vector<Alliances::Member>& members);

/// What clients are told of it. Without members, those that they know still hold.
std::shared_ptr<AllianceInfo> Describe(GameServer& server, std::shared_ptr<Alliance> alliance, bool withMembers);

/// What it owns of a currency. Given by a member, it counts as his tribute.
void AddToAlliance(Alliance& alliance, const std::string& currencyId, int amount, const std::string& giverId = {});
void AddAllianceXP(Alliance& alliance, int amount);
/// Whichever of the two it is.
void AddToAlliance(Alliance& alliance, const LootData& loot, const std::string& giverId);

/// Before and after whatever a player does: his account learns what others have decided there about him, and the alliance gets
/// what his loot held for it.
void FollowAlliance(GameServer& server, Caller& player);

/// One who is made up becomes a guild like any other when somebody first looks at him.
std::shared_ptr<UserAccount> FindGuild(GameServer& server, const std::string& accountId);
