#pragma once
#include <functional>

class Caller;

/// The one place where quests are counted: a new date resets the dailies, then the player acts, then every quest outside events
/// hears of his deeds and of what his account has become.
void ActAndCountQuests(Caller& player, const std::function<void()>& act);
/// As when a new day begins.
void RenewDailies(Caller& player);
