/*
 * Plays short battle scenes inside a running fight and checks when they begin, when they end and
 * what they leave on screen. Place builds a sequence from an inline template and Play also begins
 * it; Run then moves the fight on in fixed steps. A completed sequence raises Completed, so the
 * tests can tell that it ended and that it did so once. The units' cinematic state, the letterbox,
 * the combat HUD and the active camera show the rest.
 */
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/encounters/Encounter.h"
#include "battle_hud/input/BattleInputManager.h"
#include "battle_hud/speech/NarrativeBoxOverlayPanel.h"
#include "combat/ai/Squad.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/canvas/Robot.h"
#include "engine/scene/Pattern.h"
#include "model/story/TutorialData.h"
#include "tests/battle/session/FightTest.h"
#include "tutorials/StoryDialogWindow.h"
#include "ui/UIManager.h"

struct CinematicBattleSequenceTest : FightTest {
    int Completed = 0;

    CinematicBattleSequenceTest() {
        ServiceLocator::Get<UIManager>()->InstantiatePanels();
        Begin(ParamsOf("toll-bridge"));
        Run(0.5f);
    }
    CinematicBattleSequence& Place(const std::string& name, const std::string& fields, const std::string& camera = "") {
        // A template is added only once per name, so a second call with the same name reuses the
        // first fields and camera.
        if (!Templates::Contains(name))
            Templates::Add("world/" + name + ".xml", R"(<Node class="CinematicBattleSequence" BattleSequenceType="Encounter" )" +
                                                         fields + R"(><BattleShot id="_camera" )" + camera + "/></Node>");
        auto* sequence = Templates::Instantiate(name, nullptr)->Get<CinematicBattleSequence>();
        sequence->OnCinematicComplete.AddListener([this] { Completed++; });
        return *sequence;
    }
    CinematicBattleSequence& Play(const std::string& name, const std::string& fields, const std::string& camera = "") {
        CinematicBattleSequence& sequence = Place(name, fields, camera);
        sequence.BeginSequence();
        return sequence;
    }
    void Run(float seconds) {
        // Rounded, because a quotient that lands just under a whole number would lose a step if it
        // were cut off.
        for (int i = 0; i < RoundToInt(seconds / STEP); i++)
            Step();
    }
    bool IsActing() const { return Units->PlayerUnits()[0]->IsCinematic(); }
    static const CameraBrain& Brain() { return *SceneObjectUtility::FindObjectOfType<CameraBrain>(); }
};

TEST_F(CinematicBattleSequenceTest, ItLastsItsTimeAndTheBlendBack) {
    Play("TimedScene", R"(_duration="2")");
    // The 2 seconds are over by 2.9, but the camera is still blending back, and the scene counts
    // as complete only after that. The bars may take a little longer to go.
    Run(2.9f);
    EXPECT_TRUE(IsActing());
    EXPECT_TRUE(Robot::Find("LetterBoxPanel"));
    EXPECT_EQ(Completed, 0);
    Run(0.5f);
    EXPECT_FALSE(IsActing());
    EXPECT_EQ(Completed, 1);
    Run(1);
    EXPECT_FALSE(Robot::Find("LetterBoxPanel"));
}

TEST_F(CinematicBattleSequenceTest, SkippingCutsBackWhetherTheCameraHasArrivedOrNot) {
    const VirtualCamera* usual = Brain().ActiveVirtualCamera();
    // With a blend of 1.4 seconds the first skip comes while the camera is under way and the
    // second after it has arrived.
    for (float after : {0.6f, 1.5f}) {
        Play("SkippedScene", "", R"(_blendTime="1.4")");
        Run(after);
        Robot::Tap("LetterBoxPanel/SkipButton");  // in that frame already
        EXPECT_EQ(std::exchange(Completed, 0), 1) << after;
        EXPECT_FALSE(Brain().IsBlending());
        EXPECT_EQ(Brain().ActiveVirtualCamera(), usual);
        Run(1);
    }
}

TEST_F(CinematicBattleSequenceTest, OneWithoutATimeWaitsToBeEndedAndNoBlendIsWaitedForInVain) {
    CinematicBattleSequence& sequence = Play("HiddenScene", R"(_duration="0" _allowSkip="no")", R"(hidden="yes")");
    // Skipping is not allowed here, so this call must do nothing, and with a duration of 0 the
    // scene waits for EndSequence. The hidden camera leaves no blend to wait for, so 0.1 seconds
    // are enough.
    sequence.OnSkip();
    Run(1);
    EXPECT_EQ(Completed, 0);
    sequence.EndSequence();
    Run(0.1f);
    EXPECT_EQ(Completed, 1);
    sequence.EndSequence();
    Run(0.1f);
    EXPECT_EQ(Completed, 1);
}

TEST_F(CinematicBattleSequenceTest, AVictoryKeepsItsCameraAndItsPosesAndEndsOnce) {
    CinematicBattleSequence* victory = Battle->CinematicSequence(CinematicBattleSequenceType::Victory);
    victory->OnCinematicComplete.AddListener([this] { Completed++; });
    victory->BeginSequence();
    Run(2.6f);
    victory->OnSkip();
    EXPECT_EQ(Completed, 1);
    // Even when it is complete, a victory hands neither the units nor the camera back.
    EXPECT_TRUE(IsActing());
    EXPECT_TRUE(Brain().ActiveVirtualCamera()->Owner().IsInside(victory->Owner()));
}

TEST_F(CinematicBattleSequenceTest, OneIsNotSlowedByASelectionAndTheBarsStayForTheLastOfTwo) {
    auto* hand = ServiceLocator::Get<BattleInputManager>();
    hand->SelectSquad(Units->PlayerUnits()[0]->Squad());
    Play("LongScene", R"(_duration="3")");
    EXPECT_FALSE(hand->SelectedSquad());
    EXPECT_EQ(Time::Scale(), 1);
    Play("ShortScene", R"(_duration="0.5")");
    // The short scene has ended, but the long one still holds the bars and keeps the HUD away.
    Run(1.7f);
    EXPECT_EQ(Completed, 1);
    EXPECT_TRUE(Robot::Find("LetterBoxPanel"));
    EXPECT_FALSE(Robot::Find("CombatHudPanel"));
    Run(3);
    EXPECT_EQ(Completed, 2);
    EXPECT_FALSE(Robot::Find("LetterBoxPanel"));
    EXPECT_TRUE(Robot::Find("CombatHudPanel"));
}

TEST_F(CinematicBattleSequenceTest, ABattleThatIsLeftTakesItsPanelsAlong) {
    Play("LastScene", "");
    ServiceLocator::Get<UIManager>()->Open<NarrativeBoxOverlayPanel>();
    Run(0.5f);
    // The test does not end the scene itself; leaving the battle has to take both panels away.
    Encounters->ForceEndCombat(false, false);
    Finish();
    Run(1);
    EXPECT_FALSE(Robot::Find("LetterBoxPanel"));
    EXPECT_FALSE(Robot::Find("NarrativeBoxOverlayPanel"));
}

TEST_F(CinematicBattleSequenceTest, AnEncounterBeginsTheOneThatItNames) {
    Place("OtherScene", R"(_sequenceId="other" _parameterName="wrong")");
    Place("CuedScene", R"(_sequenceId="ambush" _parameterName="Horn" _parameterValue="3" _duration="1")");
    EncounterData script;
    auto& actions = script._triggeredEvents.emplace_back()._actions.list;
    // The id that no scene has must be passed over without stopping the action after it.
    for (const char* id : {"unknown", "ambush"}) {
        actions.emplace_back()._actionType = EncounterActionType::CinematicSequence;
        actions.back()._cinematicSequenceId = id;
    }
    // The encounter is given a pointer to this local script, so the fight is finished before the
    // test returns.
    const auto encounter = Encounters->EnqueueEncounter(&script, nullptr, 1, {});
    WinUntil([&] { return Encounters->CurrentEncounter() == encounter.get(); });
    Run(0.5f);
    EXPECT_TRUE(IsActing());
    EXPECT_FALSE(Robot::Find("CombatHudPanel"));
    // Horn is found under horn, so case is ignored. OtherScene never began, so its parameter reads
    // 0.
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("horn"), 3);
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("wrong"), 0);
    Run(2);
    EXPECT_EQ(Completed, 1);
    EXPECT_TRUE(Robot::Find("CombatHudPanel"));
    Encounters->ForceEndCombat(false, false);
    Finish();
}

TEST_F(CinematicBattleSequenceTest, OneThatLeadsIntoAStoryLastsUntilThatIsConfirmed) {
    CinematicBattleSequence& sequence = Play("StoryScene", R"(_duration="0")");
    auto* window = ServiceLocator::Get<UIManager>()->Open<StoryDialogWindow>();
    // Links the window to the waiting scene, so that confirming the story can end it.
    window->Sequence = &sequence;
    window->Init(Get<TutorialData>("welcome"));
    Run(2);
    EXPECT_EQ(Completed, 0);
    window->OnEndStoryWindow();
    Run(2);
    EXPECT_EQ(Completed, 1);
    EXPECT_FALSE(IsActing());
}
