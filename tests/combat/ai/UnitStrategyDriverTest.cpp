/*
 * Checks what a unit decides to do: which ability it uses, on whom, and when it walks, waits or
 * leaves a hazard. Some tests ask the driver for its best command or ranked targets and compare
 * the answer, without carrying it out. Others let the battle run and look at the focus, position
 * or health that results. Many edit the loaded ability or strategy data in place, so the order of
 * the edits within a test matters.
 */
#include "combat/ai/UnitStrategyDriver.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/Ability.h"
#include "combat/abilities/Hazard.h"
#include "combat/abilities/HazardManager.h"
#include "combat/ai/Squad.h"
#include "combat/ai/ThreatTable.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/GroundPositionFocus.h"
#include "engine/base/MemberName.h"
#include "engine/scene/Object.h"
#include "model/abilities/BuffData.h"
#include "model/battle/BattleData.h"
#include "model/units/AIStrategyData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "tests/combat/BattleTest.h"

using List = std::vector<Unit*>;

struct UnitStrategyDriverTest : BattleTest {
    void SetUp() override { Begin(); }
    /// The ability that it would use now.
    static std::string Choice(const Unit* unit) {
        // Only the last command is looked at. An empty list, or one that ends in something other
        // than an ability, gives an empty string.
        const UnitCommands commands = unit->StrategyDriver->GetBestUnitCommand(0);
        const auto* cast = commands.empty() ? nullptr : CommandAs<AbilityCommand>(commands.back());
        return cast ? cast->Ability->Data()->_guid : "";
    }
    static void MakeReady(const Unit* unit) {
        for (const auto& ability : unit->Abilities())
            ability->AbilityInfo.SetCooldown(0);
    }
};

TEST_F(UnitStrategyDriverTest, TheHeaviestActionThatCanActWins) {
    Unit* hero = Hero("brannoc", {});
    Enemy("gnasher", {3, 0, 0});
    // The bash still has its starting cooldown here; it wins as soon as all cooldowns are set to
    // zero.
    EXPECT_EQ(Choice(hero), "mace-blow");
    MakeReady(hero);
    EXPECT_EQ(Choice(hero), "shield-bash");
    // Despite the word, this starts the global cooldown, and nothing can be chosen until it is
    // cleared.
    hero->ResetGlobalCoolDown();
    EXPECT_EQ(Choice(hero), "");
    hero->ClearGlobalCooldown();

    AbilityData* bash = Get<AbilityData>("shield-bash");
    // A cost of 1 is already too much in this battle, so the choice falls to the next ability.
    bash->_manaCost = 1;
    EXPECT_EQ(Choice(hero), "mace-blow");
    bash->_manaCost = 0;
    // The cost is back at 0, so only the tag can rule the bash out now. "Stun" is caught by
    // "stun": case does not count.
    bash->_tags = {"Stun"};
    Get<BattleData>("sparring")->_disallowAbilityTags = {"stun"};
    hero->StrategyDriver->OnAIStrategyChanged();
    EXPECT_EQ(Choice(hero), "mace-blow");
    // The gnasher is 3 away, out of reach of the mace, and a hero who cannot move cannot close the
    // gap.
    hero->Stats.Stat(StatType::MoveSpeed)->SetCurrent(0);
    EXPECT_EQ(Choice(hero), "");
}

TEST_F(UnitStrategyDriverTest, ABossUsesHisTricksInTurn) {
    Hero("brannoc", {});
    const Unit* king = Enemy("hollow-king", {3, 0, 0});
    MakeReady(king);
    for (const char* trick : {"kneel", "levy", "kneel", "levy"}) {
        const auto command = king->StrategyDriver->DetermineNextCommand();
        EXPECT_EQ(CommandAs<AbilityCommand>(command)->Ability->Data()->_guid, trick);
        // Completion is what moves the turn on: no step of the battle passes between one question
        // and the next.
        command->MarkComplete();
    }
}

TEST_F(UnitStrategyDriverTest, UsageConditionsAskAboutTheBattle) {
    Unit *king = Enemy("hollow-king", {}), *own = Enemy("bonewalker", {3, 0, 0});
    Enemy("gnasher", {0, 0, 2});
    own->SummonedBy = king;
    // Half health, the summoned bonewalker at a distance of 3 and phase 2 are what the conditions
    // below are measured against.
    king->HitPointsStat()->SetCurrent(king->HitPointsStat()->Max() / 2);
    Encounters->UpdateParameter("phase", 2);
    std::string why;
    // Builds a list of one condition, lets the caller fill in its fields and leaves the reason for
    // a failure in the string.
    auto holds = [&](AbilityUsageConditionType type, auto prepare) {
        std::vector<AbilityUsageCondition> conditions(1);
        conditions[0]._conditionType = type;
        prepare(conditions[0]);
        return UnitStrategyDriver::CheckAbilityUsageConditions(conditions, *king, &why);
    };
    using enum AbilityUsageConditionType;
    EXPECT_FALSE(holds(UnitForm, [](auto& c) { c._formName = "wraith"; }));
    // Unless told otherwise the condition compares the share of hit points by GreaterThan: 0.5 is
    // above 0.4 but not above 0.6.
    EXPECT_TRUE(holds(Stat, [](auto& c) { c._percentage = 0.4f; }));
    EXPECT_FALSE(holds(Stat, [](auto& c) { c._percentage = 0.6f; }));
    EXPECT_EQ(why, "stat HitPoints failed: 0.5 GreaterThan 0.6");
    // The range includes its edge: the bonewalker at 3 is found with 3 and missed with 2. The
    // gnasher stands only 2 away and still does not count; unlike the bonewalker, it was not
    // summoned by the king.
    for (auto [kind, range, none] : {std::tuple("bonewalker", 3.f, false), {"bonewalker", 2.f, true}, {"gnasher", 9.f, true}})
        EXPECT_EQ(holds(NoUnitsInRange, [&](auto& c) { c._unitData = Get<UnitData>(kind), c._range = range; }), none) << kind;
    // Three units are on the field, so the count passes for 2 and fails for 3, as it must be
    // greater, not equal.
    EXPECT_TRUE(holds(TargetCount, [](auto& c) { c._targetCount = 2; }));
    EXPECT_FALSE(holds(TargetCount, [](auto& c) { c._targetCount = 3; }));
    EXPECT_EQ(why, "target count for filters failed: 3 GreaterThan 3");
    EXPECT_FALSE(holds(DoesNotHaveBuff, [&](auto& c) { c._buffData = king->UnitData->_startingBuffs[0]; }));
    EXPECT_TRUE(holds(EncounterParameter, [](auto& c) { c._encounterParameter = "phase", c._encounterParameterValue = 2; }));
}

TEST_F(UnitStrategyDriverTest, TargetsAreRankedByTheAbilityOrElseByTheProfile) {
    Unit* enemy = Enemy("mudslinger", {4, 0, 0});
    Unit *archer = Hero("corvin", {2, 0, 0}), *tank = Hero("brannoc", {0, 0, 0}), *healer = Hero("isolde", {-2, 0, 0});
    Step();  // they have seen each other
    // Puts the healer on top of the threat table, so that he leads when the ability has no
    // priority of its own.
    enemy->ThreatTable->AddThreat(healer, 5000);
    const Ability& ability = *enemy->Abilities()[0];
    AbilityData* data = Get<AbilityData>("sling-mud");
    auto best = [&](int count) {
        return enemy->StrategyDriver
            ->PickBestTargets(enemy->StrategyDriver->GetTargetsForAbility(ability, false), ability, count, false)
            .Values();
    };
    using enum TargetPriorityOverride;
    // From the enemy at 4 the archer is 2 away, the tank 4 and the healer 6. A preferred role
    // comes first and the others follow by distance; for PreferRanged the healer counts as ranged
    // too, and so passes the nearer tank.
    for (auto& [priority, ranked] : {std::pair(None, List{healer, tank, archer}),
                                     {Closest, {archer, tank, healer}},
                                     {Farthest, {healer, tank, archer}},
                                     {PreferTanks, {tank, archer, healer}},
                                     {PreferHealers, {healer, archer, tank}},
                                     {PreferRanged, {archer, healer, tank}}}) {
        data->_aimTargetPriorityOverride = priority;
        // Five are asked for but only three exist, and nobody is named twice.
        EXPECT_EQ(best(5), ranked) << MemberName(priority);
        EXPECT_EQ(best(1), List{ranked[0]});
    }
    // With stacking the ranking starts over until the count is full. The priority is still
    // PreferRanged, left by the last round of the loop.
    data->_allowTargetStacking = true;
    EXPECT_EQ(best(5), (List{archer, healer, tank, archer, healer}));
    data->_aimTargetPriorityOverride = None;
    // The taunter goes ahead of the healer's 5000 threat, and the others keep their order behind
    // him.
    enemy->Buffs->TryAddBuff(std::make_shared<Buff>(EffectContext{.Source = archer, .Target = enemy}, *Get<BuffData>("taunted")));
    EXPECT_EQ(best(3), (List{archer, healer, tank}));
}

TEST_F(UnitStrategyDriverTest, TheHurtComeBeforeTheWholeAndHeroesBeforeSummons) {
    Unit *whole = Hero("isolde", {}, 10), *summon = Spawn("thornling", {}, 10, true);
    Unit *tank = Hero("brannoc", {}, 10), *frail = Hero("corvin", {}, 1);
    summon->SummonedBy = whole;
    // One hit point left, yet the summon ranks behind both wounded heroes, and ahead only of the
    // hero who has lost nothing.
    summon->HitPointsStat()->SetCurrent(1);
    tank->HitPointsStat()->ApplyDelta(-101);
    frail->HitPointsStat()->ApplyDelta(-100);
    auto ranked = [&](AllyTargetingPriority by) {
        return whole->StrategyDriver->PickBestTargets(by, Units->Units(), 4, false).Values();
    };
    EXPECT_EQ(ranked(AllyTargetingPriority::MostMissingHp), (List{tank, frail, summon, whole}));
    // The tank lacks 101 and the other 100, but 100 is the larger share of the frail one's health,
    // which turns the order round.
    EXPECT_EQ(ranked(AllyTargetingPriority::MostMissingHpPerecent), (List{frail, tank, summon, whole}));
}

TEST_F(UnitStrategyDriverTest, OnlyTheMainTankEngagesAnEnemyWhoIsNotYetAngry) {
    const List heroes = HeroSquad({"brannoc", "durgan"});
    Unit* enemy = Passive(Enemy("bog-troll", {5, 0, 0}));
    // With so short a sight the enemy does not notice anybody at 5, so threat first arises when it
    // is engaged.
    enemy->EncounterSightRangeOverride = 0.1f;
    Run(0.5f);
    EXPECT_EQ(heroes[0]->StrategyDriver->CurrentFocusAttackableTarget(), enemy);
    EXPECT_FALSE(heroes[1]->StrategyDriver->CurrentFocusAttackableTarget());
    EXPECT_EQ(Choice(heroes[1]), "");
    ASSERT_TRUE(RunUntil([&] { return Units->AnyEnemyHasThreat; }));
    Step();
    EXPECT_EQ(heroes[1]->StrategyDriver->CurrentFocusAttackableTarget(), enemy);
}

TEST_F(UnitStrategyDriverTest, AWalkToATargetFollowsItAndEndsWhereItIsInReach) {
    const Unit* hero = Hero("brannoc", {-5, 0, 0});
    Unit* enemy = Passive(Enemy("bog-troll", {5, 0, 0}));
    Run(0.5f);
    // Moved while the hero is on his way, so a walk to the old place would end out of reach.
    enemy->Owner().SetPosition({0, 0, 3});
    ASSERT_TRUE(RunUntil([&] { return hero->IsExecutingAbility(); }, 2));
    EXPECT_NEAR(hero->DistanceToTarget(*enemy), 1.35, 0.06);
}

TEST_F(UnitStrategyDriverTest, HeroesLeaveAnEnemysHazardButNotTheirOwnNorAgainstAnOrder) {
    Unit* hero = Hero("aurelia", {}, 20);
    Unit* enemy = Enemy("mother-mire", {3, 0, 0}, 20);
    const auto& hazards = ServiceLocator::Get<HazardManager>()->ActiveHazards();
    Passive(enemy);
    ASSERT_TRUE(RunUntil([&] { return !hazards.empty(); }));
    Run(2);
    // The first hazard is her own, and after two seconds she is still standing in it.
    EXPECT_TRUE(hazards.at(0)->InRange(*hero));

    enemy->AttemptAbility(Get<AbilityData>("boil-over"));
    ASSERT_TRUE(RunUntil([&] { return !hazards.empty() && hazards.back()->ShouldAvoid(hero); }, 4));
    // A copy of the list's entry, not a reference into the list, which may change while the battle
    // runs.
    const auto stew = hazards.back();
    EXPECT_TRUE(RunUntil([&] { return !stew->InRange(*hero); }, 4));
    // The order leads back into the very hazard that she has just left, and is obeyed.
    hero->Squad()->OrderUnitsToMoveToPoint(stew->Position(), 1, false);
    EXPECT_TRUE(RunUntil([&] { return hero->InRange(stew->Position(), 1); }, 2));
}

TEST_F(UnitStrategyDriverTest, AnActiveAbilityWithoutTargetsIsAimedByItsKind) {
    auto aimOf = [](const Unit* unit) { return CommandAs<AbilityCommand>(unit->StrategyDriver->CommandQueue.back())->Target(); };
    Unit *axe = Hero("durgan", {}), *druid = Hero("morwen", {-2, 0, 0});
    for (const Unit* hero : {axe, druid})
        hero->ActiveAbility->AbilityInfo.SetCooldown(0);
    EXPECT_FALSE(axe->AttemptActiveAbility(false, {}));
    EXPECT_FALSE(druid->AttemptActiveAbility(true, {}));
    // With no enemy about, only durgan's ability is accepted, and only with the flag set. It is
    // aimed one unit ahead of him.
    ASSERT_TRUE(axe->AttemptActiveAbility(true, {}));
    EXPECT_LT(glm::distance(aimOf(axe)->Position(), axe->Position() + axe->Forward()), 0.01f);
    EXPECT_FALSE(axe->CanExecuteActiveAbility()) << "it is queued";

    const Unit* enemy = Enemy("mother-mire", {3, 0, 0});
    ASSERT_TRUE(druid->AttemptActiveAbility(false, {}));
    // Now that there is an enemy the druid needs no flag, and the aim is 2.5 units in front of
    // that enemy, not of the druid.
    EXPECT_LT(glm::distance(aimOf(druid)->Position(), enemy->Position() + enemy->Forward() * 2.5f), 0.01f);
}

TEST_F(UnitStrategyDriverTest, AMoveFromACastStrikesAndComesBack) {
    const Unit* hero = Passive(Hero("brannoc", {-3, 0, 0}));
    const Unit* enemy = Passive(Enemy("bog-troll", {1.5f, 0, 0}));
    Step();
    hero->StrategyDriver->DoMoveCommandFromCastEffect(Vec3(0), nullptr, true, Get<AbilityData>("mace-blow"), true, nullptr, true,
                                                      nullptr);
    // Long enough for the way from -3 to the origin, the blow at the enemy 1.5 further on, and the
    // way back.
    Run(4);
    EXPECT_LT(enemy->NormalizedHealthRemaining(), 1);
    EXPECT_NEAR(hero->Position().x, -3, 0.05);
}
