#pragma once
#include "model/loot/LootData.h"

class Caller;
struct AchievementData;
struct LootBoxData;
struct ScheduledEventData;
struct UserAccount;

/// Those that are over go, and what the player earned there and didn't collect comes by letter.
void EndEvents(Caller& player);
/// Whatever is on by his clock and open at his level, each round once, and the missions of the day.
void BeginEvents(Caller& player);
/// From whoever holds the event. Without loot there is no letter.
void SendLetter(Caller& player, const ScheduledEventData& event, const std::string& message, const std::vector<LootData>& loot);
/// After a clock that ran ahead, no calendar would open before that time comes again.
void ForgetFutureVisits(Caller& player);

/// The quests of his events that count by now.
std::vector<const AchievementData*> EventQuests(const UserAccount& account);
/// Marks it as claimed, and answers what it gives.
std::vector<LootData> OpenReward(Caller& player, const AchievementData& quest, bool isPremium);
/// Marks all that he has earned in an event as claimed, and answers what it gives.
std::vector<LootData> ClaimEarned(Caller& player, const ScheduledEventData& event, bool withPremium);

/// The same for the levels that all players have reached together.
std::vector<LootData> ClaimContributions(Caller& player, const ScheduledEventData& event);

/// What a box gives, and what events add to it.
std::vector<LootData> OpenBox(Caller& player, const LootBoxData* box);
