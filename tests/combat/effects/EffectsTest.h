#pragma once
#include "combat/abilities/Ability.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/effects/StatEffect.h"
#include "engine/scene/Object.h"
#include "model/abilities/BuffData.h"
#include "model/abilities/EffectData.h"
#include "model/globals/CombatGlobalsData.h"
#include "tests/combat/BattleTest.h"

/// Two dummies of 1,000 hit points that stand still, and records written where they are needed. Nothing is rolled unless a test
/// gives it a chance, and the rules' ratings count in hundredths.
struct EffectsTest : BattleTest, Referable {
    using Values = std::vector<std::pair<StatType, int>>;

    EffectsTest();

    Unit* Dummy(bool playerControlled, std::string_view id = "dummy");
    static void Set(Unit* unit, const Values& values);
    static int Health(const Unit* unit) { return unit->HitPointsStat()->Current(); }
    static int Shield(const Unit* unit) { return unit->Stats.Current(StatType::ShieldPoints); }
    /// The ids of its buffs, with blanks between them.
    static std::string BuffsOf(const Unit* unit);

    // Each from its fields in JSON, without the braces.
    const BuffData& NewBuff(const std::string& id, const std::string& fields);
    const EffectData& NewEffect(const std::string& fields);
    std::shared_ptr<Ability> NewAbility(const std::string& fields);

    /// From the hero to the foe.
    EffectContext Context() const { return {.Source = Ally, .Caster = Ally, .Target = Foe}; }
    bool Apply(const std::string& fields) { return Apply(fields, Context()); }
    bool Apply(const std::string& fields, const EffectContext& context);
    void Hit(int amount);
    void Give(const BuffData& buff) { Foe->ReceiveBuffEffect(buff, Context()); }
    /// Begins the battle's draws anew, and answers how many the deed makes.
    int CountDraws(const Action& deed, int seed = 7);

    CombatGlobalsData* Rules;
    Unit *Ally, *Foe;
    std::string Shown;  // what flew off, each with a semicolon behind it

private:
    StaticData* Read(const std::string& kind, const std::string& id, const std::string& fields);
};
