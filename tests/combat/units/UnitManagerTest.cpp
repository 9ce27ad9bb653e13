/*
 * Runs the unit manager through the life of its units: spawning in groups, forming squads, naming
 * a main tank, removing the dead, pausing and choosing targets. The tests put units into a battle,
 * let time pass where it matters, and read the manager's own lists and counters. Clearing comes in
 * two degrees, and just the full one forgets the dead as well.
 */
#include "battle/encounters/EncounterManager.h"
#include "combat/ai/Squad.h"
#include "combat/ai/ThreatTable.h"
#include "engine/scene/Object.h"
#include "model/units/UnitData.h"
#include "model/units/UnitDataList.h"
#include "tests/combat/BattleTest.h"

struct UnitManagerTest : BattleTest {
    void SetUp() override { Begin(); }
    // Each unit is spawned once for its assets and the field is then cleared completely, so call
    // this before placing units that a test wants to keep.
    std::vector<UnitWrapperData> Entries(std::initializer_list<const char*> ids) {
        std::vector<UnitWrapperData> entries;
        for (const char* id : ids) {
            Enemy(id, {});  // which loads its figure
            entries.emplace_back(Get<UnitData>(id), 1, 1, std::vector<BuffData*>());
        }
        Units->Clear(true);
        return entries;
    }
};

TEST_F(UnitManagerTest, AGroupStandsRoundItsFirstAndFormsASquadOfEachKind) {
    const auto group = Units->SpawnUnits(Entries({"gnasher", "bog-troll", "gnasher", "gnasher"}), "enemy", nullptr, true, false);
    ASSERT_EQ(group.size(), 4u);
    const Vec3 middle = group[0]->Position();
    for (size_t i = 1; i < group.size(); i++) {
        // The others touch the first, with their middles as far from his as both radii together.
        // Among themselves they must not be in range, which is why the inner loop starts at 1.
        EXPECT_NEAR(group[i]->DistanceToPosition(middle), group[0]->Radius() + group[i]->Radius(), 0.01);
        for (size_t j = 1; j < i; j++)
            EXPECT_FALSE(group[i]->InRange(*group[j]));
    }
    EXPECT_EQ(group[0]->Owner().Name(), "Gnasher");
    // The third gnasher bears the number 2, as the first goes without one. The troll between them
    // does not count.
    EXPECT_EQ(group[3]->Owner().Name(), "Gnasher 2");
    EXPECT_EQ(Units->Squads().Count(), 2);
    // The squad keeps the order of spawning and skips the troll at index 1, who has a squad of his
    // own.
    EXPECT_EQ(group[0]->Squad()->Units, (std::vector<Ref<Unit>>{group[0], group[2], group[3]}));
}

TEST_F(UnitManagerTest, WhatCannotBeSpawnedIsLogged) {
    EXPECT_TRUE(Units->SpawnUnits({}, "enemy", nullptr, true, false).empty());
    // Both refusals return an empty group, so the logged error is what tells them apart.
    EXPECT_TRUE(TookError("Attempting to spawn units with 0 count"));
    EXPECT_TRUE(Units->SpawnUnits(Entries({"gnasher"}), "attic", nullptr, true, false).empty());
    EXPECT_TRUE(TookError("Failed to find locator attic can't spawn units"));
}

TEST_F(UnitManagerTest, TheMainTanksPlaceGoesToATankThenToAMeleeFighterThenToAnybody) {
    const auto heroes = HeroSquad({"brannoc", "isolde", "corvin", "kestra", "aurelia"});
    // Indices into heroes, in the order of succession. Each round kills the present main tank and
    // expects exactly one unit to hold the place after him.
    for (size_t next : {4, 3, 1, 2}) {
        Units->Units().FirstOrDefault(&Unit::IsMainTank)->Die();
        EXPECT_EQ(Units->Units().Filter(&Unit::IsMainTank).Values(), std::vector{heroes[next]});
    }
}

TEST_F(UnitManagerTest, TheDeadAreCountedAndOnlyBossesAndHeroesStayLying) {
    const Ref<Unit> hero = Hero("brannoc", {}), gnasher = Enemy("gnasher", {2, 0, 0}), boss = Enemy("mother-mire", {4, 0, 0});
    int removed = 0;
    Referable listener;
    // Counts removals, not deaths: three units die below, but the count is 1.
    Units->OnUnitRemoved.AddListener(&listener, [&](Unit*) { removed++; });
    for (Unit* unit : Units->Units())
        unit->Die();
    // After 4.9 seconds the dead gnasher still lies there, and after 5.3 he is gone. Hero and boss
    // stay.
    Run(4.9f, 0.1f);
    EXPECT_TRUE(gnasher);
    Run(0.4f, 0.1f);
    EXPECT_TRUE(hero && boss && !gnasher);
    EXPECT_EQ(removed, 1);
    Run(0.1f, 0.1f);
    EXPECT_EQ(Units->SquadsInField().size(), 2u);
    // The gnasher's squad is still listed, though it no longer counts as one in the field.
    EXPECT_EQ(Units->Squads().Count(), 3) << "by its number the result names a squad";
    // A Ref whose unit is gone tests false but can still be asked, and answers with defaults.
    EXPECT_EQ(gnasher->Position(), Vec3(0));
    EXPECT_FALSE(gnasher->CanBeTargeted());

    // This clears units and squads, even the dead who stayed lying, but keeps the death counts and
    // the defeated bosses. They go with Clear(true).
    Units->Clear(false);
    EXPECT_FALSE(hero || Units->Units().Any() || Units->Squads().Any());
    EXPECT_EQ(Units->DeathTracker().Get("gnasher"), 1);
    ASSERT_EQ(Units->DefeatedBosses.size(), 1u);
    EXPECT_EQ(Units->DefeatedBosses[0].MaxHealth, boss->HitPointsStat()->Max());
    Units->Clear(true);
    EXPECT_TRUE(Units->DeathTracker().empty() && Units->DefeatedBosses.empty());
}

TEST_F(UnitManagerTest, NothingHappensDuringAPause) {
    Hero("brannoc", {});
    const Unit* enemy = Enemy("gnasher", {2, 0, 0});
    Encounters->SetPauseState(true);
    Run(0.2f);
    // The enemy stands 2 from the hero, near enough for a threat as soon as time runs, so its
    // absence shows that the pause held him.
    EXPECT_FALSE(enemy->ThreatTable->EverHadThreat());
    Encounters->SetPauseState(false);
    Run(0.2f);
    EXPECT_TRUE(Units->AnyEnemiesAlive && Units->AnyEnemyHasThreat);
}

TEST_F(UnitManagerTest, FiltersChooseTheirTargets) {
    const auto heroes = HeroSquad({"brannoc", "isolde"});
    Unit *caster = heroes[0], *mate = heroes[1], *ally = Hero("corvin", {0, 0, 3}), *enemy = Enemy("gnasher", {5, 0, 0});
    mate->HitPointsStat()->SetCurrent(10);
    caster->AddPreviousTarget(enemy);
    // Builds a single filter of the given type, lets the caller adjust it, and returns those who
    // pass in the manager's order: caster, mate, ally, enemy.
    auto passing = [&](TargetFilter type, auto prepare) {
        std::vector<TargetingFilter> filters(1);
        filters[0]._type = type;
        prepare(filters[0]);
        return Units->Units()
            .Filter([&](Unit* unit) { return UnitManager::ValidTargetForUnitAbility(*unit, *caster, filters); })
            .Values();
    };
    using enum TargetFilter;
    using List = std::vector<Unit*>;
    // The caster counts as his own squadmate. The ally belongs to no squad of his, so he passes as
    // an ally but not as a squadmate, and None lets nobody through.
    for (auto& [side, units] : {std::pair(TargetAffiliation::Enemy, List{enemy}),
                                {TargetAffiliation::SquadmateAlly, {caster, mate}},
                                {TargetAffiliation::AllyNotSelf, {mate, ally}},
                                {TargetAffiliation::None, {}}})
        EXPECT_EQ(passing(MatchesAfiiliation, [&](auto& f) { f._targetAffiliation = side; }), units);
    // Inverted, it selects those below the threshold, which is the mate with his 10 hit points.
    EXPECT_EQ(passing(AboveOrEqualStatPercent, [](auto& f) { f._invertSelection = true; }), List{mate});
    EXPECT_EQ(passing(MinimumRange, [](auto& f) { f._range = 6; }), List{enemy});
    EXPECT_EQ(passing(MinimumRange, [](auto& f) { f._invertSelection = true; }), List{});
    EXPECT_EQ(passing(HasTag, [](auto& f) { f._tag = "GOBLIN"; }), List{enemy});
    // The enemy was recorded as a previous target above, so he alone drops out.
    EXPECT_EQ(passing(NotPreviousTarget, [](auto&) {}), (List{caster, mate, ally}));
    // That one previous target already uses up a limit of 1, so nobody passes, not even those who
    // were not hit.
    EXPECT_EQ(passing(TargetChainLimit, [](auto& f) { f._targetChainLimit = 1; }), List{});
    EXPECT_EQ(passing(IsRole, [](auto& f) { f._role = ClassRoleType::Support; }), List{mate});
}
