#include "account/PrefsWrapper.h"
#include "battle_hud/panels/RaidWarningPanel.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "battle_hud/speech/SpeechBubblePanel.h"
#include "combat/movement/GroundPositionFocus.h"
#include "combat/visuals/CombatFeedback.h"
#include "engine/scene/Pattern.h"
#include "tests/battle_hud/HudTest.h"
#include "ui/UIManager.h"

struct BattleSpeechTest : HudTest {
    BattleSpeechTest()
        : Speech(ServiceLocator::Get<SpeechBubbleManager>()) {
        Speech->Initialize();
        Speech->OnConversationStart.AddListener([this](const auto& started) { Heard.push_back(started.Data); });
    }
    void StartAtTheBridge() { StartAtPeace("toll-bridge", {{"brannoc"}, {"isolde"}, {"corvin"}}); }
    std::vector<std::string> Possible(const char* battle) const {
        std::vector<std::string> ids;
        const auto units = Units->Units();
        for (const auto* one :
             Speech->GetPossibleConversations("CombatSpawn", Get<BattleData>(battle), nullptr, {units.begin(), units.end()}))
            ids.push_back(one->_guid);
        return ids;
    }

    SpeechBubbleManager* Speech;
    std::vector<const ConversationData*> Heard;
};

TEST_F(BattleSpeechTest, HeroesSpeakWhenItBeginsWhenOneFallsAndWhenTheyWin) {
    StartAtTheBridge();
    ASSERT_EQ(Heard.size(), 1u);
    EXPECT_EQ(Heard[0]->_guid, "bridge-toll");
    EXPECT_TRUE(Robot::Find("SpeechBubblePanel/_label"));
    EXPECT_FALSE(Possible("toll-bridge").empty());
    for (const char* bound : {"bridge-toll", "chapel-homecoming"})
        EXPECT_EQ(std::ranges::count(Possible("toll-bridge"), bound), 0) << bound;

    Speech->EndCurrentConversation();
    Enemies()[0]->Die();
    Units->PlayerUnits()[1]->Die();
    ASSERT_EQ(Heard.size(), 2u);
    EXPECT_EQ(Heard[1]->_dialogEvent, DialogEvent::CombatDeath);
    EXPECT_EQ(Speech->CurrentConversation()->CurrentSpeaker.Get(), Units->PlayerUnits()[1]);
    Speech->EndCurrentConversation();
    Battle->EndBattle();
    EXPECT_EQ(Heard.size(), 2u) << "it isn't won";
    Battle->BattleResult->Result = BattleProgressState::Star1;
    Battle->EndBattle();
    EXPECT_EQ(Heard.back()->_dialogEvent, DialogEvent::CombatVictory);
}

TEST_F(BattleSpeechTest, TheFallenHaveNothingMoreToSay) {
    StartAtTheBridge();
    Unit* fallen = Units->PlayerUnits()[0];
    fallen->Die();
    for (const char* occasion : {"CombatRoomClear", "CombatRestRoom", "CombatVictory"}) {
        EXPECT_TRUE(Speech->GetPossibleConversations(occasion, nullptr, nullptr, {fallen}).empty()) << occasion;
        EXPECT_FALSE(Speech->GetPossibleConversations(occasion, nullptr, nullptr, {Units->PlayerUnits()[1]}).empty()) << occasion;
    }
}

TEST_F(BattleSpeechTest, ABubbleGivesWayToAWarningWhileThatIsShown) {
    StartAtTheBridge();
    Speech->EndCurrentConversation();
    ServiceLocator::Get<UIManager>()->Get<SpeechBubblePanel>()->SpawnBubble(GroundPositionFocus::At({0, 9, 3}), "Up here!", 60);
    auto top = [] { return Robot::At("bubbleBackground").Place().Y; };
    Run(0.1f);
    const float before = top();
    ServiceLocator::Get<UIManager>()->Get<RaidWarningPanel>()->Show({}, "Duck!");
    Run(0.5f);
    const Rect warning = Robot::At("RaidWarningPanel/_label").Place();
    EXPECT_GE(top(), warning.Y + warning.Height);
    Run(4);
    EXPECT_NEAR(top(), before, 1);
}

TEST_F(BattleSpeechTest, ABubbleStandsBesideTheOpenMeter) {
    StartAtTheBridge();
    Speech->EndCurrentConversation();
    ServiceLocator::Get<UIManager>()->Get<SpeechBubblePanel>()->SpawnBubble(GroundPositionFocus::At({-30, 0, 3}), "Here!", 60);
    Robot::Tap("RaidTrackerPanel/_toggleOnOff");
    Run(1);
    const Rect meter = Robot::At("RaidTrackerPanel/_trackers").Owner().Parent()->Get<Widget>()->Place();
    EXPECT_GT(Robot::At("bubbleBackground").Place().X, meter.X + meter.Width - 1);
}

TEST_F(BattleSpeechTest, APlayerMaySilenceThem) {
    ServiceLocator::Get<AccountManager>()->UserPrefs()->HideCombatSpeechBubbles = true;
    StartAtTheBridge();
    ServiceLocator::Get<CombatFeedback>()->OnConversation.Invoke("CombatVictory", nullptr);
    EXPECT_TRUE(Heard.empty());
    ServiceLocator::Get<AccountManager>()->UserPrefs()->HideCombatSpeechBubbles = false;
    ServiceLocator::Get<CombatFeedback>()->OnConversation.Invoke("CombatVictory", nullptr);
    EXPECT_EQ(Heard.size(), 1u);
}

TEST_F(BattleSpeechTest, ASceneGivesItsLinesInTheirTimeAndTheLeadersOnlyToSomebodyWhoShoots) {
    Templates::Add("world/Narrated.xml", R"(<Node class="EncounterParameterFirstTimeNarrative" _encounterParameter="intro">
        <Record id="_speechBubbles" Dialog="Onward" StartTime="1" LeaderCharacter="yes"/>
        <Record id="_speechBubbles" Dialog="Must we?" StartTime="5"/></Node>)");
    auto said = [] { return Robot::Find("SpeechBubblePanel/_label") ? TextAt("SpeechBubblePanel/_label") : ""; };
    for (auto [second, leadersLine] : {std::pair{"corvin", "Onward"}, {"durgan", ""}}) {
        StartAtPeace("toll-bridge", {{"brannoc"}, {second}});
        Speech->EndCurrentConversation();
        Templates::Instantiate("Narrated", nullptr);
        Run(1.5f);
        Encounters->UpdateParameter("intro", 1);
        Run(0.8f);
        EXPECT_EQ(said(), "");
        Run(1);
        EXPECT_EQ(said(), leadersLine);
        Run(4);
        EXPECT_EQ(said(), "Must we?");
    }
}
