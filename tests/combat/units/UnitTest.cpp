/*
 * Follows single units through a battle and checks what they derive from their data and from time:
 * stats, cooldowns, sight, mana, lifetime, states, turning and size. Most tests spawn a unit,
 * change a stat, a record or an order, run the battle for a while and read the result. The times
 * are chosen just before and just after the moment at which something should change.
 */
#include "combat/abilities/Ability.h"
#include "combat/clock/BattleTime.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/CinematicState.h"
#include "combat/movement/IdleState.h"
#include "combat/movement/MoveToTargetState.h"
#include "combat/movement/ReviveState.h"
#include "combat/movement/UnitStateMachine.h"
#include "engine/base/Ground.h"
#include "engine/scene/Object.h"
#include "model/abilities/BuffData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/EquipmentData.h"
#include "model/units/UnitData.h"
#include "tests/combat/BattleTest.h"

struct UnitTest : BattleTest {
    void SetUp() override { Begin(); }
    static float CooldownOf(const Unit* unit, size_t ability) {
        return unit->Abilities()[ability]->AbilityInfo.CooldownRemaining;
    }
};

TEST_F(UnitTest, AHeroFightsWithTheStatsThatHisPageShows) {
    // This one is spawned for the figure, which has to be loaded before the character below can
    // appear.
    Hero("brannoc", {});
    auto character = std::make_shared<Character>();
    character->UnitDataID = "brannoc";
    character->CurrentLevel = 7;
    character->CurrentTier = 3;
    character->Equipment[EquipmentSlotType::Weapon] = "gatekeepers-mace";
    const Unit* hero = Units->SpawnUnitCharacter(character, "player", nullptr, {}, 2, true);

    // The expected values come from the same functions that compute a character's stats outside
    // battle, with the buffs of his tier handed in.
    const std::vector<BuffData*> stars = CharacterStats::GetTierBuffs(character.get(), *Records);
    for (StatType stat : {StatType::HitPoints, StatType::PhysicalPower, StatType::BlockAmountRating})
        EXPECT_EQ(hero->Stats.Current(stat),
                  CharacterStats::GetStatValueWithEquipment(character.get(), stat, 7, *Records, &stars));
    EXPECT_EQ(hero->BakedStatBuffs.size(), 1u);
    // The tier's buff is worked into the stats and does not run as a buff, where it would count a
    // second time.
    EXPECT_FALSE(hero->Buffs->HasBuff(stars.at(0)));
    EXPECT_FLOAT_EQ(hero->Radius(), 1);
    EXPECT_FLOAT_EQ(hero->Abilities().back()->AimTargetRange, 2.8f);
    EXPECT_FLOAT_EQ(hero->SkillSpeed(), 1);
    EXPECT_FLOAT_EQ(hero->GetCastSpeedDurationMultiplier(), 1);
}

TEST_F(UnitTest, StartingCooldownsGoByTheirSpeedUnlessThereIsNone) {
    // A speed of 1000 is the normal one: 3 * 1000 / 2000 gives 1.5. A speed of 0 can't be divided
    // by and leaves the cooldown as it is.
    for (auto [speed, cooldown] : {std::pair(1000, 3.f), {2000, 1.5f}, {0, 3.f}}) {
        Unit* hero = Hero("brannoc", {});
        hero->Stats.Stat(StatType::StartingCooldownSpeed)->SetMax(speed);
        // The new speed takes effect when the stats are baked, so the stat must be set first.
        hero->BakeStatsWithEquipBaseBuffs(nullptr, {});
        EXPECT_FLOAT_EQ(CooldownOf(hero, 0), cooldown) << speed;
    }
}

TEST_F(UnitTest, AnEnemyWhoSeesNobodyWaitsWithHisCooldowns) {
    UnitData* record = Get<UnitData>("bog-troll");
    // The record is changed before the troll is spawned from it. With this switch off, he goes by
    // the sight range of 3.
    record->_focusNearestTargetIfNoThreat = false;
    record->_sightRangeOverride = 3;
    Unit* hero = Passive(Hero("brannoc", {-4, 0, 0}));
    const Unit* troll = Enemy("bog-troll", {4, 0, 0});
    Run(1);
    EXPECT_EQ(troll->Position().x, 4);
    // With the hero 8 away the cooldown stands still at 5. Once he is 3 away it runs, and a second
    // later it is at 4.
    EXPECT_EQ(CooldownOf(troll, 1), 5);
    hero->Owner().SetPosition({1, 0, 0});
    Run(1);
    EXPECT_LT(troll->Position().x, 4);
    EXPECT_NEAR(CooldownOf(troll, 1), 4, 0.05);
}

TEST_F(UnitTest, ManaComesOnceASecondAndASummonLastsItsTime) {
    const Unit* summon = Spawn("thornling", {}, 500, true);
    // The level asked for was 500, and 200 is the cap.
    EXPECT_EQ(summon->CurrentLevel, 200);
    Stat* mana = summon->Stats.Stat(StatType::ManaPoints);
    mana->SetMax(100);
    mana->SetCurrent(0);
    summon->Stats.Stat(StatType::ManaPerSecond)->SetCurrent(5);
    Run(1.5f, 0.3f);
    // Two payments of 5 within 1.5 seconds, so the first comes before a full second has passed and
    // the next one a second later.
    EXPECT_EQ(mana->Current(), 10);
    Run(13.2f, 0.3f);
    // Alive after 14.7 seconds and gone after 15.3.
    EXPECT_TRUE(summon->IsAlive());
    Run(0.6f, 0.3f);
    EXPECT_FALSE(summon->IsAlive());
}

TEST_F(UnitTest, AnOrderWaitsForAFlinchAndForGettingUp) {
    Unit* hero = Hero("brannoc", {});
    const UnitStateMachine& machine = *hero->StateMachine;
    hero->Flinch();
    // Given during the flinch, the order is kept and not dropped: the hero still idles after 0.4
    // seconds and walks after 0.7.
    hero->OrderToPosition({4, 0, 0}, 0, nullptr);
    Run(0.4f);
    EXPECT_TRUE(machine.Current<IdleState>());
    Run(0.3f);
    EXPECT_TRUE(machine.Current<MoveToTargetState>());

    hero->Die();
    hero->Resurrect();
    hero->OrderToPosition({-4, 0, 0}, 0, nullptr);
    Run(1.5f);
    // The same with rising again, which takes between 1.5 and 1.8 seconds.
    EXPECT_TRUE(machine.Current<ReviveState>());
    Run(0.3f);
    EXPECT_TRUE(machine.Current<MoveToTargetState>());
}

TEST_F(UnitTest, ASceneWithoutAnEndOutlastsTheTimeOfTheOneBefore) {
    Unit* hero = Hero("brannoc", {});
    auto* scene = hero->StateMachine->GetState<CinematicState>();
    scene->EnterCinematicState(0.2f, "Wave");
    Run(0.3f);
    EXPECT_FALSE(hero->IsCinematic());
    // The empty time means no end. The 0.2 of the scene before must not remain, or this one would
    // be over as well by the time it is checked.
    scene->EnterCinematicState({}, "Wave");
    Run(0.3f);
    EXPECT_TRUE(hero->IsCinematic());
}

TEST_F(UnitTest, TurnsByDegreesUnlessItFacesAway) {
    Unit* hero = Hero("brannoc", {});
    // One call turns by 5 degrees, so 30 leaves 25 on either side. An offset of 3 is closed
    // without overshooting, and 120 is taken at once.
    for (auto [off, left] : {std::pair(120.f, 0.f), {30.f, 25.f}, {-30.f, 25.f}, {3.f, 0.f}}) {
        hero->SetForward({0, 0, 1});
        const Vec3 way = TurnedAboutUp({0, 0, 1}, off);
        hero->TurnToward(way);
        EXPECT_NEAR(AngleBetween(hero->Forward(), way), left, 0.01) << off;
    }
    // With a fifth of a step the turn is a fifth as well, 1 degree.
    BattleTime::Advance(BattleTime::STEP / 5);  // in slow motion
    hero->SetForward({0, 0, 1});
    hero->TurnToward(TurnedAboutUp({0, 0, 1}, 30));
    EXPECT_NEAR(AngleBetween(hero->Forward(), {0, 0, 1}), 1, 0.01);
}

TEST_F(UnitTest, OneWithoutSizeStillHasItsPlace) {
    Unit* hero = Hero("brannoc", {});
    hero->Stats.Stat(StatType::Scale)->SetCurrent(0);
    Run(0.1f);
    EXPECT_GT(hero->Radius(), 0);
    // The comparison would also fail if the scale of 0 had led to a position that is not a number.
    EXPECT_LT(glm::distance(hero->GetNearestPositionOnCollider({1, 0, 0}), hero->Position()), 0.1f);
}
