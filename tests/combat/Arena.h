#pragma once
#include "combat/units/UnitManager.h"
#include "model/data/StaticDataManager.h"
#include <functional>

/// A real battlefield with the game's own records and services, but no screen, no server and no battle state: units are put where
/// they are wanted, and each frame is one step. The same calls give the same fight. With it all objects and services end.
class Arena {
public:
    static constexpr float STEP = 1.f / 30;

    /// `moreRecords` are read with the catalogue, and may point into it.
    explicit Arena(std::string_view moreRecords = "[]");
    ~Arena();

    /// Loads the battle's scene and starts its encounters. The default is the fens, empty, and never ends.
    void Begin(std::string_view battleId = "sparring", int seed = 1);

    // Each is ready to fight, and a squad of its own.
    Unit* Hero(std::string_view id, Vec3 at, int level = 1, int tier = 1);
    Unit* Enemy(std::string_view id, Vec3 at, int level = 1);
    /// Any unit of the catalogue by its record alone, on either side.
    Unit* Spawn(std::string_view id, Vec3 at, int level, bool playerControlled);
    /// On the scene's spawn points, ready to fight. The first is the main tank.
    std::vector<Unit*> HeroSquad(const std::vector<std::string>& ids, int level = 1, int tier = 1, int squadIndex = 0);
    /// It does nothing of its own accord, but what it is told.
    static Unit* Passive(Unit* unit);

    /// For what is brought in by hand.
    void Preload(const IPreloadable* record);

    void Step(float seconds = STEP);
    void Run(float seconds, float step = STEP);
    /// False when the time ran out first.
    bool RunUntil(const std::function<bool()>& isThere, float seconds = 30, float step = STEP);

    template <class T> T* Get(std::string_view id) const { return Records->Get<T>(id); }

    StaticDataManager* Records;
    UnitManager* Units;
    EncounterManager* Encounters;
};
