/*
 * Places hazards through an ability's start payload and follows them until they end, checking whom
 * they affect, when, and what removes them. Spill delivers the payload and returns the newest
 * hazard from the manager; the tests then move, kill or destroy units and advance time in ticks of
 * 0.125 s. Puddle and Placing are the loaded records themselves, so a test reshapes the hazard by
 * editing them, for instance turning it into an aura.
 */
#include "combat/abilities/Hazard.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/HazardManager.h"
#include "combat/movement/GroundPositionFocus.h"
#include "model/abilities/HazardData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "tests/combat/abilities/PracticeGround.h"

/// What a unit has lost tells by its digits how often it got which effects: start, enter, tick, end, exit.
struct HazardTest : PracticeGround {
    HazardTest()
        : PracticeGround(R"(
    {"AbilityData": "spill", "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "Hazard", "_hazards": ["puddle"]}}]},
    {"HazardData": "puddle", "_hazardFilter": "Enemy", "_radius": 2, "_duration": 2, "_tickRate": 0.5, "_tags": ["Wet"],
      "_parameterName": "waders", "_startEffects": [HURT(10000)], "_enterEffects": [HURT(1000)], "_tickEffects": [HURT(100)],
      "_endEffects": [HURT(10)], "_exitEffects": [HURT(1)]})") {}

    // Has hit points enough for several five-digit losses, so nobody dies and the digits stay
    // readable.
    Unit* Sturdy(Vec3 at, bool playerControlled = false) {
        Unit* post = Post(at, playerControlled);
        SetStat(post, StatType::HitPoints, 1000000);
        return post;
    }
    // Relies on the manager adding new hazards at the end of its list.
    std::shared_ptr<Hazard> Spill(const TargetRef& on) {
        EXPECT_TRUE(Deliver(Caster, "spill", on));
        return Manager.ActiveHazards().back();
    }

    Unit *Caster = Sturdy({-1.5f, 0, 0}, true), *Foe = Sturdy({0, 0, 0});
    HazardData& Puddle = *Get<HazardData>("puddle");
    EffectData& Placing = *Get<AbilityData>("spill")->_abilityStartPayloads[0]._abilityEffect;
    HazardManager& Manager = *ServiceLocator::Get<HazardManager>();
};

TEST_F(HazardTest, ActsOnThoseWhoStayComeAndGo) {
    // Exactly the hazard's radius plus the unit's, 2 + 0.5, which still counts as outside; the
    // leaver at 2.4 is inside.
    const Vec3 outside(2.5f, 0, 0);
    Unit *leaver = Sturdy({0, 0, 2.4f}), *comer = Sturdy(outside), *passer = Sturdy({5, 0, 0}),
         *lateLeaver = Sturdy({0, 0, -1.5f});
    auto puddle = Spill(Foe);
    EXPECT_EQ(Manager.GetHazardsByTag("wET"), HazardManager::Hazards{puddle});
    // The passer goes in and out between two hazard ticks and loses nothing: who is inside is
    // looked at only when the hazard ticks, not in every frame.
    Move(passer, {1.2f, 0, 1});
    Ticks(4);
    EXPECT_EQ(Lost(Foe), 11000) << "more than the tick rate must pass";
    Move(passer, {5, 0, 0});
    Move(leaver, {5, 0, 2});
    Move(comer, {1.5f, 0, 0});
    Ticks(12);
    // Foe, comer and lateLeaver are inside. Sixteen ticks are exactly 2 s, and the hazard ends
    // only once more than its duration has passed.
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("waders"), 3);
    EXPECT_FALSE(puddle->IsDestroyed());
    Move(lateLeaver, {5, 0, -2});
    Ticks(1);
    // Foe gets everything, with three ticks. The leaver has start, enter and exit; the comer lacks
    // the start. The lateLeaver lacks the end, since leaving is noticed before the end effects are
    // given. The caster stands inside but is on the wrong side.
    EXPECT_EQ((std::vector{Lost(Foe), Lost(leaver), Lost(comer), Lost(lateLeaver), Lost(passer), Lost(Caster)}),
              (std::vector{11311, 11001, 1311, 11301, 0, 0}));
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("waders"), 0);
    EXPECT_TRUE(Manager.ActiveHazards().empty() && !puddle->InRange(*Foe));
}

TEST_F(HazardTest, TakesTheFirstOfItsSideAndIsAvoidedByThem) {
    Unit *second = Sturdy({1.5f, 0, 0}), *third = Sturdy({0, 0, 1.5f});
    Puddle._maxTargets = 2;
    auto puddle = Spill(GroundPositionFocus::At({0, 5, 0}));
    EXPECT_TRUE(IsNear(puddle->Position(), {0, 0, 0}));
    // The third is as near as the second, so it is the limit of two that leaves it out.
    EXPECT_EQ((std::vector{Lost(Foe), Lost(second), Lost(third)}), (std::vector{11000, 11000, 0}));
    // Encompassed means the whole unit is inside: the second reaches 1.5 + 0.5 = 2, the very edge,
    // and does not count.
    EXPECT_TRUE(puddle->IsUnitEncompassed(*Foe) && !puddle->IsUnitEncompassed(*second));
    EXPECT_TRUE(puddle->ShouldAvoid(Foe) && !puddle->ShouldAvoid(Caster));

    Puddle._hazardFilter = TargetAffiliation::Ally;
    EXPECT_FALSE(Spill(Foe)->ShouldAvoid(Foe));
    EXPECT_EQ(Lost(Caster), 11000);
}

TEST_F(HazardTest, OutlastsItsSourceAndSummonsWithNobodyInside) {
    EffectData& summon = Puddle._tickEffects.emplace_back();
    summon._effectType = EffectType::Summon;
    summon._spawnUnitList._unitList.emplace_back(Get<UnitData>("post"), 1, 1, std::vector<BuffData*>());
    Spill(GroundPositionFocus::At({5, 0, 0}));
    // Five ticks are just past the tick rate of 0.5 s, so one summon has happened and the player
    // has the caster and one more unit.
    Ticks(5);
    ASSERT_EQ(Units->PlayerUnits().Count(), 2);
    Manager.Clear();

    Puddle._tickEffects.pop_back();
    Spill(Foe);
    // The puddle must run its full course without its source, hence the complete 11311.
    Caster->Destroy();
    Ticks(17);
    EXPECT_EQ(Lost(Foe), 11311);
}

TEST_F(HazardTest, AnAuraGoesWithItsUnit) {
    Placing._effectType = EffectType::Aura;
    Puddle._infiniteDuration = true;
    auto aura = Spill(Foe);
    EXPECT_FALSE(aura->ShouldAvoid(Foe));
    Move(Foe, {4, 0, 1});
    // 3.75 s, well past the duration of 2, which the infinite flag overrides.
    Ticks(30);
    EXPECT_EQ(aura->Position(), Foe->Position());
    // Read while the aura exists: its unit's death no longer ends it, but the removal of the unit
    // does.
    Puddle._persistOnSourceDeath = true;
    Foe->HitPointsStat()->SetCurrent(0);
    Ticks(1);
    EXPECT_FALSE(aura->IsDestroyed());
    Foe->Destroy();
    Ticks(1);
    EXPECT_TRUE(aura->IsDestroyed());

    Puddle._persistOnSourceDeath = false;
    aura = Spill(Caster);
    Caster->HitPointsStat()->SetCurrent(0);
    Ticks(1);
    EXPECT_TRUE(aura->IsDestroyed());
}

TEST_F(HazardTest, EndsOnceWhenItsOwnEffectsRemoveIt) {
    Placing._effectType = EffectType::Aura;
    Puddle._endEffects.emplace_back()._effectType = EffectType::RemoveAura;
    // Put before the damage, so the aura is gone before the 100 is dealt. The end effects also ask
    // for removal, yet the 10 and the 1 are given once: 11011.
    Puddle._tickEffects.emplace(Puddle._tickEffects.begin())->_effectType = EffectType::RemoveAura;
    Spill(Foe);
    Ticks(10);
    EXPECT_EQ(Lost(Foe), 11011);
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("waders"), 0);
}

TEST_F(HazardTest, WhatAClearedOnePlacesAtItsEndGoesToo) {
    EffectData& another = Puddle._endEffects.emplace_back();
    another._effectType = EffectType::Hazard;
    // The puddle places another of its own kind when it ends.
    another._hazards.list = Placing._hazards.list;
    Spill(Foe);
    std::vector<std::shared_ptr<Hazard>> placed;
    // Added after the first puddle was placed, so it records just what Clear brings about: one
    // successor, which is removed without placing a third.
    Manager.OnHazardRegistered.AddListener([&](std::shared_ptr<Hazard> hazard) { placed.push_back(std::move(hazard)); });
    Manager.Clear();
    ASSERT_EQ(placed.size(), 1u);
    EXPECT_TRUE(placed[0]->IsDestroyed() && Manager.ActiveHazards().empty());
}
