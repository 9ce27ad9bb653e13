#pragma once
#include "battle/session/BattleStartParameters.h"
#include "model/data/StaticDataManager.h"
#include "ui/Screens.h"

class BattleState;
class EncounterManager;
class SkilledPlayer;
class UnitManager;
struct BattleResult;

/// The client without screen and server: plays battles through the real battle state, for a new player. The same parameters give
/// the same battle. Of the daily dungeon's buffs it takes the first. It sets the clock; with it all objects and services end.
class Fight {
public:
    static constexpr float STEP = 1.f / 30;
    /// A battle without a limit of its own is given up as timed out after so many seconds.
    static constexpr float LONGEST = 1800;

    /// `moreRecords` are read with the catalogue, and may point into it.
    explicit Fight(std::string_view moreRecords = "[]");
    ~Fight();
    /// The first part of that: content, services and records, but no account and no state.
    static void StartServices(std::initializer_list<std::string_view> moreRecords);

    struct Hero {
        std::string Id;
        int Level = 1;
    };
    /// Without heroes, those that the battle brings along, or else some that it admits, at its recommended level. Tier, gear and
    /// abilities are as recommended.
    static std::shared_ptr<BattleStartParameters> Parameters(BattleData* battle, int seed, const std::vector<Hero>& heroes = {});
    /// Not one that needs an opponent or the player's orders.
    static bool PlaysByItself(const BattleData& battle);
    static bool WaitsForOrders(const BattleData& battle);

    /// Who plays the battles from now on: auto-play, or a SkilledPlayer.
    enum class Hand { Autoplay, Skilled };
    Hand PlayedBy = Hand::Autoplay;

    /// In the guild's settings, by which the HUD plays whenever it opens; a cinematic opens it anew.
    static void TurnAutoplayOn();
    /// From now on battles have their HUD, on a screen of that many pixels, and the heroes speak.
    static void Watch(int width, int height);

    /// Until its first frame; the intro is skipped. Throws when it can't be loaded.
    void Begin(std::shared_ptr<BattleStartParameters> params);
    /// One frame; the loading of a further phase takes none of the game's time. Throws when that fails.
    void Step(float seconds = STEP);
    bool IsOver() const;
    /// To its end, which no server is told of.
    const BattleResult& Finish(float step = STEP);
    const BattleResult& Play(std::shared_ptr<BattleStartParameters> params, float step = STEP);

    /// A line for each event: time, kind, who, to whom, with what, how much ("!" if critical).
    std::string LogText() const;
    /// "won stars=3 seconds=41.2"
    static std::string Outcome(const BattleResult& result);

    template <class T> T* Get(std::string_view id) const { return Records->Get<T>(id); }

    StaticDataManager* Records;
    UnitManager* Units;
    EncounterManager* Encounters;
    BattleState* Battle;

private:
    void WaitForLoading();

    std::unique_ptr<SkilledPlayer> _player;                  // of this battle, unless it is on auto-play
    decltype(Screens::DailyDungeonBuffs.Open) _buffsWindow;  // for players with a screen
};
