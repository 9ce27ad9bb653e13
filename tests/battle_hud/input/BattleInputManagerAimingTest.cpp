/*
 * Checks aiming an ability by pulling its button onto the battlefield. Face sets up one hero and
 * three enemies at fixed places; a test then pulls, looks at who is marked, lifts the finger and
 * looks at what was ordered or who was hit. Marks are read from the colour of the figures and hits
 * from the battle's event log, both as sets of names. The other tests cover cancelling, a second
 * finger, the range, and what the preview must leave untouched.
 */
#include "battle/session/BattleEventLog.h"
#include "combat/abilities/Ability.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/UnitCommand.h"
#include "engine/base/Ground.h"
#include "engine/render/Figure.h"
#include "model/abilities/BuffData.h"
#include "model/characters/CharacterClassData.h"
#include "model/globals/CombatGlobalsData.h"
#include "tests/battle_hud/HudTest.h"
#include <set>

using Names = std::set<std::string>;

/// One hero, and enemies who stand still: two side by side before him, one far behind them.
struct AimingTest : HudTest {
    static constexpr Vec3 NEAR{-1, 0, 0}, FAR{5.5f, 0, 2};

    // Tier and heroes are settled before the battle starts, and the units are placed afterwards.
    // The hero stands at x = -4, so NEAR is 3 away from him and FAR more than 9. There are three
    // places, so the battle itself may bring no more than two enemies besides the one added here.
    void Face(const std::string& hero, bool leadsWithEpic = false) {
        Get<BattleData>("toll-bridge")->_recommendedCharacterTier = leadsWithEpic ? 6 : 1;
        StartAtPeace("toll-bridge", {{hero}});
        AddEnemy("gnasher");
        Put(Leader(), {-4, 0, 0});
        const Vec3 places[] = {NEAR, {0, 0, 0.5f}, FAR};
        for (int i = 0; Unit * enemy : Enemies())
            Put(*enemy, places[i++]);
        Run(0.1f);
    }
    static IActiveAbility& Aim(const Unit& unit) { return const_cast<IActiveAbility&>(*unit.ActiveAbility->ActiveAbilityData); }
    // A unit counts as marked when its figure has exactly the targeting colour of its own side.
    // Since names are collected, two units of the same name would count as one.
    Names Marked() const {
        Names names;
        const CombatGlobalsData& globals = Leader().CombatGlobals();
        for (const Unit* unit : Units->Units()) {
            const Color& mark =
                unit->PlayerControlled ? globals._allyTargetingSelectionColor : globals._enemyTargetingSelectionColor;
            if (auto* figure = unit->Owner().GetInChildren<Figure>();
                figure && figure->Value(MaterialProperty::_BlowoutColor) == mark.ToVec4())
                names.insert(unit->Owner().Name());
        }
        return names;
    }
    /// Those of that side to whom anything has happened.
    Names Reached(bool players) const {
        using enum BattleEventType;
        Names names;
        for (const BattleEventLogItem& event : Encounters->BattleEventLog().Log)
            if ((event.EventType == Damage || event.EventType == Healing || event.EventType == BuffAdd) &&
                event.TargetIsPlayer == players)
                names.insert(event.TargetName);
        return names;
    }
    bool HasOrdered() const { return Leader().StrategyDriver->HasActiveAbilityQueued(); }
};

// One hero's ability and what is expected of it: how many units are marked while the finger is
// down, and how many are reached after it is lifted. The two differ for ravenna, who marks 1 and
// reaches 2.
struct Aimed {
    const char* Hero;
    ActiveAbilityAimType Type;
    size_t Marks, Hits;  // of what is thrown, only its target is marked
    bool IsEpic = false, CanMove = true;
};

struct MarkedAreHitTest : AimingTest, testing::WithParamInterface<Aimed> {};

TEST_P(MarkedAreHitTest, IfNobodyMoves) {
    const Aimed aimed = GetParam();
    Face(aimed.Hero, aimed.IsEpic);
    // The aim type is overwritten in the ability's data before the pull, because the aiming reads
    // it from there. The cast throws if the data is of another class.
    if (aimed.Type == ActiveAbilityAimType::GroundTarget)  // no hero has one of his own
        dynamic_cast<ActiveAbilityDataEntry&>(Aim(Leader()))._aimType = aimed.Type;
    // A rooted hero can't walk up to anybody. His finger goes to FAR instead of NEAR, and the same
    // two units must still be marked and hit.
    if (!aimed.CanMove)
        Leader().Buffs->PreventedCapabilities.push_back(UnitCapability::Move);
    // Wounded, the hero has something to be healed, and a heal is one of the events that count.
    Leader().HitPointsStat()->SetCurrent(Leader().HitPointsStat()->Max() / 2);
    Pull(PixelOf(aimed.IsEpic ? EPIC_BUTTON : LEADER_BUTTON), PixelOf(aimed.CanMove ? NEAR : FAR));
    ASSERT_TRUE(Hand->IsDraggingAbility());
    const IActiveAbility& ability = *Hand->DraggingAbility()->ActiveAbilityData;
    ASSERT_EQ(ability.AimType(), aimed.Type);
    const Names marked = Marked();
    EXPECT_EQ(marked.size(), aimed.Marks);

    // The log is emptied just before the release, so what happened during the aiming doesn't count
    // as a hit.
    Encounters->BattleEventLog().ResetLog();
    Lift();
    EXPECT_EQ(Marked(), Names());
    EXPECT_FALSE(Hand->SelectedSquad());
    Run(3);
    // An ability that isn't meant for enemies is looked up among the player's own units.
    const Names reached = Reached(ability.PrimaryTargetType() != TargetAffiliation::Enemy);
    // This needs both ranges sorted, which sets are. Everybody marked must be reached, but others
    // may be reached as well; the next line fixes how many in all.
    EXPECT_TRUE(std::ranges::includes(reached, marked));
    EXPECT_EQ(reached.size(), aimed.Hits);
}

using enum ActiveAbilityAimType;
// Tests are named after their hero. Aurelia has two rows, and names must be unique, so the second
// one gets the suffix.
INSTANTIATE_TEST_SUITE_P(, MarkedAreHitTest,
                         testing::Values(Aimed{"morwen", FixedSelf, 3, 3, true}, Aimed{"aurelia", FixedSelfAoe, 2, 2},
                                         Aimed{"aurelia", FixedSelfAoe, 2, 2, false, false},
                                         Aimed{"isolde", FixedSelfSquad, 1, 1}, Aimed{"durgan", ConeOrLine, 2, 2},
                                         Aimed{"corvin", GroundTarget, 2, 2}, Aimed{"kestra", UnitTarget, 1, 1},
                                         Aimed{"tamsin", UnitTargetAoe, 2, 2}, Aimed{"ravenna", UnitTargetAoe, 1, 2}),
                         [](const auto& row) { return row.param.Hero + std::string(row.param.CanMove ? "" : "Rooted"); });

TEST_F(AimingTest, BackOnTheButtonNothingIsOrdered) {
    Face("ravenna");
    const Vec2 button = PixelOf(LEADER_BUTTON);
    Pull(button, PixelOf(NEAR));
    EXPECT_TRUE(Robot::Find("_squadDisplaysSingle/_cancelGroup"));
    EXPECT_FALSE(Robot::Find("_squadDisplaysSingle/_cancelHighlight"));
    // Returning to the button lights up the cancel sign and takes the marks away while the finger
    // is still down, so the player sees what letting go will do.
    MoveTo(button);
    EXPECT_TRUE(Robot::Find("_squadDisplaysSingle/_cancelHighlight"));
    EXPECT_EQ(Marked(), Names());
    Lift();
    EXPECT_FALSE(HasOrdered());
    EXPECT_FALSE(Hand->SelectedSquad());
}

TEST_F(AimingTest, AnotherFingersTapOrdersNothing) {
    Face("ravenna");
    Pull(PixelOf(LEADER_BUTTON), PixelOf(NEAR));
    const Names marked = Marked();
    // The second finger comes down on another enemy while the first is aiming. Neither its touch
    // nor its release may move the marks or give the order; that is left to the first finger.
    Input::TouchDown(1, PixelOf(FAR));
    Step();
    EXPECT_EQ(Marked(), marked);
    Input::TouchUp(1, PixelOf(FAR));
    Step();
    EXPECT_TRUE(Hand->IsDraggingAbility());
    EXPECT_FALSE(HasOrdered());
    Lift();
    EXPECT_TRUE(HasOrdered());
}

TEST_F(AimingTest, AUnitOutOfRangeIsNoTarget) {
    Face("ravenna");
    Leader().ActiveAbility->AimTargetRange = 5;
    // The third enemy stands at FAR, about 9.7 from the hero and so well beyond the range of 5.
    Pull(PixelOf(LEADER_BUTTON), PixelOf(*Enemies()[2]));
    EXPECT_FALSE(Hand->CanActivateAbility(Finger));
    // This point is about 3.4 from the hero and 1.5 from the enemy at NEAR, so a target needn't be
    // hit exactly.
    EXPECT_TRUE(Hand->CanActivateAbility(PixelOf(NEAR + Vec3(0, 0, -1.5f))));  // near enough to somebody
    Lift();
    EXPECT_FALSE(HasOrdered());
    EXPECT_FALSE(Hand->SelectedSquad());
}

TEST_F(AimingTest, APointBeyondTheRangeIsDrawnIn) {
    Face("morwen");
    Leader().ActiveAbility->AimTargetRange = 3;
    std::optional<Vec3> aimedAt;
    Leader().OnAbilityCastStarted.AddListener([&](Unit*, auto command) { aimedAt = command->Targets.at(0)->Position(); });
    // The finger ends 7 away from the hero, whose range is 3. From x = -4 the point is drawn in to
    // x = -1, which is NEAR.
    Drag(PixelOf(LEADER_BUTTON), PixelOf(Vec3(3, 0, 0)));
    ASSERT_TRUE(RunUntil([&] { return aimedAt.has_value(); }, 1));
    EXPECT_LT(FlatDistance(*aimedAt, NEAR), 0.05f);
}

TEST_F(AimingTest, ThePreviewLeavesRingsOfAbilitiesAndTheBattlesChanceAlone) {
    Face("morwen", true);
    auto& moonfall = const_cast<AbilityData&>(*Leader().EpicAbility->Data());
    // The ability now picks one target at random and, at its end, uses itself again. A preview
    // that followed this chain without a stop would never finish, and one that drew from the
    // shared generator would change the battle.
    AbilityTargeting& targeting = *moonfall._abilityStartPayloads.front()._abilityTargeting;
    targeting._targetType = TargetingType::RandomTargetsInFilter;
    targeting._targetCount = 1;
    AbilityPayload& again = moonfall._abilityEndPayloads.emplace_back();
    again._abilityEffect = std::make_unique<EffectData>();
    again._abilityEffect->_effectType = EffectType::UseAbility;
    again._abilityEffect->_chainAbility = &moonfall;

    // This is a copy, not a reference. Both generators give the same next number only if nothing
    // was drawn from the shared one during the pull.
    Random before = Random::Default();
    Pull(PixelOf(EPIC_BUTTON), PixelOf(NEAR));
    EXPECT_FALSE(Marked().empty());
    EXPECT_EQ(Random::Default().NextDouble(), before.NextDouble());
    EXPECT_LT(glm::distance(PixelOf("_epicAbilityGroup/_dragIcon"), Finger), 1);
}
