#pragma once
#include <functional>

class Caller;

/// The one place where quests are counted: a new date resets the dailies, events begin and end, then the player acts, then every
/// quest that is his hears of his deeds and of what his account has become.
void ActAndCountQuests(Caller& player, const std::function<void()>& act);
/// As when a new day begins.
void RenewDailies(Caller& player);
