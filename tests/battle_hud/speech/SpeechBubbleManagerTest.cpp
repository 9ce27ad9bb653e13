#include "battle_hud/speech/SpeechBubblePanel.h"
#include "combat/movement/UnitStateMachine.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/content/Content.h"
#include "engine/render/Figure.h"
#include "meta/events/ActiveEventBanner.h"
#include "meta/yard/MacroLocator.h"
#include "model/account/UserAccount.h"
#include "model/data/StaticDataCatalog.h"
#include "model/events/ScheduledEventData.h"
#include "model/globals/CombatGlobalsData.h"
#include "model/globals/GlobalsData.h"
#include "model/units/MacroStateAIData.h"
#include "tests/meta/yard/YardTest.h"

struct SpeechBubbleManagerTest : YardTest {
    void AddRecords(const char* json) {
        CatalogReader reader;
        reader.ReadFile("test.json", json);
        (*Records)->Populate(reader.Records());
    }
    Texts Bubbles() const { return TextsOf<SpeechBubblePanel>(); }
    static Texts IdsOf(const std::vector<const ConversationData*>& conversations) {
        Texts ids;
        for (const ConversationData* conversation : conversations)
            if (!conversation->_guid.starts_with("cry-"))  // the game's own
                ids.push_back(conversation->_guid);
        return ids;
    }
};

TEST_F(SpeechBubbleManagerTest, OnlyWhatThosePresentCanSpeakIsPossible) {
    AddRecords(R"([
      {"ConversationData": "anyone", "_dialogEvent": "CombatDeath"},
      {"ConversationData": "odos", "_dialogEvent": "CombatDeath", "_eventSpeaker": {"SpeakerType": "UnitData", "SpeakerUnitReference": "odo"}},
      {"ConversationData": "tagged", "_tag": "CombatDeath", "_eventSpeaker": {"SpeakerType": "UnitData", "SpeakerUnitReference": "odo"}},
      {"ConversationData": "tank", "_dialogEvent": "CombatDeath", "_speakers": [{"SpeakerId": "a", "SpeakerType": "Role", "_role": "Tank"}]},
      {"ConversationData": "two", "_tag": "COMBATDEATH", "_speakers": [{"SpeakerId": "a"}, {"SpeakerId": "b"}]},
      {"ConversationData": "foe", "_dialogEvent": "CombatDeath",
        "_speakers": [{"SpeakerId": "a", "Filters": [{"_type": "MatchesAfiiliation", "_targetAffiliation": "Ally", "_invertSelection": true}]}]}])");
    EnterWith({"odo", "brannoc"});
    auto possible = [&](Unit* eventUnit) {
        const auto units = ServiceLocator::Get<UnitManager>()->Units();
        return IdsOf(Speech->GetPossibleConversations("CombatDeath", nullptr, eventUnit, {units.begin(), units.end()}));
    };
    EXPECT_EQ(possible(Who("odo").Unit()), (Texts{"anyone", "odos", "tagged", "tank"}));
    EXPECT_EQ(possible(Who("brannoc").Unit()), Texts{"anyone"});
    EXPECT_EQ(possible(nullptr), (Texts{"anyone", "odos", "tagged", "tank", "two"}));
    Who("odo").Unit()->PlayerControlled = false;
    EXPECT_EQ(possible(Who("brannoc").Unit()), (Texts{"anyone", "foe"}));

    EXPECT_EQ(IdsOf(Speech->GetConversationsForUnit("odo", true, false, false, false, false, false)), Texts{"odos"});
    EXPECT_FALSE(Speech->PlayConversationByTag("unheard of", nullptr));
}

TEST_F(SpeechBubbleManagerTest, LinesFollowOneAnotherByTheirLength) {
    AddRecords(
        R"([{"ConversationData": "chat", "_tag": "chat", "_speakers": [{"SpeakerId": "a"}, {"SpeakerId": "b"}], "_dialog": [
      {"SpeakerId": "A", "Dialog": "Hello.", "FaceEmote": "Bow"},
      {"SpeakerId": "nobody", "Dialog": "Skipped."},
      {"SpeakerId": "b", "Dialog": "Forty letters, and one of them is an é.."},
      {"OverrideDuration": true, "Duration": 1},
      {"SpeakerId": "a", "Dialog": "Quick.", "OverrideDuration": true, "Duration": 1}]}])");
    EnterWith({"brannoc", "odo"});
    int ended = 0;
    Speech->OnConversationEnd.AddListener([&](auto&) { ended++; });
    Speech->PlayConversationByTag("chat", nullptr);
    EXPECT_EQ(Bubbles(), Texts{"Hello."});
    EXPECT_EQ(MotionOf("brannoc"), "Bow");
    const std::string second = "Forty letters, and one of them is an é..";
    const std::pair<float, Texts> steps[] = {{2.4f, {"Hello."}}, {0.3f, {second}}, {3.7f, {second}},
                                             {0.3f, {}},         {1, {"Quick."}},  {1.1f, {}}};
    for (auto& [seconds, bubbles] : steps) {
        EXPECT_EQ(ended, 0);
        Robot::Run(seconds);
        EXPECT_EQ(Bubbles(), bubbles);
    }
    EXPECT_EQ(ended, 1);
}

TEST_F(SpeechBubbleManagerTest, ThoseWhoTalkTurnToEachOtherButNotAwayFromThePlayer) {
    AddRecords(R"([{"ConversationData": "chat", "_tag": "chat", "_speakers": [{"SpeakerId": "a"}, {"SpeakerId": "b"}],
      "_dialog": [{"SpeakerId": "a", "Dialog": "Over here."}]}])");
    EnterWith({"brannoc", "odo"});
    Object &front = Who("brannoc").Owner(), &back = Who("odo").Owner();
    front.SetPosition({-1, 0, -3});
    back.SetPosition({2, 0, 3});
    Speech->PlayConversationByTag("chat", nullptr);
    Robot::Run(1.5f);
    EXPECT_EQ(MotionOf("brannoc") + "/" + MotionOf("odo"), "Talk/");
    EXPECT_GT(front.Forward().x, 0.8f);
    EXPECT_LT(front.Forward().z, 0);
    EXPECT_GT(glm::dot(back.Forward(), Normalized(front.Position() - back.Position())), 0.99f);
}

TEST_F(SpeechBubbleManagerTest, ARunningConversationGivesWayOnlyToOneThatMayCancelIt) {
    AddRecords(R"([
      {"ConversationData": "a", "_tag": "a", "_speakers": [{"SpeakerId": "x"}], "_dialog": [{"SpeakerId": "x", "Dialog": "First."}]},
      {"ConversationData": "b", "_tag": "b", "_speakers": [{"SpeakerId": "x"}], "_dialog": [{"SpeakerId": "x", "Dialog": "Polite."}]},
      {"ConversationData": "c", "_tag": "c", "_speakers": [{"SpeakerId": "x"}], "_dialog": [{"SpeakerId": "x", "Dialog": "Rude."}],
        "_cancelOtherConversations": true}])");
    EnterWith({"odo"});
    for (auto [tag, shown] : {std::pair("a", "First."), {"b", "First."}, {"c", "Rude."}}) {
        EXPECT_TRUE(Speech->PlayConversationByTag(tag, nullptr));
        EXPECT_EQ(Bubbles(), Texts{shown});
    }
    Yard().DisableScript();
    EXPECT_FALSE(Speech->IsRunning());
    EXPECT_EQ(Bubbles(), Texts{});
}

TEST_F(SpeechBubbleManagerTest, ABubbleStaysOnTheScreenAndGoesWithItsSpeaker) {
    EnterWith({"odo"});
    Ui->Open<SpeechBubblePanel>()->SpawnBubble(Who("odo").Unit(), "A long line that needs more than one row in its bubble.", 60);
    Who("odo").Unit()->StateMachine->ChangeState(nullptr);  // or he would find back to the ground
    Who("odo").Owner().SetPosition({-40, 20, 0});
    Robot::Run(0.5f);
    Rect area = Robot::At("_contentPositionRestriction").Place(), bubble = Robot::At("bubbleBackground").Place();
    EXPECT_NEAR(bubble.X, area.X, 1);
    EXPECT_NEAR(bubble.Y, area.Y, 1);
    Yard().DespawnCharacter(&Who("odo"));
    Robot::Run(0.05f);
    EXPECT_EQ(Bubbles(), Texts{});
}

TEST_F(SpeechBubbleManagerTest, TheFeastsBannerGivesWayToWhoeverSpeaksAtTheFire) {
    auto account = std::make_shared<UserAccount>(Cloned(*Account->UserAccount()));
    account->FeatureUnlocks.Edit()["open-events"] = true;
    Account->UpdateUserAccount(account);
    Canvas::Screen().SetPixels(1600, 720);  // there it hangs at the height of his head
    EnterWith({"odo"});
    auto& banner = Robot::At<ActiveEventBanner>("HomePanel/ActiveEventBanner");
    banner.Show((*Records)->Get<ScheduledEventData>("housewarming"));
    const Widget& shown = *banner.Owner().Parent()->Get<Widget>();
    Who("odo").Unit()->StateMachine->ChangeState(nullptr);
    Who("odo").Owner().SetPosition({-4.6f, 0, -0.4f});
    Ui->Open<SpeechBubblePanel>()->SpawnBubble(Who("odo").Unit(), "Lights on the moor again.", 1);
    Robot::Run(0.5f);
    EXPECT_NEAR(Canvas::Screen().PixelOf(Robot::At("SpeechBubblePanel/_tail")).x, PixelOf("odo").x, 5);
    EXPECT_EQ(shown.Alpha(), 0);
    EXPECT_TRUE(Robot::CanTap("HomePanel/_events/_button"));
    Robot::Run(1);
    EXPECT_EQ(shown.Alpha(), 1);
}

/// A motion that a figure doesn't know, and a line that nobody has a part for, would pass in silence.
TEST_F(SpeechBubbleManagerTest, TheGamesOwnLinesAndEmotesAreAllPlayable) {
    EnterWith({"odo"});
    const Figure& figure = *Who("odo").Owner().Get<Figure>();
    auto expectKnown = [&](const StringIntDictionary& emotes) {
        for (auto& [emote, weight] : emotes)
            EXPECT_TRUE(emote == MacroUnitAI::SPEECH_BUBBLE_EMOTE || figure.Knows(emote)) << emote;
    };
    for (const MacroLocator* spot : Yard().Owner().GetAllInChildren<MacroLocator>())
        expectKnown(spot->LocationEmotes);

    CatalogReader reader;  // the fixture's characters have lost their emotes
    reader.ReadFolder(Content::FolderBesideProgram() / "records");
    const auto& faces = (*Records)->Globals()->_combatGlobals->_faceData._emotes;  // gestures have one, too
    for (const auto& record : reader.Records())
        if (auto* behaviour = dynamic_cast<const MacroStateAIData*>(record.get())) {
            expectKnown(behaviour->_animationEmotes);
            expectKnown(behaviour->_onTapEmotes);
        } else if (auto* conversation = dynamic_cast<const ConversationData*>(record.get()))
            for (const DialogElement& line : conversation->_dialog) {
                SCOPED_TRACE(conversation->_guid + ": " + line.Dialog);
                EXPECT_EQ(std::ranges::count(faces, line.FaceEmote, &UnitFaceAnimationState::Name), !line.FaceEmote.empty());
                EXPECT_TRUE(line.Dialog.empty() || line.SpeakerId == conversation->_eventSpeaker.SpeakerId ||
                            std::ranges::count(conversation->_speakers, line.SpeakerId, &Speaker::SpeakerId));
            }
}
