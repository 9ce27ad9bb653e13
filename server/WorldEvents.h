#pragma once

class Caller;
class GameServer;

/// Tells the player how far the world is in those of his events that all players feed together. Each round has one state for
/// everybody.
void ShowWorldEvents(GameServer& server, Caller& player);
/// Those that are over for everybody. Who has stayed away since then still gets his prizes.
void ForgetLostRounds(GameServer& server);
