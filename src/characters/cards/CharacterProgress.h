#pragma once
#include <optional>
#include <string>

/// How far a character is on its way to the next level and the next tier, for the bars that show it.
namespace CharacterProgress {

int XPNeeded(int level);
/// Nothing at the highest tier.
std::optional<int> ShardsNeeded(int tier);
/// "12/50", or "12/MAX".
std::string ShardText(int shards, int tier);

/// To where a level and the experience in it were before `earned` was added, but never below the beginning. `needed`: to complete
/// a level.
void TakeBack(int& level, int& xp, int earned, int (*needed)(int level));

// From 0 to 1. Where nothing is needed, the bar is full.
float XPShare(int xp, int level);
float ShardShare(int shards, int tier);

}  // namespace CharacterProgress
