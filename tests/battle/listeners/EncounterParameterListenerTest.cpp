/*
 * Exercises scene components that answer to encounter parameters, mostly to one called lever, plus
 * a look-at point and a waiting zone that follow the battle itself. A test builds its component
 * from an XML snippet, changes the parameter or the encounter, lets battle time pass and reads the
 * door, animator, clip, lamp, camera or wall that the component governs. Delays are checked by
 * splitting the time over several calls, so the seconds passed along add up within a test.
 */
#include "battle/cameras/SmoothPathLookAtTarget.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "battle/encounters/EncounterManager.h"
#include "combat/abilities/HazardManager.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Pattern.h"
#include "model/abilities/HazardData.h"
#include "model/battle/BattleData.h"
#include "services/SceneObjectUtility.h"
#include "services/ServiceLocator.h"
#include "tests/combat/BattleTest.h"

// The battle begins in the constructor, so a test can place objects into a running encounter at
// once. The two hazards differ only in id and tag, which shows what a filter by tag picks out.
struct EncounterParameterListenerTest : BattleTest {
    EncounterParameterListenerTest()
        : BattleTest(R"([{"HazardData": "hot-ground", "_radius": 1, "_duration": 9, "_tags": ["fire"]},
                         {"HazardData": "puddle", "_radius": 1, "_duration": 9, "_tags": ["water"]}])") {
        Begin();
    }
    Object& Place(const std::string& xml) {
        const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name() + std::to_string(_placed++);
        // The counter starts at 0 with each fixture, so a test that is repeated in one process
        // asks for the same names again. A name that is already known is not added twice, and this
        // relies on a test placing its snippets in the same order every time.
        if (!Templates::Contains(name))
            Templates::Add("world/" + name + ".xml", xml);
        return *Templates::Instantiate(name, nullptr);
    }
    void Set(int value, float thenSeconds = 0.1f) {
        Encounters->UpdateParameter("lever", value);
        Run(thenSeconds);
    }
    int _placed = 0;
};

TEST_F(EncounterParameterListenerTest, EveryNewValueIsHeldAgainstTheThreshold) {
    // With a threshold of 2 the boundary value itself fails both GreaterThan and LessThan, so
    // these two are strict. The snippet says LEVER and Set says lever: names match whatever their
    // case.
    for (auto [type, met, notMet] : {std::tuple("GreaterThan", 3, 2), {"LessThan", 1, 2}, {"EqualTo", 2, 3}}) {
        Object& door =
            *Place(std::string(
                       R"(<Node class="EncounterParameterObjectEnabler" _encounterParameter="LEVER" Threshold="2" Type=")") +
                   type + R"("><Node id="_objects"/></Node>)")
                 .Children()[0];
        Set(notMet);
        EXPECT_FALSE(door.ActiveSelf()) << type;
        Set(met);
        EXPECT_TRUE(door.ActiveSelf()) << type;
        // The door is shut by hand while the lever still meets the condition. Had a change of
        // another parameter led to a new evaluation, the door would open again.
        door.SetActive(false);
        Encounters->UpdateParameter("other", met);
        EXPECT_FALSE(door.ActiveSelf()) << type;
    }
}

TEST_F(EncounterParameterListenerTest, AnAnimatorGetsTheValueThatHoldsWhenTheDelayEnds) {
    const auto* animator =
        Place(R"(<Node class="EncounterParameterAnimatorParameterSetter" _encounterParameter="lever" _parameterName="Level"
        _startDelayMin="1" _startDelayMax="1"><Node id="_animators" class="Animator"/></Node>)")
            .GetInChildren<Animator>();
    // The first change starts a delay of one second. The second comes at 0.5 s and the check at
    // 1.1 s, where -2 has arrived: the value is read when the delay ends, and the second change
    // did not start the wait afresh, or it would last until 1.5 s.
    Set(4, 0.5f);
    EXPECT_EQ(animator->GetFloat("Level"), 0);
    Set(-2, 0.6f);
    EXPECT_EQ(animator->GetFloat("Level"), -2);
}

TEST_F(EncounterParameterListenerTest, AClipIsPlayedAfterItsDelayIfTheConditionStillHolds) {
    const auto* player =
        Place(R"(<Node class="EncounterParameterPlayAnimationClip" _encounterParameter="lever" _animationName="erupt"
        _startDelayMin="1" _startDelayMax="1"><Node id="_animation" clip="gate-up"/></Node>)")
            .GetInChildren<ClipPlayer>();
    // The delay runs out at 1 s, but the value has been back at 0 since 0.5 s, so at 1.2 s nothing
    // may play.
    Set(1, 0.5f);
    Set(0, 0.7f);
    EXPECT_FALSE(player->IsPlaying());
    // One second of the 1.8 goes to the delay, which leaves the clip 0.8 s into its length of 1.1
    // s and therefore still playing.
    Set(1, 1.8f);
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_FLOAT_EQ(player->Length(), 1.1f);
}

TEST_F(EncounterParameterListenerTest, OnlyHazardsWithOneOfTheTagsEnd) {
    Place(R"(<Node class="EncounterParameterEndHazards" _encounterParameter="lever" _tags="fire"/>)");
    for (const char* hazard : {"hot-ground", "puddle", "hot-ground"})
        Encounters->SpawnHazard("enemy", Get<HazardData>(hazard));
    const auto* hazards = ServiceLocator::Get<HazardManager>();
    // A value that does not meet the condition must leave all three hazards alone. The 1 that
    // follows ends both with the fire tag and spares the puddle.
    Set(0);
    EXPECT_EQ(hazards->ActiveHazards().size(), 3u);
    Set(1);
    EXPECT_EQ(hazards->ActiveHazards().size(), 1u);
    EXPECT_EQ(hazards->GetHazardsByTag("water").size(), 1u);
}

TEST_F(EncounterParameterListenerTest, ALookAtPointKeepsToThePathOfTheRoomWhoseTurnItIs) {
    auto* room =
        Place(R"(<Node class="DungeonSection"><Node class="SmoothPath"><Locator at="-9 0 -4"/><Locator at="9 0 -4"/></Node>
        <Node class="SmoothPath" tag="LookAtPath"><Locator at="-9 0 3"/><Locator at="9 0 3"/></Node></Node>)")
            .Get<DungeonSection>();
    const Object& target = Place(R"(<Node class="SmoothPathLookAtTarget"/>)");
    target.Get<SmoothPathLookAtTarget>()->ReferencePoint = &Place(R"(<Node at="2 0 0"/>)");
    // The room's encounter waits behind the current one, so the first pass of the loop ends that
    // one and brings the room's turn. The target then goes to x = 2 on the path tagged LookAtPath,
    // at z = 3, and not to the untagged path at z = -4. The second pass ends the room's encounter
    // as well, and the target falls back to the reference point itself.
    Encounters->EnqueueEncounter(&Encounters->BattleData()->_encounters.front(), room, 1, {});
    for (Vec3 expected : {Vec3(2, 0, 3), Vec3(2, 0, 0)}) {
        Encounters->CurrentEncounter()->EndEncounter();
        Run(0.1f);
        EXPECT_LT(glm::distance(target.Position(), expected), 0.1f);
    }
}

TEST_F(EncounterParameterListenerTest, TheLastColourThatTheValueReachesIsFadedTo) {
    const auto* lamp =
        Place(R"(<Node class="EncounterParameterMaterialColorLerp" _encounterParameter="lever"><Shape form="box" color="bone"/>
        <Record id="_colorBounds" Value="0" Color="#000000"/><Record id="_colorBounds" Value="5" Color="#FF0000"/>
        <Record id="_colorBounds" Value="3" Color="#0000FF"/></Node>)")
            .Get<Renderer>();
    // Lets the fade to the black of value 0 finish, so that the next one starts from a known
    // colour.
    Run(1.1f);
    // A value of 6 reaches all three bounds. The last in the list wins, which is the blue of 3 and
    // not the red of the higher 5. Half a second into a fade of one second from black gives a blue
    // of 0.5.
    Set(6, 0.5f);
    EXPECT_LT(glm::distance(lamp->Value(MaterialProperty::_Color), Vec4(0, 0, 0.5f, 1)), 0.01f);
}

TEST_F(EncounterParameterListenerTest, ACameraTakesOverUntilTheEncounterEnds) {
    const auto* own =
        Place(R"(<Node class="EncounterParameterChangeCamera" _encounterParameter="lever" _resetOnEncounterEnd="yes">
        <BattleView id="_camera" _priority="9"/></Node>)")
            .GetInChildren<VirtualCamera>();
    const auto* brain = SceneObjectUtility::FindObjectOfType<CameraBrain>();
    Set(0);
    EXPECT_NE(brain->ActiveVirtualCamera(), own);
    Set(1);
    EXPECT_EQ(brain->ActiveVirtualCamera(), own);
    // The lever still stands at 1, so it is the end of the encounter that gives the camera back,
    // not the condition.
    Encounters->ForceEndCombat(false, false);
    Run(0.1f);
    EXPECT_NE(brain->ActiveVirtualCamera(), own);
}

TEST_F(EncounterParameterListenerTest, ABoundaryThatOpensAgainForgetsThatItWasAboutToClose) {
    for (std::string opens : {"yes", "no"}) {
        const Object& wall =
            *Place(R"(<Node class="EncounterParameterRoomBoundary" _encounterParameter="lever" _delay="2" _turnOffWhenFalse=")" +
                   opens + R"("><Node id="_obstacles"/></Node>)")
                 .Children()[0];
        // One second of the two has passed when the value falls back to 0, and the check comes at
        // 2.2 s, after the wall was due. With yes the closing has been forgotten and the wall
        // stays away; with no it closes all the same.
        Set(1, 1);
        EXPECT_FALSE(wall.ActiveSelf());
        Set(0, 1.2f);
        EXPECT_EQ(wall.ActiveSelf(), opens == "no");
    }
}

TEST_F(EncounterParameterListenerTest, AWaitingPointGathersTheSquadsAndTheirFallen) {
    Place(R"(<Node class="TriggerVolumeWaitForSquadZone" at="4 0 0" _teleportCorpses="yes" _waitForUserInput="yes">
        <Node id="_collider" class="BoxCollider" _size="3 3 3" _isTrigger="yes"/><Locator id="_corpseTeleportLocation" at="0 0 2"/></Node>)");
    Unit *fallen = Hero("corvin", {-5, 0, 2}), *far = Hero("isolde", {-5, 0, 0});
    fallen->Die();
    // She is placed inside the trigger box, which has the zone gather the others. The dead hero
    // ends up at the zone's position plus the corpse locator's offset, (4, 0, 0) + (0, 0, 2),
    // while the living one has 9 metres to go and need only come within 3.
    Hero("aurelia", {4, 0, 0});
    Run(6);
    EXPECT_LT(fallen->DistanceToPosition({4, 0, 2}), 0.1f);
    EXPECT_LT(far->DistanceToPosition({4, 0, 0}), 3);
}
