#pragma once
#include "model/realtime/ChatMessage.h"

struct UserAccount;

/// What others hear in the chat of how far a player has come by one call: great heroes, worlds, round levels, and
/// the last rewards of events.
std::vector<ChatMessage> NewsOf(const UserAccount& before, const UserAccount& after);
