/*
 * Leads a party through dungeons and checks the progress bar, its room icons and text, and what
 * the heroes say on entering a room. Enter swaps the room list of one dungeon and starts it;
 * ClearRoom then wins until one more room counts as completed. Rooms and dialogues are set before
 * the start.
 */
#include "battle_hud/panels/DungeonProgressPanel.h"
#include "battle/dungeons/DungeonMapper.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "engine/canvas/Canvas.h"
#include "model/battle/DungeonSectionData.h"
#include "tests/battle_hud/HudTest.h"
#include "ui/UIManager.h"

struct DungeonProgressPanelTest : HudTest {
    static Slider& Bar() { return Robot::At<Slider>("_dungeonProgressFill"); }
    static bool IsWalking() { return ServiceLocator::Get<UIManager>()->Get<DungeonProgressPanel>()->IsMovingBetweenRooms(); }
    /// Each with its place in hundredths of the bar.
    static std::string Pips() {
        std::string pips;
        // Places are measured right below, so the layout has to be up to date. A bar that begins
        // at 100 and is 400 wide puts a pip centred at 200 at 25%.
        Canvas::Screen().LayoutNow();
        for (const Image* pip : Bar().Owner().GetAllInChildren<Image>())
            pips += Format("{0} {1:P0}; ", pip->Icon(), (pip->Place().Center().x - Bar().Place().X) / Bar().Place().Width);
        return pips;
    }
    void ClearRoom() {
        const auto* mapper = SceneObjectUtility::FindObjectOfType<DungeonMapper>();
        // The count is captured once, when the condition is made, so the wait ends at the first
        // room completed after the call.
        WinUntil([mapper, before = mapper->CompletedDungeonCount()] { return mapper->CompletedDungeonCount() > before; });
    }
    void Enter(std::vector<const char*> rooms) {
        auto& list = Get<BattleData>("founders-armoury")->_dungeonSections;
        list.clear();
        for (const char* room : rooms)
            list.emplace_back(Get<DungeonSectionData>(room));
        Start(ParamsOf("founders-armoury"));
    }
};

TEST_F(DungeonProgressPanelTest, ShowsEachRoomByItsKindAndHowFarThePartyIs) {
    Enter({"guardroom", "misers-vault", "quiet-spring", "trolls-larder"});
    EXPECT_EQ(Pips(), "crossed-swords 25%; locked-chest 50%; health-normal 75%; crowned-skull 100%; ");
    EXPECT_EQ(TextAt("_dungeonProgressText"), "1 / 4");
    ClearRoom();
    Run(0.1f);
    EXPECT_EQ(TextAt("_dungeonProgressText"), "2 / 4");
    // The second of four rooms stands at 0.5 and the first at 0.25; on the way between them the
    // bar shows the middle, 0.375. Either may hold here, depending on whether the walk is already
    // over.
    EXPECT_EQ(Bar().Value(), IsWalking() ? 0.375f : 0.5f);
    ASSERT_TRUE(RunUntil([] { return !IsWalking(); }));
    Step();
    EXPECT_EQ(Bar().Value(), 0.5f);
}

TEST_F(DungeonProgressPanelTest, CountsFloorsWhereRoomsAreDrawnAndStaysAwayWithoutRooms) {
    Start(ParamsOf("undercroft"));
    // Just the end is compared, as the earlier rooms are drawn and may differ. The last step of
    // 20% means five places on the bar.
    EXPECT_TRUE(Pips().ends_with("crossed-swords 80%; crowned-skull 100%; ")) << Pips();
    ClearRoom();
    Step();
    EXPECT_EQ(TextAt("_dungeonProgressText"), "Floor: 2");
    Encounters->ForceEndCombat(false, false);
    Finish();
    Start(ParamsOf("toll-bridge"));
    EXPECT_FALSE(Robot::Find("DungeonProgressPanel"));
}

TEST_F(DungeonProgressPanelTest, HeroesSayWhatARoomAsksThemTo) {
    auto* speech = ServiceLocator::Get<SpeechBubbleManager>();
    speech->Initialize();
    // The first room and the start of the battle are kept silent, so a conversation that runs
    // after the first room comes from the second.
    Get<DungeonSectionData>("guardroom")->_triggerDialogOnEncounterEnd = DialogEvent::None;
    Get<DungeonSectionData>("quiet-spring")->_triggerDialogOnEncounterStart = DialogEvent::CombatRestRoom;
    Get<BattleData>("founders-armoury")->_suppressEncounterStartConversations = true;
    Enter({"guardroom", "quiet-spring"});
    EXPECT_FALSE(speech->IsRunning());
    ClearRoom();
    ASSERT_TRUE(RunUntil([&] { return speech->IsRunning(); }, 1));
    EXPECT_EQ(speech->CurrentConversation()->Data->_dialogEvent, DialogEvent::CombatRestRoom);
}
