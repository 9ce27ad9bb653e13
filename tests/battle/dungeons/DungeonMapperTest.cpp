/*
 * Plays whole dungeon battles and checks where rooms are laid, which of them have ground on the
 * NavMesh, what is drawn at random and how encounters keep pace with the rooms. A test changes the
 * game data first, because Begin builds the dungeon from it, and then steps the battle. BeginWith
 * sets a fixed list of rooms, while "undercroft" generates its own. Progress is measured by
 * CompletedDungeonCount, and ClearRoom fights until it has risen.
 */
#include "battle/dungeons/DungeonMapper.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "battle/session/BattleLoadSubState.h"
#include "engine/navigation/NavMesh.h"
#include "model/abilities/BuffData.h"
#include "model/battle/DungeonSectionData.h"
#include "model/battle/RandomManager.h"
#include "model/globals/GlobalsData.h"
#include "tests/battle/session/FightTest.h"

struct DungeonMapperTest : FightTest {
    static DungeonMapper& Mapper() { return *SceneObjectUtility::FindObjectOfType<DungeonMapper>(); }
    static int Draws(RandomType type) { return ServiceLocator::Get<RandomManager>()->GetUsageCount(type); }
    static bool IsGround(Vec3 at) { return NavMesh::SamplePosition(at, 0.1f).has_value(); }
    static void Put(Unit& unit, Vec3 at) { unit.Owner().SetPosition(unit.GroundPosition = at); }
    // The count is captured as the lambda is built, before any fighting, so the wait is relative
    // and the method can be called again for the next room.
    void ClearRoom() {
        WinUntil([before = Mapper().CompletedDungeonCount()] { return Mapper().CompletedDungeonCount() > before; });
    }
    // This rewrites the list in the loaded BattleData itself, so it has to happen before Begin
    // reads it.
    void BeginWith(std::vector<const char*> rooms) {
        auto& list = Get<BattleData>("founders-armoury")->_dungeonSections;
        list.clear();
        for (const char* room : rooms)
            list.emplace_back(Get<DungeonSectionData>(room));
        Begin(ParamsOf("founders-armoury"));
    }
};

TEST_F(DungeonMapperTest, RoomsJoinAtTheirExitsAndOnlyAForkDraws) {
    BeginWith({"guardroom", "squatters-den", "misers-vault"});
    const Object& last = Mapper().DungeonSections().back()->Owner();
    // The third room stands three lengths of 16.9 from the origin, at 50.7. The sign of z is left
    // open, since the exit at the fork is drawn.
    EXPECT_NEAR(last.Position().x, 3 * 16.9, 0.01);
    EXPECT_NEAR(std::abs(last.Position().z), 1.3, 0.01);
    EXPECT_NEAR(last.Forward().z, 1, 0.001);
    EXPECT_EQ(Draws(RandomType::RoomExit), 1);
    EXPECT_TRUE(IsGround(last.Position()));
    EXPECT_EQ(Mapper().DungeonCount(), 3);
}

TEST_F(DungeonMapperTest, AGeneratedDungeonShowsThreeRoomsAndEndsInALesserBoss) {
    Begin(ParamsOf("undercroft"));
    const auto rooms = Mapper().DungeonSections();
    ASSERT_EQ(rooms.size(), 5u);
    EXPECT_EQ(Draws(RandomType::DungeonMapper), 5);
    EXPECT_EQ(Encounters->RemainingEncounters().back()->DifficultyLevel, 8);
    // All five rooms are listed from the start, but the third gets its ground only after the first
    // is cleared.
    EXPECT_FALSE(IsGround(rooms[2]->Owner().Position()));
    EXPECT_EQ(Mapper().CurrentDungeonIndex(), -1);

    ClearRoom();
    for (size_t i = 0; i < rooms.size(); i++) {
        EXPECT_EQ(rooms[i]->IsMiniBoss, i == 4);
        // With one room cleared, the ground reaches from that room over the current one, index 1,
        // to the one after it. The ground at the origin, where the straggler test puts its unit,
        // is gone by then.
        EXPECT_EQ(IsGround(rooms[i]->Owner().Position()), i < 3) << i;
    }
    EXPECT_FALSE(IsGround(Vec3(0)));
    EXPECT_TRUE(IsGround(Units->PlayerUnits()[0]->Position()));
    EXPECT_EQ(Mapper().CurrentDungeonIndex(), 1);
}

TEST_F(DungeonMapperTest, ADeveloperChoosesTheFirstFloorOfAGeneratedDungeon) {
    BattleLoadSubState::Debug_DailyDungeonFloorStart = 9;
    Begin(ParamsOf("undercroft"));
    // The setting is static and would outlive this test, so it is put back as soon as Begin has
    // used it.
    BattleLoadSubState::Debug_DailyDungeonFloorStart = 0;
    // A start on floor 9 counts the eight floors before it as completed and leaves floors 9 and 10
    // to play.
    EXPECT_EQ(Mapper().CompletedDungeonCount(), 8);
    EXPECT_EQ(Mapper().DungeonSections().size(), 2u) << "up to the lesser boss on floor 10";
}

TEST_F(DungeonMapperTest, AWorldBuffIsLoadedWithItsRoomAndThereMayBeNone) {
    BuffData* buff = Get<BuffData>("spring-water");
    Records->Globals()->_worldBuffs = {buff};
    Records->Globals()->_dailyDungeonMiniBossCadence = 1;  // no spring, which has it too
    Begin(ParamsOf("undercroft"));
    EXPECT_EQ(Encounters->RemainingEncounters().front()->AdditionalBuffs, std::vector<const BuffData*>{buff});
    ClearRoom();
    EXPECT_EQ(LoggedErrors(), std::vector<std::string>());

    // With no world buffs the encounter must have an empty list, not a list that holds a null.
    Records->Globals()->_worldBuffs.clear();
    Begin(ParamsOf("undercroft"));
    EXPECT_TRUE(Encounters->RemainingEncounters().front()->AdditionalBuffs.empty());
}

TEST_F(DungeonMapperTest, ARoomScoresOnceAndNotWhenThePlayerQuits) {
    Begin(ParamsOf("undercroft"));
    Step();
    Encounters->CurrentEncounter()->EndEncounter();
    // The second call comes without a step in between and must not score again. The forced end
    // below must add nothing either, so the score stays 1.
    Encounters->CurrentEncounter()->EndEncounter();
    Step();
    Encounters->ForceEndCombat(false, false);
    EXPECT_EQ(Finish().LeaderboardScore, 1);
}

TEST_F(DungeonMapperTest, ADungeonThatLacksARoomIsNotPlayed) {
    Get<DungeonSectionData>("weeping-gallery")->_dungeonSection.Path = "world/dungeons/CavedIn";
    EXPECT_THROW(BeginWith({"guardroom", "weeping-gallery"}), std::runtime_error);
    EXPECT_TRUE(TookError("Failed to load assets for dungeon section"));
    EXPECT_TRUE(TookError("lacks some of its rooms"));
}

TEST_F(DungeonMapperTest, TheWayOnIsShutUntilTheRoomIsCleared) {
    BeginWith({"guardroom", "weeping-gallery"});
    // One and a half lengths of 16.9 make 25.35, halfway between the first room at 16.9 and the
    // second at 33.8.
    const Vec3 gate(25.35f, 0, 0);
    // The gate is still open at first. The loop waits for its ground to vanish and fails after 600
    // frames.
    for (int frames = 0; IsGround(gate); frames++, Step())
        ASSERT_LT(frames, 600);
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("room_1"), 1);

    Unit* straggler = Units->PlayerUnits()[1];
    Put(*straggler, Vec3(0));
    straggler->SetStuck(true);
    for (int frames = 0; frames < 30; frames++)
        Step();
    // 8.45 is half a length, the near edge of the first room. The straggler was stuck outside at
    // the origin, so he must have been brought in.
    EXPECT_GT(straggler->Position().x, 8.45);
    ClearRoom();
    EXPECT_TRUE(IsGround(gate));
}

TEST_F(DungeonMapperTest, WhoComesEarlyIsCountedWhenTheRoomsTurnComes) {
    BeginWith({"guardroom", "weeping-gallery", "squatters-den"});
    Step();
    Put(*Units->PlayerUnits()[0], Mapper().DungeonSections()[1]->Owner().Position());
    Step();
    // TookError also takes the message out of the log, so the check at the end can demand an empty
    // one.
    EXPECT_TRUE(TookError("Can't update parameter room_2 in combat The Founders' Armoury when current encounter is 1"));
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("room_2"), 0);
    ClearRoom();
    EXPECT_EQ(Encounters->GetCurrentEncounterParameter("room_2"), 1);
    ClearRoom();
    EXPECT_EQ(LoggedErrors(), std::vector<std::string>()) << "and only once";
}

TEST_F(DungeonMapperTest, ThePartyFindsItsOwnWayThroughEveryKindOfRoom) {
    auto params = ParamsOf("undercroft", {{"brannoc", 20}, {"corvin", 20}, {"isolde", 20}, {"ravenna", 20}});
    const char* wished = std::getenv("FIGHT_SEEDS");
    // FIGHT_SEEDS gives the last seed to play. Text that isn't a number becomes 0 in atoi, and
    // then no fight is played at all.
    for (params->RandomSeed = 1; params->RandomSeed <= (wished ? std::atoi(wished) : 3); params->RandomSeed++) {
        Begin(params);
        while (!IsOver() && Mapper().CompletedDungeonCount() < 4 && Encounters->BattleTime() < 400)
            Step();
        EXPECT_EQ(Mapper().CompletedDungeonCount(), 4) << "seed " << params->RandomSeed << " at " << Encounters->BattleTime();
        Encounters->ForceEndCombat(false, false);
        Finish();
    }
}
