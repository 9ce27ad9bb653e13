#pragma once
#include "engine/base/Common.h"
#include "tools/autoplay/Traveller.h"

struct BattleData;
struct BattleStartParameters;
struct Character;

/// Plays the story of a running client to its end by touches, from wherever the account stands. Between battles he claims what
/// the quests pay and spends it on his oldest heroes; he leaves the fighting to auto-play, and repeats what he has lost.
class Campaigner : public Traveller {
public:
    /// Throws when the game leads nowhere, or would have him wait for energy.
    void Play();

    /// How he first went into a battle, and whom he left at home.
    struct Attempt {
        Shared<BattleStartParameters> Battle;
        std::vector<Shared<Character>> Bench;
    };
    std::vector<Attempt> FirstAttempts;

private:
    void GoHome();
    void ClaimQuests();
    void Strengthen(const BattleData& battle);
    void Strengthen(const std::string& hero, const BattleData& battle);
    void Buy(std::string_view door, std::string_view button);
    void March(const BattleData& battle);
    void Fight(const BattleData& battle);
};
