/*
 * Applies single effects, one kind after another, and checks both the result of Apply and what
 * happened to the units. An effect is written as JSON fields and goes by default from Ally to Foe;
 * a test that needs a fresh or special target puts a new dummy in Foe. Apply tells whether the
 * effect took hold, which is not the same as whether anything changed: a despawn can kill and
 * still return false.
 */
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/ThreatTable.h"
#include "combat/movement/IdleState.h"
#include "combat/movement/UnitStateMachine.h"
#include "engine/base/MemberName.h"
#include "engine/navigation/NavMesh.h"
#include "model/abilities/HazardData.h"
#include "model/battle/RandomManager.h"
#include "model/units/UnitDataTracker.h"
#include "services/ServiceLocator.h"
#include "tests/combat/effects/EffectsTest.h"

using EffectTest = EffectsTest;

static std::string Kind(const std::string& type, const std::string& more = "") {
    // The closing quote of the type is added here in both cases, followed by a comma only if there
    // are more fields. Kind("Flinch") gives "_effectType": "Flinch".
    return R"("_effectType": ")" + type + (more.empty() ? "\"" : "\", ") + more;
}

TEST_F(EffectTest, OnlyAnUncertainChanceIsDrawnAndAnEqualDrawWins) {
    RandomManager draws;
    draws.Initialize(7);
    // The same seed as the battle's generator foretells the number that the uncertain cases will
    // meet.
    const float draw = draws.Next01(RandomType::Combat);
    // The ability's delta is added to the chance, so 0.75 and 0.25 are certain and draw nothing. A
    // chance equal to the draw wins; the next smaller float loses.
    const struct {
        float Chance, Delta;
        int Draws;
        bool TakesHold;
    } CASES[] = {
        {1, 0, 0, true}, {0, 0, 0, false}, {0.75f, 0.25f, 0, true}, {draw, 0, 1, true}, {std::nextafter(draw, 0.f), 0, 1, false}};
    for (const auto& one : CASES) {
        EffectData data;
        data._effectType = EffectType::Nothing;
        data._percentChance = one.Chance;
        EffectContext context = Context();
        context.SourceAbility = NewAbility("");
        context.SourceAbility->AbilityPercentChanceDelta = one.Delta;
        EXPECT_EQ(CountDraws([&] { EXPECT_EQ(EffectFactory::CreateEffect(context, data)->Apply(), one.TakesHold); }), one.Draws);
    }
}

TEST_F(EffectTest, AnUnknownTypeThrowsAndAMissingTargetDoesNot) {
    EffectData data;
    data._effectType = EffectType(18);
    // An unknown type is an error in the data and throws at creation, before there is anything to
    // apply.
    EXPECT_THROW(EffectFactory::CreateEffect({}, data), NotImplemented);
    // The context is empty, with neither source nor target, and each of these must then simply
    // report failure.
    for (const char* type : {"Stat", "FormChange", "Cleanse", "Taunt", "Resurrect", "Despawn", "UseAbility", "Flinch", "Execute",
                             "ModifyCooldowns", "RemoveAura", "EventParameter", "Buff"})
        EXPECT_FALSE(Apply(Kind(type), {})) << type;
}

TEST_F(EffectTest, ACleanseGoesByListTagOrTakesAllThatIsRemovable) {
    // The brand cannot be removed, even when it is named, and a cleanse that finds nothing else
    // fails. Tags match whatever their case. Where both a list and a tag are given, matching the
    // list is enough.
    const struct {
        std::string Fields, Left;
        bool TakesHold;
    } CASES[] = {{"", "brand", true},
                 {R"("_buffs": ["curse", "brand"])", "mark brand", true},
                 {R"("_buffs": ["brand"])", "mark brand curse", false},
                 {R"("_tag": "MARKED")", "curse", true},
                 {R"("_buffs": ["curse"], "_tag": "other")", "mark brand", false}};
    for (const auto& one : CASES) {
        // A new target for each case, since the last one has lost some of its buffs.
        Foe = Dummy(false);
        for (const char* id : {"mark", "brand", "curse"})
            Give(*Get<BuffData>(id));
        EXPECT_EQ(Apply(Kind("Cleanse", one.Fields)), one.TakesHold) << one.Fields;
        EXPECT_EQ(BuffsOf(Foe), one.Left) << one.Fields;
    }
}

TEST_F(EffectTest, ATauntGoesAboveTheHighestThreat) {
    Foe->ThreatTable->SetThreat(Dummy(true), 70);
    Apply(Kind("Taunt", R"("_tauntThreatSurplus": 5)"));
    // The highest was 70, so a surplus of 5 makes 75. Below, the target is the source itself,
    // whose table is empty, and the surplus alone remains.
    EXPECT_EQ(Foe->ThreatTable->GetThreat(Ally), 75);
    Apply(Kind("Taunt", R"("_tauntThreatSurplus": 9, "_targetType": "Source")"));
    EXPECT_EQ(Ally->ThreatTable->GetThreat(Foe), 9);
}

TEST_F(EffectTest, AnExecuteKillsAtTheThresholdOnceAndOnlyWoundsABoss) {
    Rules->_defaultExecuteEffectHPThreshold = 0.25f;
    // Leaves 251 of 1000, one above the quarter at which the execute works; the next hit leaves
    // exactly 250. On the dead it fails and shows nothing more.
    Hit(-749);
    EXPECT_FALSE(Apply(Kind("Execute")));
    Hit(-1);
    EXPECT_TRUE(Apply(Kind("Execute")));
    EXPECT_FALSE(Apply(Kind("Execute")));
    EXPECT_EQ(Shown, "-749;-1;execute;");

    Foe = Dummy(false, "dummy-boss");
    Hit(-985);
    Apply(Kind("Execute"));
    // The boss survives the first execute with 5 hit points; the second one kills him.
    EXPECT_EQ(Health(Foe), 5);
    Apply(Kind("Execute"));
    EXPECT_EQ(Foe->DataTracker->NumDeaths, 1);
}

TEST_F(EffectTest, ADespawnTakesAwayEvenACorpseThatWouldStay) {
    EXPECT_FALSE(Apply(Kind("Despawn")));
    EXPECT_FALSE(Foe->IsAlive());
    // The ordinary dummy is dead, but its body is not destroyed at once. The boss is, and is off
    // the list of units too.
    EXPECT_FALSE(Foe->IsDestroyed());
    Foe = Dummy(false, "dummy-boss");
    Apply(Kind("Despawn"));
    EXPECT_TRUE(Foe->IsDestroyed());
    EXPECT_FALSE(Units->Units().Contains(Foe));
}

TEST_F(EffectTest, CooldownsShiftBothWaysButNotBelowZero) {
    Foe = Dummy(false, "dummy-bomb");
    // A reference to the ability's own field, so each row can set the cooldown and read what the
    // effect made of it.
    float& cooldown = Foe->Abilities().at(0)->AbilityInfo.CooldownRemaining;
    for (auto [before, value, after] : {std::tuple{1.5f, -2, 0.f}, {5.f, -2, 3.f}, {5.f, 2, 7.f}}) {
        cooldown = before;
        Apply(Kind("ModifyCooldowns", R"("_effectValue": )" + std::to_string(value)));
        EXPECT_EQ(cooldown, after);
    }
}

TEST_F(EffectTest, AFlinchHoldsItsTargetForHalfASecond) {
    EXPECT_TRUE(Apply(Kind("Flinch")));
    Run(0.4f);
    // The target idles but does not obey: at 0.4 seconds the player's input cannot interrupt it,
    // at 0.7 it can.
    EXPECT_TRUE(Foe->StateMachine->Current<IdleState>());
    EXPECT_FALSE(Foe->StateMachine->CanBeInterrupted(InterruptSource::PlayerInput));
    Run(0.3f);
    EXPECT_TRUE(Foe->StateMachine->CanBeInterrupted(InterruptSource::PlayerInput));
}

TEST_F(EffectTest, AnAbilityIsUsedOnRequest) {
    EXPECT_TRUE(Apply(Kind("UseAbility", R"("_chainAbility": "last-gasp", "_forceInterruptCurrentAction": true)")));
    Run(1);
    // The parameter is the trace that the ability leaves, and shows that it was really carried out
    // and not just accepted.
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("gasped"), 1);
    Foe->Die();
    EXPECT_FALSE(Apply(Kind("UseAbility", R"("_chainAbility": "last-gasp", "_forceInterruptCurrentAction": true)")));
}

TEST_F(EffectTest, AurasAreRemovedByKindWhateverTheChance) {
    auto attach = [&](const char* id, Unit* to) {
        // The pointer is also held here, so that the aura can still be asked whether it is
        // destroyed after the unit has lost it.
        auto aura = std::make_shared<Hazard>();
        aura->Initialize(Context(), Get<HazardData>(id), to->Position(), to);
        return aura;
    };
    const auto halo = attach("halo", Foe), stench = attach("stench", Foe), others = attach("halo", Ally);
    // Takes hold in spite of a chance of 0. Without a list all the rest go, and once none is left
    // the effect fails; the aura on Ally is not touched.
    EXPECT_TRUE(Apply(Kind("RemoveAura", R"("_hazards": ["halo"], "_percentChance": 0)")));
    EXPECT_TRUE(halo->IsDestroyed());
    EXPECT_FALSE(stench->IsDestroyed());
    EXPECT_TRUE(Apply(Kind("RemoveAura")));
    EXPECT_FALSE(Apply(Kind("RemoveAura")));
    EXPECT_FALSE(others->IsDestroyed());
}

TEST_F(EffectTest, ASummonFindsItsPlaceAndItsSide) {
    auto summon = [&](const std::string& entry, const EffectContext& context) {
        const bool came = Apply(Kind("Summon", R"("_spawnUnitList": [{"_unit": "dummy")" + entry + "}]"), context);
        // The newest unit stands last in the list; a null pointer means that the summon failed.
        return came ? Units->Units().Values().back() : nullptr;
    };
    Ally->CurrentLevel = 6;
    const Unit* beside = summon("", Context());
    ASSERT_TRUE(beside);
    EXPECT_TRUE(beside->PlayerControlled);
    // The level is taken from the summoner, as is the side unless an affiliation is given.
    EXPECT_EQ(beside->CurrentLevel, 6);
    EXPECT_EQ(beside->SummonedBy.Get(), Ally);
    EXPECT_GE(beside->DistanceToPosition(Foe->Position()), 0.99f);

    EffectContext aimed = Context();
    // Far outside the map, so the unit appears where a ray from Ally towards that point is
    // stopped.
    aimed.TargetPosition = Vec3(500, 0, 0);
    const Unit* atTheWall = summon(R"(, "_affiliation": "Enemy")", aimed);
    ASSERT_TRUE(atTheWall);
    EXPECT_FALSE(atTheWall->PlayerControlled);
    EXPECT_LT(atTheWall->DistanceToPosition(NavMesh::Raycast(Ally->Position(), *aimed.TargetPosition).Position), 0.1f);

    EffectContext lost = Context();
    // A tag that no place bears makes the summon fail with an error; it does not fall back to a
    // place beside the target.
    lost.MapLocatorTag = "nowhere";
    EXPECT_FALSE(summon("", lost));
    EXPECT_TRUE(TookError("can't find location to spawn unit for ability"));
}
