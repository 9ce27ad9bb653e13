/*
 * Runs small battles written as JSON and checks when encounter events fire, what their actions do
 * and how the EncounterManager moves from one encounter to the next, pauses and ends. Scripted
 * puts the encounters into a battle, begins it and notes every announced end in Ends. Most tests
 * step it by hand and read back a parameter that an event has set, which shows whether and when
 * that event ran. The last tests call the director and the helpers of EncounterUtility directly.
 */
#include "battle/encounters/Encounter.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/EncounterDirectorSquad.h"
#include "battle/encounters/EncounterManager.h"
#include "battle/encounters/EncounterUtility.h"
#include "battle_hud/input/BattleInputManager.h"
#include "combat/abilities/HazardManager.h"
#include "combat/effects/BuffSimulation.h"
#include "engine/base/Format.h"
#include "engine/scene/Object.h"
#include "model/abilities/BuffData.h"
#include "model/battle/BattleData.h"
#include "model/globals/GlobalsData.h"
#include "model/squads/TacticsData.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "tests/combat/Arena.h"
#include "tests/Test.h"

namespace {

/// A battle in the fens with these encounters, begun.
struct Scripted : Arena {
    // The extra fields are pasted in right before "_encounters", so they must end with a comma
    // unless they are empty. The listener is added after Begin and hears of ends from the first
    // step on.
    explicit Scripted(const std::string& encounters, const std::string& fields = "", int seed = 1)
        : Arena(R"([{"BuffData": "marked"}, {"BuffData": "branded"}, {"LootBoxData": "trinket"},
                    {"HazardData": "puddle", "_radius": 1, "_duration": 9},
                    {"BattleData": "scripted", "_name": "Scripted", "_scene": "world/scenes/FenArena", "_squadSizes": [5],
                     "_encounterDirector": "director", )" +
                fields + R"("_encounters": )" + encounters + "}]") {
        Begin("scripted", seed);
        Encounters->OnEncounterEnded.AddListener([this](Encounter*, bool isLast) { Ends.push_back(isLast); });
    }
    int Parameter(const std::string& name) const { return Encounters->GetCurrentEncounterParameter(name); }
    // This kills everyone in the battle, heroes too if the test has added some.
    void KillAll() const {
        for (Unit* unit : Units->Units())
            unit->Die();
    }

    // One entry for each announced end, true if it was said to be the last.
    std::vector<bool> Ends;
};

// Gives only the "_actions" field, to be put between the braces of an event beside its trigger.
// The doubled braces are Format's way of writing a single one.
std::string Set(const std::string& name, int value = 1) {
    return Format(R"("_actions": [{{"_actionType": "SetEncounterParameter", "_parameterName": "{0}", "_parameterValue": {1}}}])",
                  name, value);
}

// It names no trigger, so it fires in the first frame.
const std::string GNASHER = R"({"_actions": [{"_mapLocatorTag": "enemy", "_spawnUnits": [{"_unit": "gnasher"}]}]})";
const std::string END_WHEN_CLEAR = R"({"_triggerType": "OnEnemiesClear", "_actions": [{"_actionType": "EndEncounter"}]})";
// No event here has the id "never", so this one stays open and keeps its encounter from finishing.
const std::string NEVER = R"({"_triggerType": "OnEventComplete", "_eventTriggerId": "never"})";

}  // namespace

TEST(Encounter, EventsFireInTheFrameThatTheirTriggerSays) {
    struct Case {
        const char* What;
        std::string Events;
        int Frame;  // of half a second each; 0 for never
    };
    const std::string HIT = Set("hit");
    // With steps of half a second, a delay of 2 seconds is four steps and the hit comes in the
    // fifth. One second since the start is reached in the second frame but passed only in the
    // third. In the chain, "a" completes in frame 1, and in frame 2 "b" must set off the hit
    // although it is listed after it. A parameter that was never set equals a condition without a
    // value. LessThan 3 fails for a door at 3, and one failure is enough to hold the event back.
    const Case cases[] = {
        {"at once", "{" + HIT + "}", 1},
        {"after all before it", R"({}, {"_onlyWhenAllPreviousEventsCompleted": true, )" + HIT + "}", 2},
        {"behind one that waits", NEVER + R"(, {"_onlyWhenAllPreviousEventsCompleted": true, )" + HIT + "}", 0},
        {"delayed", R"({"_delayStartTime": 2, )" + HIT + "}", 5},
        {"past its time, not at it",
         R"({"_triggerType": "OnTimeSinceEncounterStart", "_timeSinceEncounterStart": 1, )" + HIT + "}", 3},
        {"a chain within one frame",
         R"({"_eventId": "a"}, {"_triggerType": "OnEventComplete", "_eventTriggerId": "b", )" + HIT +
             R"(}, {"_triggerType": "OnEventComplete", "_eventTriggerId": "a", "_eventId": "b"})",
         2},
        {"by a parameter, however it is spelled",
         "{" + Set("Door", 3) + R"(}, {"_triggerType": "EncounterParameters", "_encounterParameters": [
             {"_parameterName": "DOOR", "_value": 2}, {"_parameterName": "unset", "_condition": "Equals"}], )" +
             HIT + "}",
         2},
        {"not while one condition fails",
         "{" + Set("door", 3) + R"(}, {"_triggerType": "EncounterParameters", "_encounterParameters": [
             {"_parameterName": "door", "_condition": "LessThan", "_value": 3}, {"_parameterName": "door"}], )" +
             HIT + "}",
         0},
        {"by a count of units",
         R"({"_delayStartTime": 1, "_actions": [{"_mapLocatorTag": "enemy", "_spawnUnits": [{"_unit": "gnasher"}]}]},
            {"_triggerType": "TargetFilterCheck", "_targetFilters": [{"_type": "IsAlive"}], )" +
             HIT + "}",
         3},
    };
    for (const Case& one : cases) {
        Scripted battle("[[" + one.Events + "]]");
        int frame = 0;
        // The frame is counted before its step, so a hit in the first step leaves 1. Without a hit
        // the count stops at 12, after eleven steps, and the remainder below turns that into 0.
        while (!battle.Parameter("hit") && ++frame < 12)
            battle.Step(0.5f);
        EXPECT_EQ(frame % 12, one.Frame) << one.What;
    }
}

TEST(Encounter, ARepeatingEventWaitsAnewButComesEarlyWhenTheEnemiesAreGone) {
    Scripted battle(R"([[{"_triggerType": "OnTimeSinceEncounterStart", "_timeSinceEncounterStart": 1, "_repeatable": true,
        "_everyXSecounds": 5, "_activateEarlyOnEnemiesClear": true,
        "_actions": [{"_mapLocatorTag": "enemy", "_spawnUnits": [{"_unit": "gnasher"}]}]}]])");
    auto alive = [&] { return battle.Units->Units().Filter(&Unit::IsAlive).Count(); };
    // The first gnasher comes at 1.5 seconds, the first step past 1. Five seconds later is 6.5, so
    // the twelve steps up to 6 leave one alive and the thirteenth brings the second.
    battle.Run(6, 0.5f);
    EXPECT_EQ(alive(), 1);
    battle.Step(0.5f);
    EXPECT_EQ(alive(), 2);
    battle.KillAll();
    battle.Step(0.5f);
    // The next one was due only five seconds later, so a gnasher in this very step has come early.
    EXPECT_EQ(alive(), 1);
}

TEST(Encounter, OneThatTriggersItselfLetsTheFrameEnd) {
    Scripted battle(
        R"([[{"_eventId": "a"}, {"_triggerType": "OnEventComplete", "_eventTriggerId": "a", "_eventId": "a", "_repeatable": true}]])");
    // The first event completes here. Its namesake answers to it from the next frame on and
    // completes under the same id, which would trigger it again without end.
    battle.Step();
    for (int frame = 0; frame < 2; frame++) {
        // That the step returns at all is half of the test. The error must come in each frame, so
        // the event is stopped for that frame only.
        battle.Step();
        EXPECT_TRUE(TookError("keeps triggering itself"));
    }
}

TEST(Encounter, FailedConditionsAndFailingActionsHoldNothingUp) {
    // The first event fails its condition and skips its action but still counts as complete, or
    // the second would wait for it forever. In the second event the spawn has no list to choose
    // from and throws, and the action after it must run all the same.
    Scripted battle(R"([[{"_eventId": "a", "_encounterManagerConditions": [{"_formName": "wolf"}], )" + Set("skipped") + R"(},
        {"_triggerType": "OnEventComplete", "_eventTriggerId": "a", "_actions": [{"_actionType": "SpawnRandomUnitInList"},
            {"_actionType": "SetEncounterParameter", "_parameterName": "reached", "_parameterValue": 1}]}]])");
    battle.Run(0.1f);
    EXPECT_EQ(battle.Parameter("skipped"), 0);
    EXPECT_EQ(battle.Parameter("reached"), 1);
    EXPECT_TRUE(TookError("Failed processing event OnEventCompletein Scripted Exception: "));
}

TEST(Encounter, WhatItSpawnsGetsTheBattlesLevelAndBuffsAndDropsItsLoot) {
    Scripted battle(R"([{"_enemySightRangeOverride": 3, "_triggeredEvents": [{"_actions": [{"_mapLocatorTag": "enemy",
        "_spawnUnits": [{"_unit": "gnasher", "_level": 2, "_lootBox": "trinket", "_buffs": ["branded"]}]}]}]}])",
                    R"("_encounterBaseUnitLevel": 5, "_encounterBaseBuffs": ["marked"], )");
    battle.Step();
    Unit* gnasher = battle.Units->Units().First();
    // The unit's own level 2 is added to the battle's base level of 5.
    EXPECT_EQ(gnasher->CurrentLevel, 7);
    EXPECT_EQ(gnasher->SightRange(), 3);
    // The order counts in this comparison: the unit's own buffs come first, then those of the
    // battle.
    EXPECT_EQ(gnasher->AdditionalStartingBuffs,
              (Unit::BuffList{battle.Get<BuffData>("branded"), battle.Get<BuffData>("marked")}));
    gnasher->Die();
    EXPECT_EQ(battle.Encounters->DroppedLoot.size(), 1u);
}

TEST(Encounter, ActionsReachThoseWhoPassTheirFilter) {
    // The affiliation is seen from the encounter's side, so "Ally" picks the gnasher and passes
    // over the hero.
    const std::string ENEMIES = R"("_filter": [{"_type": "MatchesAfiiliation", "_targetAffiliation": "Ally"}])";
    Scripted battle("[[" + GNASHER + R"(, {"_actions": [{"_actionType": "GiveBuffs", "_buffs": ["marked", "branded"], )" +
                    ENEMIES +
                    R"(}, {"_actionType": "SpawnHazard", "_hazard": "puddle", "_mapLocatorTag": "enemy"}]},
        {"_triggerType": "UserGaveInputCommand", "_actions": [{"_actionType": "CleanseBuffs", "_buffs": ["marked"], )" +
                    ENEMIES + "}]}]]");
    Unit* hero = Arena::Passive(battle.Hero("brannoc", {-5, 0, 0}));
    battle.Step();
    // The hero was added before the first step, so the gnasher that this step spawns is second in
    // the list.
    Unit* gnasher = battle.Units->Units()[1];
    auto has = [&](Unit* unit, const char* buff) { return unit->Buffs->HasBuff(battle.Get<BuffData>(buff), nullptr); };
    EXPECT_TRUE(has(gnasher, "marked") && has(gnasher, "branded") && !has(hero, "marked"));
    EXPECT_EQ(ServiceLocator::Get<HazardManager>()->ActiveHazards().size(), 1u);

    // The cleansing event waits for a command from the player. Invoking the signal stands in for a
    // real move order.
    ServiceLocator::Get<BattleInputManager>()->OnGaveSquadMoveCommand.Invoke();
    battle.Step();
    EXPECT_TRUE(!has(gnasher, "marked") && has(gnasher, "branded"));
}

TEST(EncounterManager, EncountersFollowOneAnotherAndTheLastSaysSo) {
    const std::string wave = "[" + GNASHER + "," + END_WHEN_CLEAR + "]";
    Scripted battle("[" + wave + "," + wave + "]");
    for (int waves = 0; waves < 2; waves++) {
        battle.Run(0.5f);
        // The end of a wave is announced only in the run after its units died, so none is known in
        // the first round and one in the second.
        EXPECT_EQ(battle.Ends.size(), size_t(waves));
        battle.KillAll();
    }
    battle.Run(1);
    EXPECT_EQ(battle.Ends, (std::vector{false, true}));
}

TEST(EncounterManager, AForcedEndIsAnnouncedOnceAlsoWithoutAnEncounter) {
    for (bool hasEncounter : {true, false})
        for (bool quits : {true, false}) {
            // The battle without encounters must be allowed to start by its own field. The one
            // with two shows that a forced end skips the second and is announced as the last.
            Scripted battle(hasEncounter ? "[[" + NEVER + "],[" + NEVER + "]]" : "[]",
                            R"("_allowNoEncountersOnStart": true, "_timerType": "TimeLimit", "_timeLimitSeconds": 3, )");
            battle.Encounters->SetNormalTimeScale(3);
            // At triple speed 0.9 seconds are 2.7 of battle time, just under the limit of 3. The
            // paused second must add nothing, and another 0.3 seconds bring it to 3.6.
            battle.Run(0.9f);
            battle.Encounters->SetPauseState(true);
            battle.Run(1);
            EXPECT_TRUE(battle.Ends.empty());
            quits ? battle.Encounters->ForceEndCombat(true, false) : battle.Encounters->SetPauseState(false);
            battle.Run(0.3f);
            EXPECT_EQ(battle.Ends, std::vector{true});
            EXPECT_EQ(battle.Encounters->ForceQuit(), quits);
            EXPECT_EQ(battle.Encounters->TimeOut(), !quits);
            EXPECT_EQ(battle.Encounters->CountdownBattleTime() == 0, !quits);
        }
}

TEST(EncounterManager, TheWallClocksLimitRunsThroughAPause) {
    // The clock is stopped before the battle begins, so the limit counts from a known moment and
    // the jump of 61 seconds is sure to pass 60.
    Clock::Stop(1e9);
    Scripted battle("[[" + NEVER + "]]", R"("_timerType": "RealTimeLimit", "_timeLimitSeconds": 60, )");
    battle.Encounters->SetPauseState(true);
    Clock::Stop(1e9 + 61);
    battle.Run(0.1f);
    EXPECT_EQ(battle.Ends, std::vector{true});
    // The end also lifts the pause.
    EXPECT_FALSE(battle.Encounters->IsPaused());
}

TEST(EncounterManager, PauseComesBeforeSlowMotionAndThatBeforeTheSpeed) {
    EncounterManager manager;
    manager.SetSlowdownState(true);
    manager.SetNormalTimeScale(3);
    EXPECT_EQ(Time::Scale(), 0.2f);
    manager.SetPauseState(true);
    EXPECT_EQ(Time::Scale(), 0);
    manager.SetPauseState(false);
    EXPECT_EQ(Time::Scale(), 0.2f);
    // Clear drops the slow motion but keeps the chosen speed of 3.
    manager.Clear();
    EXPECT_EQ(Time::Scale(), 3);
}

TEST(EncounterManager, WhoHearsOfTheEndMayClearItAndTheNextBattleForgetsHim) {
    Scripted battle(R"([[{"_actions": [{"_actionType": "EndEncounter"}]}]])");
    // This clears the manager while it is still announcing the end, so the rest of that step has
    // to cope with a battle that is gone.
    battle.Encounters->OnEncounterEnded.AddListener([&](Encounter*, bool) { battle.Encounters->Clear(); });
    battle.Step();
    EXPECT_EQ(battle.Encounters->BattleData(), nullptr);
    battle.Encounters->Initialize(battle.Get<BattleData>("scripted"), 0, 0, true);
    battle.Encounters->Start();
    battle.Step();
    // The second battle ends as well, but the listeners went with the first: nothing is added to
    // Ends, and nobody clears the battle data.
    EXPECT_EQ(battle.Ends.size(), 1u);
    EXPECT_NE(battle.Encounters->BattleData(), nullptr);
}

TEST(EncounterDirectorSquad, TheBellHealsAsOftenAsItsParameterAllows) {
    Scripted battle("[[{" + Set("bell_rings") + "}," + NEVER + "]]", R"("_raidAbilities": ["hearth-bell"], )");
    Unit* hero = Arena::Passive(battle.Hero("brannoc", {-5, 0, 0}));
    hero->HitPointsStat()->SetCurrent(1);
    // The event must set bell_rings to 1 before the order is given, as each use takes one from it.
    battle.Step();
    EncounterDirectorSquad& director = *battle.Encounters->PlayerEncounterDirectorSquad();
    EXPECT_TRUE(director.OrderUseLeaderAbility({}, true));
    battle.Run(3);
    EXPECT_GT(hero->NormalizedHealthRemaining(), 0.3f);
    EXPECT_FALSE(director.OrderUseLeaderAbility({}, true));
    EXPECT_EQ(battle.Parameter("bell_rings"), 0);
}

TEST(EncounterUtility, OnlyTheFirstKindOfWildcardBecomesTheRoomsNumber) {
    Arena arena;
    Object *room = Object::Create("room"), *gate = Object::Create("gate", room), *outside = Object::Create("outside");
    room->Add<DungeonSection>()->Init(4, nullptr);
    auto replaced = [](const Object& parent, std::string name) {
        // The name is rewritten in place, and the condition is evaluated before either result, so
        // both show the name as the call left it.
        return EncounterUtility::EncounterParameterReplaceWidcards(parent, name) ? name : "failed " + name;
    };
    // The gate has no section of its own and finds number 4 on its parent. Both wildcards in
    // braces are replaced, while the other kind stays as it was.
    EXPECT_EQ(replaced(*gate, "g_{dungeon_section}_#dungeon_section+1#_{dungeon_section}"), "g_4_#dungeon_section+1#_4");
    EXPECT_EQ(replaced(*room, "#dungeon_section+1#"), "5");
    EXPECT_EQ(replaced(*outside, "plain"), "plain");
    // Outside a room there is no number to put in, so the call fails and leaves the name alone. A
    // name without wildcards needs none and succeeds.
    EXPECT_EQ(replaced(*outside, "{dungeon_section}"), "failed {dungeon_section}");
}

TEST(EncounterUtility, WorldBuffsGoByLevelAndTacticsTurnWithTheirLocator) {
    GlobalsData globals;
    EXPECT_EQ(EncounterUtility::GetWorldBuffForLevel(globals, 5), nullptr);
    BuffData buffs[3];
    globals._worldBuffs = {&buffs[0], &buffs[1], &buffs[2]};
    // Level 200 still gives the third buff instead of running past the end of the list.
    for (auto [level, index] : {std::pair{0, 0}, {1, 1}, {34, 2}, {200, 2}})
        EXPECT_EQ(EncounterUtility::GetWorldBuffForLevel(globals, level), &buffs[index]) << level;

    TacticsData tactics;
    tactics._positionsGrid._cells = {{1, 0, 0}, {0, 0, 0}, {0, 0, 0}};
    const std::pair<Vec3, Vec3> cases[] = {
        {{0, 0, 1}, {-1, 0, 1}}, {{1, 0, 0}, {1, 0, 1}}, {{-1, 0, 0}, {1, 0, 1}}, {{0, 0, -1}, {-1, 0, -1}}};
    for (auto [forward, offset] : cases)
        EXPECT_LT(glm::distance(*EncounterUtility::TryGetTacticsLocalOffset(&tactics, forward, 0.5f, 0), offset), 1e-5f);
    // Only one cell of the grid is taken, so index 0 has a place and index 1 has none.
    EXPECT_FALSE(EncounterUtility::TryGetTacticsLocalOffset(&tactics, {0, 0, 1}, 0.5f, 1));
}
