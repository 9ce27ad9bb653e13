#include "battle/encounters/EncounterManager.h"
#include "core/services/SceneObjectUtility.h"
#include "engine/animation/Animator.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Pattern.h"
#include "tests/combat/BattleTest.h"

struct EncounterParameterListenerTest : BattleTest {
    EncounterParameterListenerTest() { Begin(); }
    Object& Place(const std::string& xml) {
        const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name() + std::to_string(_placed++);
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
    Set(4, 0.5f);
    EXPECT_EQ(animator->GetFloat("Level"), 0);
    Set(-2, 0.6f);
    EXPECT_EQ(animator->GetFloat("Level"), -2);
}

TEST_F(EncounterParameterListenerTest, TheLastColourThatTheValueReachesIsFadedTo) {
    const auto* lamp =
        Place(R"(<Node class="EncounterParameterMaterialColorLerp" _encounterParameter="lever"><Shape form="box" color="bone"/>
        <Record id="_colorBounds" Value="0" Color="#000000"/><Record id="_colorBounds" Value="5" Color="#FF0000"/>
        <Record id="_colorBounds" Value="3" Color="#0000FF"/></Node>)")
            .Get<Renderer>();
    Run(1.1f);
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
    Hero("aurelia", {4, 0, 0});
    Run(6);
    EXPECT_LT(fallen->DistanceToPosition({4, 0, 2}), 0.1f);
    EXPECT_LT(far->DistanceToPosition({4, 0, 0}), 3);
}
