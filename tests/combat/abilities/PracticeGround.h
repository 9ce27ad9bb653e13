#pragma once
#include "combat/abilities/Ability.h"
#include "combat/abilities/CastingState.h"
#include "tests/combat/BattleTest.h"

/// The empty fens, and posts to practise on: they take a great deal, have no defence, and do nothing but what they are told.
struct PracticeGround : BattleTest {
    static constexpr float TICK = 0.125f;  // sums of it are exact

    /// `records` is the inside of a list. In it FOES and FRIENDS stand for the usual filters, and HURT(n) for a loss of n points.
    explicit PracticeGround(std::string_view records = {});

    /// Of radius 0.5, and looking along x.
    Unit* Post(Vec3 at, bool playerControlled = false);
    /// Enters the cast at once.
    std::shared_ptr<AbilityCommand> Cast(Unit* caster, std::string_view abilityId, std::vector<TargetRef> targets = {});
    std::shared_ptr<AbilityCommand> Cast(Unit* caster, std::shared_ptr<Ability> ability, std::vector<TargetRef> targets);
    /// Builds and applies the start payloads of that ability, without a cast. Whether any took hold.
    bool Deliver(Unit* caster, std::string_view abilityId, const TargetRef& target);
    void Ticks(int count);

    static int Lost(const Unit* unit) { return unit->HitPointsStat()->Max() - unit->HitPointsStat()->Current(); }
    static void Move(Unit* unit, Vec3 to);
    static void SetStat(Unit* unit, StatType stat, int value);
};

testing::AssertionResult IsNear(Vec3 found, Vec3 expected, float tolerance = 0.001f);
