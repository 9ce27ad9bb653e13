#pragma once

class Caller;
class GameServer;
struct UserAccount;

/// The boards of events. Guilds that nobody plays come to them, too, each at an hour of its own.
void SendGuildsToEvents(GameServer& server, const UserAccount& account);
/// What he has won there comes by letter once the event is over.
void PayEventLadders(GameServer& server, Caller& player);
