/*
 * Checks how a stat effect arrives at its amount and which chances it rolls on the way. Most tests
 * set ratings on Ally and Foe, build an effect from a few JSON fields and compare the calculated
 * amount, while others apply it and read the hit points. Where chance matters, the draws are
 * counted or foretold from the same seed. Harm is negative and healing positive throughout.
 */
#include "model/battle/RandomManager.h"
#include "model/units/UnitDataTracker.h"
#include "tests/combat/effects/EffectsTest.h"

using enum StatType;
using Effectiveness = StatEffect::Effectiveness;

struct StatEffectTest : EffectsTest {
    // std::to_string writes six decimals, which is enough for the finest value used here, -0.0625.
    static std::string Of(const std::string& type, float value) {
        return R"("_calculationType": ")" + type + R"(", "_effectValue": )" + std::to_string(value);
    }
    // Asks for the figure without applying the effect, so Foe loses nothing between two calls. The
    // stats of Foe are the ones that count, whatever target the context names.
    int Amount(const std::string& fields, const EffectContext& context) {
        return StatEffect(context, NewEffect(fields)).CalculateAbilityEffectAmount(*Foe);
    }
};

TEST_F(StatEffectTest, AmountsAreRoundedAsEachRuleSays) {
    const std::string ALWAYS = R"(, "_critType": "Always")";
    const struct {
        std::string Fields;
        Values Attacker, Defender;
        int Amount;
        Effectiveness Effective = Effectiveness::Default;
    } CASES[] = {
        {Of("NeutralDamage", -2),
         {{MagicalPower, 1200}, {PhysicalPower, 5}},
         {{PhysicalDefense, 400}, {MagicalDefense, 3}},
         -1800},
        {Of("NeutralDamage", -2.5f), {{PhysicalPower, 3}}, {{MagicalDefense, 1}}, -6},
        {Of("NeutralDamage", -1), {}, {}, 0},
        {Of("NeutralDamage", -1), {{PhysicalPower, 100}}, {{DamageRecievedRating, 150}}, -150},
        {Of("PhysicalDamage", -1),
         {{PhysicalPower, 100}, {PhysicalAttackMultiplier, 50}},
         {{PhysicalDefense, 100}, {PhysicalDefenseMultiplier, 200}},
         -38,
         Effectiveness::LessEffective},
        {Of("PhysicalDamage", -1), {{PhysicalPower, 100}}, {{PhysicalDefenseMultiplier, 0}}, 0, Effectiveness::Immune},
        {Of("MagicalDamage", -1), {{PhysicalPower, 100}}, {{MagicalDefenseMultiplier, 50}}, -200, Effectiveness::VeryEffective},
        {Of("BestDamage", -1), {{PhysicalPower, 100}}, {{MagicalDefenseMultiplier, 50}}, -200, Effectiveness::VeryEffective},
        {Of("BestDamage", -1), {{PhysicalPower, 100}, {PhysicalAttackMultiplier, 25}}, {{MagicalDefenseMultiplier, 50}}, -125},
        {Of("NeutralDamage", -1) + ALWAYS, {{PhysicalPower, 3}, {CritDamageRating, 50}}, {}, -4},
        {Of("NeutralDamage", -1) + ALWAYS, {{PhysicalPower, 5}, {CritDamageRating, 50}}, {}, -8},
        {Of("NeutralDamage", -1) + R"(, "_critType": "Never")",
         {{PhysicalPower, 5}, {CritDamageRating, 50}, {CritChanceRating, 100}},
         {},
         -5},
        {Of("NeutralDamage", -1), {{PhysicalPower, 100}}, {{BlockChanceRating, 100}, {BlockAmountRating, 100}}, 0},
        {Of("NeutralDamage", -1),
         {{PhysicalPower, 100}, {PierceRating, 25}},
         {{BlockChanceRating, 100}, {BlockAmountRating, 75}},
         -50},
        {Of("NeutralDamage", -1),
         {{PhysicalPower, 100}, {PierceRating, 80}},
         {{BlockChanceRating, 100}, {BlockAmountRating, 75}},
         -100},
        {Of("HealPower", 0.5f), {{HealPower, 101}}, {}, 51},
        {Of("PhysicalDamage", 1), {{HealPower, 101}, {PhysicalPower, 7}}, {{HealRecieveRating, 50}}, 51},
        {Of("FixedAmount", -7.9f), {}, {}, -7},
        {Of("PercentageOfMax", -0.0625f), {}, {{HitPoints, 10}}, -62},
        {Of("PercentageOfCurrent", -0.5f), {}, {{HitPoints, 7}}, -4},
        {Of("FromCurrentContext", 1), {}, {}, 0},
    };
    for (const auto& one : CASES) {
        SCOPED_TRACE(one.Fields + " for " + std::to_string(one.Amount));
        // Every row gets new units, or the ratings of the row before would still count.
        Set(Ally = Dummy(true), one.Attacker);
        Set(Foe = Dummy(false), one.Defender);
        StatEffect effect(Context(), NewEffect(one.Fields));
        EXPECT_EQ(effect.CalculateAbilityEffectAmount(*Foe), one.Amount);
        EXPECT_EQ(effect.IsEffective, one.Effective);
    }
}

TEST_F(StatEffectTest, TagsComeFromTheBuffOrTheAbilityThatLedToIt) {
    Set(Ally, {{PhysicalPower, 100}, {MeleeDamageMultiplierRating, 150}, {BuffDamageMultiplierRating, 200}});
    Set(Foe, {{AoEDamageRecieveMultiplierRating, 50}});
    EffectContext context = Context();
    // Melee stands here twice but multiplies once: 100 * 1.5 * 0.5 = 75.
    context.SourceAbility = NewAbility(R"("_damageTags": ["Melee", "AoE", "Melee"])");
    EXPECT_EQ(Amount(Of("NeutralDamage", -1), context), -75);

    // Once a buff is the source, the ability's tags no longer count and only the buff rating of
    // 200 does. A buff with override tags goes by those instead, which leaves the 50 for AoE.
    context.BuffSource = std::make_shared<Buff>(Context(), NewBuff("plain", ""));
    EXPECT_EQ(Amount(Of("NeutralDamage", -1), context), -200);
    context.BuffSource = std::make_shared<Buff>(Context(), NewBuff("tagged", R"("_overrideDamageTags": ["AoE"])"));
    EXPECT_EQ(Amount(Of("NeutralDamage", -1), context), -50);

    // The rating for summons is read from the summoner, as Ally has none set, and so 100 becomes
    // 300.
    Unit* summoner = Dummy(true);
    Set(summoner, {{SummonDamageMultiplierRating, 300}});
    Ally->SummonedBy = summoner;
    context.BuffSource = nullptr;
    context.SourceAbility = NewAbility(R"("_damageTags": ["Summon"])");
    EXPECT_EQ(Amount(Of("NeutralDamage", -1), context), -300);

    // The ability last-gasp has no tags of its own. The unit's opener, which chains to it, is
    // tagged AoE, and the 50 shows that this tag is passed on.
    Set(Ally = Dummy(true, "dummy-chainer"), {{PhysicalPower, 100}});
    context = Context();
    context.SourceAbility = Ally->FindOrCreateAbilityByData(Get<AbilityData>("last-gasp"));
    EXPECT_EQ(Amount(Of("NeutralDamage", -1), context), -50);
}

TEST_F(StatEffectTest, DrawsComeInTheirOrderAndAMissMakesThemAll) {
    Set(Ally, {{PhysicalPower, 10}, {AccuracyRating, 50}, {CritChanceRating, 50}});
    Set(Foe, {{BlockChanceRating, 50}, {BlockAmountRating, 50}});
    EffectContext context = Context();
    context.SourceAbility = NewAbility("");
    // A chance just below 1 makes the effect roll for it, which adds a first draw ahead of hit,
    // critical and block.
    const EffectData& data = NewEffect(Of("NeutralDamage", -1) + R"(, "_percentChance": 0.999)");
    for (int seed = 1; seed <= 12; seed++) {
        // A manager of its own with the same seed foretells the draws that the effect will get,
        // because CountDraws seeds the shared one alike.
        RandomManager draws;
        draws.Initialize(seed);
        auto next = [&] { return draws.Next01(RandomType::Combat); };
        ASSERT_LE(next(), 0.999f);
        const bool hits = next() < 0.5f, crits = next() < 0.5f, blocks = next() < 0.5f;
        StatEffect effect(context, data);
        // Four draws are expected even on a miss, so a missed blow does not shift the chances of
        // whatever comes after it.
        EXPECT_EQ(CountDraws([&] { EXPECT_TRUE(effect.Apply()); }, seed), 4);
        EXPECT_EQ(std::tuple(effect.IsHit, effect.IsCrit, effect.IsBlocked), std::tuple(hits, crits, blocks)) << seed;
        // A critical hit does not show in the amount, since no critical damage rating is set.
        // Twelve blows of at most 10 cannot kill a foe of 1,000 hit points, so each seed meets a
        // living target.
        EXPECT_EQ(effect.DeltaApplied, !hits ? 0 : blocks ? -5 : -10);
    }
    EXPECT_NE(Shown.find("miss;"), std::string::npos);
}

// With an accuracy of 0 every blow that can miss does. Heals, fixed amounts, abilities that ignore
// accuracy and effects without a source ability hit all the same.
TEST_F(StatEffectTest, OnlyAPlainAttackCanMiss) {
    Set(Ally, {{AccuracyRating, 0}});
    auto hits = [&](const std::string& fields, const std::string& ability) {
        EffectContext context = Context();
        context.SourceAbility = NewAbility(ability);
        return StatEffect(context, NewEffect(fields)).RollForAccuracyHit();
    };
    EXPECT_FALSE(hits(Of("PhysicalDamage", -1), ""));
    EXPECT_TRUE(hits(Of("PhysicalDamage", -1), R"("_ignoreAccuracy": true)"));
    EXPECT_TRUE(hits(Of("PhysicalDamage", 1), ""));
    EXPECT_TRUE(hits(Of("FixedAmount", -1), ""));
    EXPECT_TRUE(StatEffect(Context(), NewEffect(Of("PhysicalDamage", -1))).RollForAccuracyHit());
}

// Counts draws instead of critical hits, because a chance of 0 or of 1 is settled without a roll.
// Eight levels above would add 8 * 0.125 = 1 but are held to 0.25, so a rating of 75 makes it
// certain and 74 does not. Four levels below take off the full 0.5, beyond that limit, so 50
// leaves nothing and 51 leaves a hundredth to roll for.
TEST_F(StatEffectTest, LevelsAddToTheCriticalChanceUpToALimitAndTakeWithout) {
    Rules->_critRatingLevelDifferenceMultiplier = 0.125f;
    Rules->_critRatingLevelDiffernceMax = 0.25f;
    StatEffect effect(Context(), NewEffect(""));
    auto draws = [&](int level, int foeLevel, int rating) {
        Ally->CurrentLevel = level;
        Foe->CurrentLevel = foeLevel;
        Set(Ally, {{CritChanceRating, rating}});
        return CountDraws([&] { effect.RollForCrit(); });
    };
    EXPECT_EQ(draws(9, 1, 74), 1);
    EXPECT_EQ(draws(9, 1, 75), 0);
    EXPECT_EQ(draws(1, 5, 50), 0);
    EXPECT_EQ(draws(1, 5, 51), 1);
}

// The blow of 500 finds only 10 hit points, and 10 is what counts afterwards. Leech gives 25
// hundredths of it, 2.5 cut to 2, and the later effect gives -3 * -10 = 30 to the source. The
// total stays at -10, so neither of those heals is added to it.
TEST_F(StatEffectTest, LeechAndLaterEffectsGoByWhatWasApplied) {
    Set(Ally, {{HitPoints, 100}, {LeechRating, 25}});
    Set(Foe, {{HitPoints, 10}});
    EffectContext context = Context();
    context.AppliedStats = std::make_shared<EffectContextStatTracker>();
    Apply(Of("FixedAmount", -500), context);
    EXPECT_EQ(Health(Ally), 102);
    Apply(Of("FromCurrentContext", -3) + R"(, "_targetType": "Source")", context);
    EXPECT_EQ(Health(Ally), 132);
    EXPECT_EQ(context.AppliedStats->AppliedTotalAmount(HitPoints), -10);
}

TEST_F(StatEffectTest, ADestroyedSourceIsStillReadAndNobodyHasNoPower) {
    Set(Ally, {{PhysicalPower, 40}});
    const EffectContext context = Context();
    // The step lets the destruction take its course before the context is used again.
    Ally->Destroy();
    Step();
    EXPECT_TRUE(Apply(Of("PhysicalDamage", -1), context));
    EXPECT_EQ(Health(Foe), 960);
    // Without a source there is no power, so the effect counts as applied but takes nothing. One
    // aimed at the destroyed source itself fails.
    EXPECT_TRUE(Apply(Of("PhysicalDamage", -1), {.Target = Foe}));
    EXPECT_EQ(Health(Foe), 960);
    EXPECT_FALSE(Apply(Of("FixedAmount", -1) + R"(, "_targetType": "Source")", context));
}
