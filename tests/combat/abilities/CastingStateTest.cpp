/*
 * Drives a unit's CastingState from entering a cast to its end and checks timing, damage, aiming,
 * interruption, mana and ground warnings. The fixture loads its own ability records and places a
 * caster and a foe. A test then enters a cast, advances time in steps of 0.125 s and reads the
 * phase, the payload timeline and the hit points lost. Records and stats are changed in place, so
 * it matters whether a change stands before or after a Cast.
 */
#include "combat/ai/Squad.h"
#include "combat/ai/UnitStrategyDriver.h"
#include "combat/effects/Buff.h"
#include "combat/effects/BuffSimulation.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/visuals/UnitPostRender.h"
#include "engine/base/Ground.h"
#include "engine/render/World.h"
#include "model/abilities/BuffData.h"
#include "model/pvp/PvPGlobalsData.h"
#include "tests/combat/abilities/PracticeGround.h"

using Phase = CastingState::Phase;

struct CastingStateTest : PracticeGround {
    // The amounts in "drum" differ by powers of ten, so a loss tells which payloads landed: 121 is
    // one start (100), two ticks (10 each) and one end (1). Its end payload has a negative delay,
    // counted back from the end of the duration: 2 - 0.25 = 1.75.
    CastingStateTest()
        : PracticeGround(R"(
    {"AbilityData": "drum", "_aimTargetCount": 1, "_targetRequirements": FOES, "_castTime": 0.5, "_abilityDuration": 2,
      "_cooldown": 9, "_manaCost": 3, "_abilityStartPayloads": [{"_deliveryDelaySeconds": 0.5, "_abilityEffect": HURT(100)}],
      "_abilityTickPayloads": [{"_abilityEffect": HURT(10)}],
      "_abilityEndPayloads": [{"_deliveryDelaySeconds": -0.25, "_abilityEffect": HURT(1)}]},
    {"AbilityData": "mistimed", "_abilityDuration": 0.5,
      "_abilityStartPayloads": [{"_deliveryDelaySeconds": 0.75, "_abilityEffect": HURT(1)}],
      "_abilityTickPayloads": [{"_abilityEffect": HURT(1)}],
      "_abilityEndPayloads": [{"_deliveryDelaySeconds": 0.25, "_abilityEffect": HURT(1)}]},
    {"AbilityData": "last-breath", "_abilityPrecastPayloads": [{"_abilityEffect": HURT(7)}], "_abilityStartPayloads": [
      {"_abilityEffect": HURT(99999), "_additionalTargeting": true, "_abilityTargeting": {"_targetType": "Self"}},
      {"_abilityEffect": HURT(100)}]},
    {"AbilityData": "ill-made", "_abilityDuration": 1, "_cooldown": 9, "_abilityPrecastPayloads": [{"_abilityEffect": HURT(7)}],
      "_abilityStartPayloads": [{"_abilityEffect": HURT(1)}, {"_abilityEffect": HURT(10)}]},
    {"AbilityData": "one-two", "_castTime": 0.5, "_abilityDuration": 2, "_abilityStartPayloads": [
      {"_deliveryDelaySeconds": 0.25, "_abilityEffect": {"_effectType": "Nothing"}},
      {"_deliveryDelaySeconds": 0.5, "_abilityEffect": HURT(1), "_additionalTargeting": true, "_abilityTargeting":
        {"_targetType": "GroundPosFromSelf", "_shape": "Rectangle", "_abilityRange": 5, "_width": 2, "_tellRenderType": "Default"}},
      {"_deliveryDelaySeconds": 0.5, "_abilityEffect": HURT(1), "_additionalTargeting": true, "_abilityTargeting":
        {"_targetType": "GroundPosFromSelf", "_shape": "Cone", "_abilityRange": 3, "_forwardAngleOffset": 180,
          "_tellRenderType": "Warning"}},
      {"_deliveryDelaySeconds": 1, "_abilityEffect": {"_effectType": "Projectile", "_projectiles": ["boulder"]}}]},
    {"ProjectileData": "boulder", "_speed": 9, "_overrideScale": true, "_scale": 2, "_payloads": [
      {"_abilityEffect": HURT(1), "_additionalTargeting": true, "_abilityTargeting": {"_targetType": "GroundPosFromTarget",
        "_shape": "Cone", "_coneAngle": 360, "_abilityRange": 1, "_tellRenderType": "Warning"}}]})") {}

    // The foe stands on the x axis, the way posts look, so a cast at it needs no turn and its cast
    // time runs from the first tick. Caster must be declared before State, which is initialised
    // from it.
    Unit *Caster = Post({0, 0, 0}, true), *Foe = Post({3, 0, 0});
    CastingState& State = *Caster->CastingState();
    // Refers to the loaded record itself, so a changed field also reaches a cast that is already
    // running.
    AbilityData& Drum = *Get<AbilityData>("drum");

    // Times count from the end of the cast time, not from the moment the cast is entered.
    std::vector<float> Times() const {
        std::vector<float> times;
        for (const CastingState::PayloadBlob& delivery : State.PayloadTimeline())
            times.push_back(delivery.ExecutionTime);
        return times;
    }
    // Scales the maximum and fills the stat up to it; a factor of 0 leaves both at zero.
    void MultiplyStat(StatType stat, int factor) { SetStat(Caster, stat, Caster->Stats.Max(stat) * factor); }
};

TEST_F(CastingStateTest, DeliversAlongItsTimelineAndPaysAtTheEnd) {
    SetStat(Caster, StatType::ManaPoints, 10);
    auto command = Cast(Caster, "drum", {Foe});
    EXPECT_EQ(Times(), (std::vector<float>{0.5f, 1, 1.75f, 2}));
    // Three ticks are 0.375 s of the 0.5 s cast time, so 0.125 / 0.5 = 0.25 is left.
    Ticks(3);
    EXPECT_EQ(State.NormalizedCastTimeRemaining(), 0.25f);
    Ticks(1);
    EXPECT_EQ(State.CurrentPhase(), Phase::ExecutingPayloads);
    // Ticks are counted from the row before, losses from the start. The rows stop at 0.375, 0.5,
    // 1, 1.75 and 2 s, so the first one shows that nothing lands a tick early.
    for (auto [ticks, lost] : {std::pair(3, 0), {1, 100}, {4, 110}, {6, 111}, {2, 121}}) {
        Ticks(ticks);
        EXPECT_EQ(Lost(Foe), lost);
    }
    EXPECT_TRUE(command->Ability->IsAvailable() && !command->IsComplete) << "until the clock has passed the duration";
    Ticks(1);
    EXPECT_EQ(State.CurrentPhase(), Phase::None);
    EXPECT_TRUE(command->IsComplete && !command->IsCanceled);
    EXPECT_EQ(command->TargetsHit, std::vector<TargetRef>{Foe});
    // Still the full 9, because the cooldown starts in the very tick that completes the cast.
    EXPECT_EQ(command->Ability->AbilityInfo.CooldownRemaining, 9);
    EXPECT_EQ(Caster->Stats.Current(StatType::ManaPoints), 7);
    EXPECT_GT(Caster->GlobalAbilityCoolDown, 0);
}

TEST_F(CastingStateTest, GoesFasterWithSkillAndCastSpeed) {
    MultiplyStat(StatType::SkillSpeed, 2);
    MultiplyStat(StatType::CastSpeed, 4);
    Cast(Caster, "drum", {Foe});
    // Double skill speed halves every time on the timeline: 1.75 becomes 0.875. Cast speed leaves
    // these alone and shortens the cast time, 0.5 / 4 = 0.125, which is one tick.
    EXPECT_EQ(Times(), (std::vector<float>{0.25f, 0.5f, 0.875f, 1}));
    Ticks(1);
    EXPECT_EQ(State.CurrentPhase(), Phase::ExecutingPayloads);
    // Changed in the middle of the cast, so the speed has to be read as the clock runs. The 12
    // ticks would otherwise be 1.5 s, enough for the whole timeline.
    MultiplyStat(StatType::SkillSpeed, 0);
    Ticks(12);
    EXPECT_EQ(Lost(Foe), 0) << "the clock stands still";
}

TEST_F(CastingStateTest, GivesATargetChosenTwiceItsStartPayloadsTwice) {
    Unit* other = Post({3, 0, 2});
    Cast(Caster, "drum", {Foe, other, Foe});
    // The second choice of Foe adds one start delivery at 1.5, a second after the first. Ticks and
    // end get no entries of their own for it.
    EXPECT_EQ(Times(), (std::vector<float>{0.5f, 1, 1.5f, 1.75f, 2}));
    Ticks(24);
    // Twice 121: two starts make 200, two ticks that count double make 40, and an end that counts
    // double makes 2.
    EXPECT_EQ(Lost(Foe), 242);
    EXPECT_EQ(Lost(other), 121);
}

TEST_F(CastingStateTest, LeavesOutAndReportsPayloadsThatDoNotFit) {
    Cast(Caster, "mistimed", {Foe});
    EXPECT_TRUE(Times().empty());
    // The start payload is measured against the duration, the end payload against 0, since a
    // positive delay there would land after the ability is over.
    EXPECT_TRUE(TookError("mistimed on character post has a start payload that exceeds the ability duration and will not be "
                          "executed (0.75 > 0.5)"));
    EXPECT_TRUE(TookError("has a tick rate larger than the ability duration"));
    EXPECT_TRUE(TookError("has a end payload that exceeds the ability duration and will not be executed (0.25 > 0)"));

    // With no duration the start payload has no limit to exceed, so the one at 0.75 is kept. The
    // tick and end payloads are still refused.
    Get<AbilityData>("mistimed")->_abilityDuration = Get<AbilityData>("mistimed")->_tickRate = 0;
    Cast(Caster, "mistimed", {Foe});
    EXPECT_EQ(Times(), std::vector{0.75f});
    EXPECT_TRUE(TookError("must have a tick rate > 0") && TookError("has a end payload"));
}

TEST_F(CastingStateTest, TurnsTowardsItsAimFirst) {
    // Angle off the target, whether the unit is a character, and ticks spent turning. A character
    // turns 90 degrees in 6 ticks, another unit in 18. Half a degree needs no turn, and 101
    // degrees is done in one tick, so a wider angle does not always take longer.
    const std::tuple<float, bool, int> cases[] = {{0.5f, false, 0}, {90, true, 6}, {-90, false, 18}, {101, false, 1}};
    for (const auto& [degrees, isCharacter, turns] : cases) {
        Caster->IsCharacter = isCharacter;
        Caster->SetForward(TurnedAboutUp({1, 0, 0}, degrees));
        Cast(Caster, "drum", {Foe});
        int ticks = 0;
        for (; State.CurrentPhase() == Phase::Rotating; ticks++)
            Ticks(1);
        EXPECT_EQ(ticks, turns) << degrees;
        // The cast time is still whole: the tick that ends the turn takes nothing off it.
        EXPECT_EQ(State.CastTimeRemaining(), 0.5f);
    }
}

TEST_F(CastingStateTest, AimsWhereItsTargetStoodUnlessItTracksIt) {
    Cast(Caster, "drum", {Foe});
    Move(Foe, {0, 0, 3});
    Ticks(1);
    // By default the position is fixed when the cast is entered, so the foe's move to z = 3 is not
    // followed.
    EXPECT_EQ(State.GetTargetPosition(), Vec3(3, 0, 0));

    Drum._lockTargetPositionAtStart = false;
    Drum._facing = FacingType::TrackTarget;
    Cast(Caster, "drum", {Foe});
    Move(Foe, {0, 0, -2});
    Ticks(1);
    EXPECT_EQ(State.GetTargetPosition(), Vec3(0, 0, -2));
    // One tick is enough to face the new place, although the foe stood on the opposite side when
    // the cast was entered.
    EXPECT_TRUE(IsNear(Caster->Forward(), {0, 0, -1}));

    Drum._facing = FacingType::FixedAngle;
    // Builds the command by hand with an empty target list, because Cast leaves the targets unset
    // when it is given none. The error is logged, yet one aim position remains: a unit from the
    // caster along z, opposite to where it has just been looking.
    State.EnterCastingState(std::make_shared<AbilityCommand>(State.Ability(), std::vector<TargetRef>()));
    EXPECT_TRUE(TookError("Can't cast ability command drum targets not set"));
    EXPECT_EQ(State.GetTargetPositions(), std::vector{Vec3(0, 0, 1)});
}

TEST_F(CastingStateTest, CountsAsDoneOnlyIfSomethingWasApplied) {
    auto early = Cast(Caster, "drum", {Foe});
    Ticks(2);
    // The foe dies 0.25 s into the cast time, before any payload is due. The next tick cancels the
    // cast, and neither the ability nor the unit goes on cooldown.
    Foe->HitPointsStat()->SetCurrent(0);
    Ticks(1);
    EXPECT_TRUE(early->IsCanceled && early->Ability->IsAvailable());
    EXPECT_EQ(Caster->GlobalAbilityCoolDown, 0);

    Foe = Post({2, 0, 0});
    auto late = Cast(Caster, "drum", {Foe});
    // Ten ticks are 0.5 s of cast time and 0.75 s of execution, so the start payload due at 0.5
    // has landed. That is why this canceled cast still costs its cooldown.
    Ticks(10);
    late->IsCanceled = true;
    Caster->StateMachine->ChangeToSearching();
    EXPECT_TRUE(State.Canceled());
    EXPECT_FALSE(late->Ability->IsAvailable());

    // A cast speed of 0 gets the cast refused. The late cast did apply something, and that must
    // not carry over and put this ability on cooldown.
    MultiplyStat(StatType::CastSpeed, 0);
    auto refused = Cast(Caster, "drum", {Foe});
    EXPECT_TRUE(refused->IsCanceled && refused->Ability->IsAvailable()) << "whatever the cast before it did";
}

TEST_F(CastingStateTest, ResistsInterruptionsByPhaseAndRecord) {
    // Spells the sources that may interrupt now, in the fixed order o, s, p, a, h; a missing
    // letter is a source that is resisted.
    auto giving = [&] {
        std::string to;
        using enum InterruptSource;
        for (auto [source, letter] :
             {std::pair(Other, 'o'), {Stun, 's'}, {PlayerInput, 'p'}, {selfAI, 'a'}, {PlayerInputHighPri, 'h'}})
            if (State.CanBeInterrupted(source))
                to += letter;
        return to;
    };
    Cast(Caster, "drum", {Foe});
    Drum._isSelfCancelable = false;
    EXPECT_EQ(giving(), "osph");
    // Eight ticks bring the clock to 0.5, where the start payload lands. Other sources can no
    // longer interrupt, though they could during the cast time.
    Ticks(8);
    EXPECT_EQ(giving(), "sph");
    Drum._isInterruptable = Drum._isInterruptableByPlayerCommands = false;
    EXPECT_EQ(giving(), "h");
    // One tick beyond the start payload the cast gives way to every source, even with the record's
    // flags switched off.
    Ticks(1);
    EXPECT_EQ(giving(), "ospah");
    Drum._isSelfCancelable = true;
    Cast(Caster, "drum", {Foe});
    // Back in the cast time the flags count again: only the unit's own AI and high-priority player
    // input get through.
    EXPECT_EQ(giving(), "ah");
}

TEST_F(CastingStateTest, StopsDeliveringWhenAPayloadEndsIt) {
    Cast(Caster, "last-breath", {Foe});
    // The precast payload lands as the cast is entered, before any tick.
    EXPECT_EQ(Lost(Foe), 7);
    Ticks(4);
    EXPECT_FALSE(Caster->IsAlive());
    // The first start payload kills the caster, so the second, due at the same moment, must not
    // follow: the loss stays at 7 rather than 107.
    EXPECT_EQ(Lost(Foe), 7);
    EXPECT_FALSE(State.Command());
}

TEST_F(CastingStateTest, GoesOnAfterAPayloadThatFails) {
    // Forces in a value after loading so that building or applying this effect throws. The other
    // start payload has the same delay and must still arrive: 7 + 10 = 17, without the 1.
    Get<AbilityData>("ill-made")->_abilityStartPayloads[0]._abilityEffect->_effectType = EffectType(99);
    Cast(Caster, "ill-made", {Foe});
    Ticks(10);
    EXPECT_EQ(Lost(Foe), 17);
    EXPECT_EQ(State.CurrentPhase(), Phase::None);
    EXPECT_EQ(LoggedErrors().size(), 1u) << "it is delivered once";
    EXPECT_TRUE(TookError("Exception in"));
}

TEST_F(CastingStateTest, AStunnedUnitIsNotEvenAskedByAnEncounter) {
    Preload(Get<BuffData>("stunned"));
    Caster->Buffs->TryAddBuff(std::make_shared<Buff>(EffectContext{.Target = Caster}, *Get<BuffData>("stunned")));
    Caster->AttemptAbility(Get<AbilityData>("ill-made"));
    Ticks(4);
    // Even the precast payload's 7 is missing, which would land on entering the cast, so no cast
    // was begun.
    EXPECT_EQ(Lost(Foe), 0);
    EXPECT_FALSE(Caster->StrategyDriver->CurrentCommand);
}

TEST_F(CastingStateTest, TakesTheSquadsManaAndMovesItsPrices) {
    PvPGlobalsData& arena = *Records->Get<PvPGlobalsData>();
    // Using a skill moves its own price by 4 and the squad's other prices by -3, but the delta
    // limits cut these to 2 and -1. So odo's goes from 3 to 5 and isolde's from 4 to 3.
    arena._onSkillActivateManaDeltaModifier = 4;
    arena._onOtherSkillActivateManaDeltaModifier = -3;
    arena._minSkillManaCostDelta = -1;
    arena._maxSkillManaCostDelta = 2;
    arena._minSkillManaCost = 1;
    arena._maxSkillManaCost = 8;
    const std::vector<Unit*> squad = HeroSquad({"odo", "isolde"});
    Unit *odo = Passive(squad[0]), *isolde = Passive(squad[1]);
    odo->Squad()->InitMana(10, 10, 0);
    auto command = Cast(odo, odo->ActiveAbility, {});
    command->FromPlayerSquadOrder = true;
    ASSERT_TRUE(RunUntil([&] { return command->IsComplete; }));
    // The price paid is the old one, 10 - 3 = 7; the rise counts from the next use.
    EXPECT_EQ(odo->Squad()->SquadManaCurrent(), 7);
    EXPECT_EQ(odo->ActiveAbility->SquadManaCost, 3 + 2);
    EXPECT_EQ(isolde->ActiveAbility->SquadManaCost, 4 - 1);
    EXPECT_EQ(odo->GlobalAbilityCoolDown, 0);

    arena._maxSkillManaCostDelta = 0;
    // A largest delta of 0 means no limit on the rise, or 9 would be held to the base price 5.
    // Only the overall maximum of 8 applies.
    EXPECT_EQ(CastingState::ClampPvpAbilityManaCost(9, arena, 5), 8);
    arena._minSkillManaCost = 9;
    // When the minimum lies above the maximum, the minimum wins.
    EXPECT_EQ(CastingState::ClampPvpAbilityManaCost(20, arena, 5), 9);
}

TEST_F(CastingStateTest, WarnsOfWhatLandsNext) {
    const std::vector<AbilityPayload>& payloads = Get<AbilityData>("one-two")->_abilityStartPayloads;
    // Each point is outside its shape by less than the unit radius of 0.5: the rectangle reaches 1
    // to the side, so 1.3 is within 1.5. The boulder's circle is 1 x 2 = 2 wide in radius, so 2.4
    // is within 2.5.
    const Vec3 ahead(2, 0, 1.3f), behind(-2, 0, 0), besideFoe(3, 0, 2.4f);
    Cast(Caster, "one-two", {Foe});
    // During the cast time the tells are those due at 0.5, although a delivery without any comes
    // before them at 0.25.
    EXPECT_EQ(State.CurrentlyRenderingTells(), (std::vector{&payloads[2], &payloads[1]})) << "warnings first";
    // With true as the last argument, a warning is left out while an ordinary tell is shown beside
    // it.
    EXPECT_TRUE(State.InZone(ahead, 0.5f, true) && State.InZone(behind, 0.5f, false));
    EXPECT_FALSE(State.InZone(behind, 0.5f, true) || State.InZone(besideFoe, 0.5f, false));
    // The clock is at 0.125 and the next delivery is the empty one at 0.25. Three ticks later
    // those at 0.5 have landed and the boulder at 1 is next.
    Ticks(5);
    EXPECT_FALSE(State.AnyRenderingTells()) << "the next delivery has none";
    Ticks(3);
    EXPECT_TRUE(State.InZone(besideFoe, 0.5f, true)) << "the boulder's, at its scale; a warning that stands alone counts";
    Caster->StateMachine->ChangeToSearching();
    EXPECT_FALSE(State.AnyRenderingTells());

    Get<AbilityData>("one-two")->_persistAllTells = true;
    Cast(Caster, "one-two", {Foe});
    EXPECT_EQ(State.CurrentlyRenderingTells().size(), 3u);
}

// Takes three vertices at a time and asks on which side of each edge the point lies. All left or
// all right means inside, so the winding does not matter; a point exactly on an edge is not
// covered.
static bool Covers(const World::Shapes& shapes, Vec3 point) {
    for (size_t i = 0; i < shapes.Triangles.size(); i += 3) {
        int left = 0, right = 0;
        for (size_t corner = 0; corner < 3; corner++) {
            const Vec3 from = shapes.Triangles[i + corner].Position, to = shapes.Triangles[i + (corner + 1) % 3].Position;
            const float side = glm::cross(Flat(to - from), Flat(point - from)).y;
            left += side > 0;
            right += side < 0;
        }
        if (left == 3 || right == 3)
            return true;
    }
    return false;
}

TEST_F(CastingStateTest, DrawsTheGroundThatIsHit) {
    // A slanted aim, so shapes drawn without the caster's rotation would not match the zones.
    Move(Foe, {2, 0, 1.5f});
    Caster->LookAt(Foe->Position());
    Get<AbilityData>("one-two")->_persistAllTells = true;
    Cast(Caster, "one-two", {Foe});
    World::Shapes shapes;
    World::OnPostRender.Invoke(shapes);
    int inside = 0;
    // The odd offsets keep grid points off the edges of the shapes, where drawing and zone test
    // could disagree by rounding.
    for (float x = -4.013f; x < 6; x += 0.31f)
        for (float z = -4.007f; z < 5; z += 0.31f) {
            inside += State.InZone({x, 0, z}, 0, false);
            EXPECT_EQ(Covers(shapes, {x, 0, z}), State.InZone({x, 0, z}, 0, false)) << x << " " << z;
        }
    // Keeps the comparison from passing merely because both sides are empty everywhere.
    EXPECT_GT(inside, 200);

    Caster->StateMachine->ChangeToSearching();
    World::Shapes afterwards;
    World::OnPostRender.Invoke(afterwards);
    EXPECT_TRUE(afterwards.Triangles.empty());
}
