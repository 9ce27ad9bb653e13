#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct BattleData;
struct BattleResult;
struct CharacterBattleResult;
enum class AchievementCalculationType : int;

/// Something that a player did outside a battle.
struct Deed {
    AchievementCalculationType Kind;
    int Amount = 1;
    std::string Subject;  // the currency, energy or gear
    std::string Hero;     // whom it was done for
    int Link = 0;         // the ClientActionType
    bool IsFree = false;  // of a refill
    int Nodes = 0;        // that an alliance cleared in a raid
    int Stars = 0;        // of this member, there
};

/// A battle that he fought, or farmed so many times.
struct BattleDeed {
    const BattleData* Battle = nullptr;
    int Stars = 0;
    int Times = 1;
    std::shared_ptr<const BattleResult> Result;          // none of a farm
    std::vector<const CharacterBattleResult*> Fighters;  // his own, in the result
};

/// What a player did in one call, for his quests.
struct Deeds {
    std::vector<Deed> Others;
    std::optional<BattleDeed> Battle;
};
