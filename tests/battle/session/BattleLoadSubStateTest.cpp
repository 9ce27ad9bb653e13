/*
 * Checks how a battle is loaded from its start parameters: arena bouts against a recorded team,
 * tower floors and raid bosses that keep their wounds, and the daily dungeon that loads phase
 * after phase. The tests shape the parameters, the account or the global records first and then
 * call Begin, since loading reads them there; later changes would come too late. Between phases of
 * the daily dungeon a replaced buff screen stands in for the player, and the battle waits for its
 * answer. The last test breaks one precondition after another and expects loading to stop with a
 * message box.
 */
#include "battle/session/BattleLoadSubState.h"
#include "account/PrefsWrapper.h"
#include "assets/AssetManager.h"
#include "battle/cinematics/CinematicBattleSequence.h"
#include "battle/dungeons/DungeonSection.h"
#include "battle/encounters/Encounter.h"
#include "combat/ai/Squad.h"
#include "engine/canvas/Robot.h"
#include "engine/canvas/Text.h"
#include "model/abilities/BuffData.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/CloneTowerInfo.h"
#include "model/alliance/Alliance.h"
#include "model/battle/BattleBuffRandomizerData.h"
#include "model/battle/RandomManager.h"
#include "model/campaign/WorldData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/modes/CloneTowerFloorData.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/squads/FormationData.h"
#include "services/DebugUtility.h"
#include "tests/battle/session/FightTest.h"
#include "tests/server/TestServer.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

using Ids = std::vector<std::string>;

static Ids IdsOf(const FilterableScope<Unit*>& units) {
    Ids ids;
    for (const Unit* unit : units)
        ids.push_back(unit->UnitData->_guid);
    return ids;
}

// Compares record pointers in the list of starting buffs, so it tells how often a buff was handed
// out at loading and not how many stacks are at work.
static int CountBuff(const Unit& unit, const BuffData* buff) {
    return int(std::ranges::count(unit.AdditionalStartingBuffs, buff));
}

struct BattleLoadSubStateTest : FightTest {
    // These switches belong to no fixture and would carry over into the next test. The destructor
    // also runs when a failed ASSERT leaves a test early.
    ~BattleLoadSubStateTest() override {
        BattleLoadSubState::Debug_ForceBattleSceneLoadFailure = DebugUtility::Pvp_MirrorMatch = false;
        DebugUtility::Pvp_RandomMatch = DebugUtility::Pvp_EnemyMatchStats = false;
    }

    /// An empty id is somebody whom the opponent's record has lost.
    std::shared_ptr<BattleStartParameters> Bout(const Ids& opponents) {
        // Builds an opponent out of a recorded battle result, with heroes of level 4, against the
        // player's four of level 9, so the level alone tells the sides apart. The formation and
        // the rank of 7 are there to be found again after loading.
        auto recorded = std::make_shared<BattleResult>();
        for (const std::string& id : opponents)
            recorded->CharacterResults.emplace_back().Character =
                id.empty() ? nullptr : ParamsOf("arena-bout", {{id, 4}})->PlayerComp[0][0];
        recorded->Formations.emplace_back(Get<FormationData>("home-ground"));
        recorded->RankBattleInfo.Edit().DefenderRank = 7;
        auto match = std::make_shared<PvPArenaMatch>();
        match->BattleResult = recorded;
        match->OpponentId = "rival";
        auto params = ParamsOf("arena-bout", {{"brannoc", 9}, {"corvin", 9}, {"isolde", 9}, {"odo", 9}});
        params->PvPMatchInfo = match;
        return params;
    }
};

TEST_F(BattleLoadSubStateTest, BothSidesOfTheArenaGetFormationAndManaWhateverSlotIsEmpty) {
    // Of the four recorded slots the empty one is passed over and the second durgan is dropped
    // with an error, which leaves two enemies. The player's own first slot is emptied too, hence
    // three heroes and two enemies in the results below.
    auto params = Bout({"", "durgan", "durgan", "ravenna"});
    params->PlayerComp[0][0] = nullptr;
    params->SquadFormations = {Get<FormationData>("by-the-manual")};
    Begin(params);
    EXPECT_TRUE(TookError("PVP enemy comp contains duplicate characters. skipping"));
    ASSERT_EQ(IdsOf(Enemies()), (Ids{"durgan", "ravenna"}));
    EXPECT_EQ(Enemies()[0]->CurrentLevel, 4);
    // Takes the first hero after the player's gap and the last enemy after the duplicate, so a
    // formation handed out by slot number would miss them.
    for (auto [unit, formation] : {std::pair{Units->PlayerUnits()[0], "by-the-manual"}, {Enemies()[1], "home-ground"}}) {
        ASSERT_EQ(unit->Squad()->FormationData, Get<FormationData>(formation));
        EXPECT_EQ(CountBuff(*unit, Get<FormationData>(formation)->_buffsPerLevel[0].list[0]), 1);
        EXPECT_EQ(unit->Squad()->SquadManaMax(), Records->Get<PvPGlobalsData>()->_maxSquadManaPool);
    }
    Finish();
    EXPECT_EQ(Result().RankBattleInfo->DefenderRank, 7);
    EXPECT_EQ(Result().CharacterResults.size(), 3u);
    EXPECT_EQ(Result().EnemyCharacterResults.size(), 2u);
}

TEST_F(BattleLoadSubStateTest, AnOpponentWhoHasNobodyLoses) {
    // A bout without opponents is won at once with full stars, and the log says why.
    EXPECT_EQ(Play(Bout({})).Result, BattleProgressState::Star3);
    EXPECT_TRUE(TookError("pvp opponent rival spawned no units. auto win"));
}

TEST_F(BattleLoadSubStateTest, ADeveloperCanChooseTheOpponent) {
    // Gives the recorded opponent the level of the player's heroes, 9 instead of 4.
    DebugUtility::Pvp_EnemyMatchStats = true;
    Begin(Bout({"durgan"}));
    EXPECT_EQ(Among(Enemies(), "durgan").CurrentLevel, 9);
    // With both switches on the mirror wins over the random draw. The number of enemies still
    // follows the record, so two opponents become the player's first two heroes.
    DebugUtility::Pvp_MirrorMatch = DebugUtility::Pvp_RandomMatch = true;
    Begin(Bout({"durgan", "ravenna"}));
    EXPECT_EQ(IdsOf(Enemies()), (Ids{"brannoc", "corvin"}));
    // The random switch stays on, so only the level is checked here and not who the enemy is.
    DebugUtility::Pvp_MirrorMatch = DebugUtility::Pvp_EnemyMatchStats = false;
    Begin(Bout({"durgan"}));
    EXPECT_EQ(Enemies()[0]->CurrentLevel, 4);
}

TEST_F(BattleLoadSubStateTest, AFloorOfTheTowerGoesOnWithEverybodysWounds) {
    auto floor = std::make_shared<CloneTowerBattleInfo>();
    floor->FloorNumber = 1;
    // Cloned, so the floor can be changed without touching the record.
    floor->EnemySquads.push_back(Cloned(Get<CloneTowerFloorData>("tower-porch")->_enemySquads[0]));
    auto params = ParamsOf("mirror-duel", {{"brannoc", 20}, {"isolde", 20}});
    params->CloneTowerBattleInfo = floor;
    Begin(params);
    const Ids clones = IdsOf(Enemies());
    EXPECT_EQ(CountBuff(*Enemies()[0], Get<BuffData>("reflection")), 1);
    // The one enemy killed and the one wounded below are what the second visit to the floor must
    // find again.
    Enemies()[0]->Die();
    while (Enemies().Count() == std::ssize(clones)) {  // until the fallen one is gone
        // Everyone alive is kept at a huge number of hit points, or somebody else might fall while
        // the dead one is being removed.
        for (Unit* unit : Units->Units().Filter(&Unit::IsAlive))
            unit->HitPointsStat()->SetCurrent(100'000);
        Step();
    }
    Among(Enemies(), clones[1]).HitPointsStat()->SetCurrent(17);
    Encounters->ForceEndCombat(false, false);
    EXPECT_EQ(Finish().CloneTowerFloor, 1);

    // The parameters share this floor object, so the second Begin sees the earlier result without
    // being built anew. The heroes' wounds come from the account instead: brannoc is tracked there
    // with 23, while isolde is not and starts in full health.
    floor->BattleResult = Battle->BattleResult;
    ChangeAccount([](UserAccount& account) { account.CloneTowerInfo.Edit().TrackedCharacters["brannoc"].Health = 23; });
    Begin(params);
    // The fallen clone is set up again but dead, so it can be found among the enemies and does not
    // have to be beaten twice.
    EXPECT_FALSE(Among(Enemies(), clones[0]).IsAlive());
    EXPECT_EQ(Among(Enemies(), clones[1]).HitPointsStat()->Current(), 17);
    EXPECT_EQ(Among(Units->PlayerUnits(), "brannoc").HitPointsStat()->Current(), 23);
    EXPECT_EQ(Among(Units->PlayerUnits(), "isolde").NormalizedHealthRemaining(), 1);
    EXPECT_EQ(Win().Result, BattleProgressState::Star3);
}

TEST_F(BattleLoadSubStateTest, ARaidsBossKeepsHisWoundsAndHearsTheBellsUntilTheyAreSilenced) {
    auto node = std::make_shared<AllianceRaidNodeInfo>();
    node->RaidNodeId = "node-court-throne";
    node->EnemyState.emplace_back().EnemyUnitDataId = "hollow-king";
    node->EnemyState[0].FinalHealth = 1234;
    auto params = ParamsOf("court-throne");
    params->AllianceRaidNodeInfo = node;
    ChangeAccount([](UserAccount& account) { account.AllianceInfo.Edit().AllianceId = "oath"; });

    std::vector<int> bells;
    // The belfry is another node of the same raid. Its state decides the parameter bells_silenced
    // in the throne battle: 0 while it is available, 1 once it is completed.
    for (auto state : {AllianceRaidNodeState::Available, AllianceRaidNodeState::Completed}) {
        auto alliance = std::make_shared<AllianceInfo>();
        auto member = std::make_shared<AllianceMemberInfo>();
        member->Id = "fighter";
        alliance->AllianceMembers.Edit().push_back(member);
        Alliance& own = alliance->Alliance.Edit();
        own.Id = "oath";
        own.Name = "The Oath";
        own.RaidInfo.Edit().NodeInfos["node-court-belfry"].State = state;
        // The alliance has to be in place before Begin, which derives the parameter from it.
        ServiceLocator::Get<AccountManager>()->UpdateAllianceInfo(alliance, true);
        Begin(params);
        bells.push_back(Encounters->GetCurrentEncounterParameter("bells_silenced"));
    }
    EXPECT_EQ(bells, (std::vector{0, 1}));
    // Ends the battle at once, so the boss's final health is still the 1234 he came in with.
    // MaxHealth being larger shows that his wounds did not lower his maximum.
    Encounters->ForceEndCombat(false, false);
    ASSERT_EQ(Finish().EnemyResults.size(), 1u);
    EXPECT_EQ(Result().EnemyResults[0].FinalHealth, 1234);
    EXPECT_GT(Result().EnemyResults[0].MaxHealth, 1234);
    EXPECT_EQ(Result().AllianceId + " " + Result().AllianceName, "oath The Oath");
}

TEST_F(BattleLoadSubStateTest, TheDailyDungeonGoesOnPhaseAfterPhaseWithTheChosenBuffs) {
    std::vector<BattleBuffWrapper> offered;
    std::function<void(const BattleBuffWrapper&, bool)> choose;
    // Keeps the callback instead of answering, so the test decides how long the choice stays open.
    Screens::DailyDungeonBuffs.Open = [&](bool, const std::vector<BattleBuffWrapper>& offers, auto onChosen) {
        offered = offers;
        choose = onChosen;
    };
    Begin(ParamsOf("undercroft"));
    // Start time, tracker and number of heroes are noted in the first phase and compared in the
    // second, where they must be the same.
    const double started = Result().TimeStarted;
    const auto tracker = Units->PlayerUnits()[0]->DataTracker;
    const int heroes = Units->PlayerUnits().Count();
    Units->PlayerUnits()[0]->Die();
    // Kills whatever is there in every frame, since enemies may appear later, until the screen has
    // been opened and choose is set.
    RunFramesUntil(
        [&] {
            Kill(Enemies());
            return bool(choose);
        },
        STEP);
    ASSERT_EQ(offered.size(), 3u);
    // A second without an answer must leave the battle waiting, with no loading panel over the
    // choice.
    Robot::Run(1);
    EXPECT_TRUE(Battle->Initializing());
    EXPECT_FALSE(Robot::Find("GameStateLoadingPanel"));

    BattleBuffWrapper chosen = offered[0];
    // The offer is swapped for a known buff that is limited to tanks. Hero 0 must have it once in
    // the next phase and hero 1 not at all.
    chosen.BattleBuff._buffDataReference = Get<BuffData>("lucky-penny");
    chosen.Restriction = {};
    chosen.Restriction._roleRestriction = ClassRoleType::Tank;
    choose(chosen, true);
    // A second answer to the same question must change nothing: the buff is there once and the
    // skip is counted once.
    choose(chosen, true);
    Step();
    ASSERT_EQ(Units->PlayerUnits().Count(), heroes);
    EXPECT_TRUE(Units->PlayerUnits()[0]->IsAlive());
    EXPECT_EQ(Units->PlayerUnits()[0]->DataTracker, tracker);
    EXPECT_EQ(CountBuff(*Units->PlayerUnits()[0], Get<BuffData>("lucky-penny")), 1);
    EXPECT_EQ(CountBuff(*Units->PlayerUnits()[1], Get<BuffData>("lucky-penny")), 0);
    Step();  // the one before may have gone to loading
    EXPECT_GT(Encounters->BattleTime(), 0);
    // With a cadence of 5, for example, skipped would be 4 and the score 4 + 1 + 4 = 9, where the
    // 1 is the phase that was fought and won.
    const int skipped = Records->Globals()->_dailyDungeonMiniBossCadence - 1;
    EXPECT_EQ(Result().LeaderboardScore, skipped + 1 + skipped);
    EXPECT_EQ(Result().DailyDungeonResult->SkipAheadUsed, 1);
    EXPECT_GE(ServiceLocator::Get<RandomManager>()->GetUsageCount(RandomType::DungeonMapper), skipped);

    // The first argument would mark the battle as quit, the second marks it as timed out. The
    // checks after it show that one result spans both phases: it keeps the first start time and
    // the enemies beaten before the choice.
    Encounters->ForceEndCombat(false, true);
    EXPECT_TRUE(Finish().TimedOut);
    EXPECT_EQ(Result().TimeStarted, started);
    EXPECT_EQ(Result().EnemiesDefeated.Get("bog-troll"), 2);
    EXPECT_TRUE(Result().DailyDungeonResult->DailyBuffModifier);
}

TEST_F(BattleLoadSubStateTest, OnlyALesserBossWhoFallsInGoodTimeLetsThePlayerSkipAhead) {
    // A cadence of 1 makes every phase a lesser boss, so each of the three rounds ends in a
    // choice.
    Records->Globals()->_dailyDungeonMiniBossCadence = 1;
    Records->Globals()->_dailyDungeonSkipAheadTimer = 0.5f;
    std::vector<bool> maySkip;
    Screens::DailyDungeonBuffs.Open = [&](bool skipAheadActive, const std::vector<BattleBuffWrapper>& offers, auto onChosen) {
        maySkip.push_back(skipAheadActive);
        onChosen(offers[0], false);
    };
    Begin(ParamsOf("undercroft"));
    // The boss lives on for that many steps after his wound. Ten stay within the half second
    // allowed and twenty exceed it, and the third round shows that one slow win does not spoil the
    // next.
    for (int framesWounded : {10, 20, 10}) {
        WinUntil([this] { return Enemies().Any(); });
        Encounters->CurrentEncounter()->DungeonSection()->RoomTriggerHit();
        Enemies()[0]->HitPointsStat()->SetCurrent(Enemies()[0]->HitPointsStat()->Max() / 2);
        for (int i = 0; i < framesWounded; i++)
            Step();
        // The count is captured by value when the lambda is made, so the wait ends with the next
        // choice and not with an earlier one.
        WinUntil([&, before = maySkip.size()] { return maySkip.size() > before; });
    }
    EXPECT_EQ(maySkip, (std::vector{true, false, true}));
}

TEST_F(BattleLoadSubStateTest, AClosingSceneThatNeverEndsHoldsTheNextPhaseUpForTwentySeconds) {
    Records->Globals()->_dailyDungeonMiniBossCadence = 1;
    Begin(ParamsOf("undercroft"));
    // A disabled sequence does not report its end, so only the time limit can move the battle on.
    Battle->CinematicSequence(CinematicBattleSequenceType::Defeat)->SetEnabled(false);
    WinUntil([this] { return Battle->CurrentStateName() == "BattleEndSubState"; });
    float seconds = 0;
    // The bound of 30 keeps the test from hanging if the limit of 20 seconds fails to take effect.
    for (; Battle->CurrentStateName() == "BattleEndSubState" && seconds < 30; seconds += STEP)
        Step();
    EXPECT_NEAR(seconds, 20, 0.2);
    EXPECT_TRUE(TookError("_cameraComplete not set to true after 20 seconds"));
    EXPECT_EQ(Battle->CurrentStateName(), "BattleInProgressState");
}

TEST_F(BattleLoadSubStateTest, AChoiceWithoutOffersIsSkipped) {
    Records->Globals()->_dailyDungeonMiniBossBuffRandomizer->_battleBuffsList.clear();
    Screens::DailyDungeonBuffs.Open = [](auto&&...) { ADD_FAILURE(); };
    // The listener holds its own share of the counter, so the number stays valid even if it is
    // called after the test body has ended. It is added before Begin so that the first phase
    // counts too.
    auto phases = std::make_shared<int>();
    Battle->OnBattleActive.AddListener([phases] { ++*phases; });
    Begin(ParamsOf("undercroft"));
    // The third phase is reached only if two choices have been passed over without opening the
    // screen.
    WinUntil([&] { return *phases == 3; });
}

TEST_F(BattleLoadSubStateTest, WhoSkipsAheadHasTheBuffsOfTheBossesBehindHimAndNoEasierFoes) {
    // The number of buffs is not simply the level divided by LevelsEach: 40 and 10 give 2, while
    // 29 and 10 give 0. With LevelsEach at 0 nothing is skipped, so a division by zero must be
    // avoided. Two skipped bosses raise the difficulty from 8 to 18, which keeps the foes in step
    // with the progress granted.
    const struct {
        bool Wished;
        int Level, LevelsEach;
        size_t Buffs;
        int Difficulty = 8;  // of the first lesser boss that he meets
    } cases[] = {{true, 10, 10, 0}, {true, 29, 10, 0}, {true, 40, 10, 2, 18},
                 {true, 40, 0, 0},  {true, 1, 2, 0},   {false, 40, 10, 0}};
    for (const auto& one : cases) {
        ServiceLocator::Get<AccountManager>()->UserPrefs()->DailyDungeonSkipAhead = one.Wished;
        Records->Globals()->_dailyDungeonAccountLevelsPerMiniBossSkip = one.LevelsEach;
        ChangeAccount([&](UserAccount& account) { account.AccountProgress.Edit().AccountLevel = one.Level; });
        Begin(ParamsOf("undercroft"));
        EXPECT_EQ(Result().DailyDungeonResult->SelectedBuffs.size(), one.Buffs) << one.Level << " " << one.LevelsEach;
        EXPECT_EQ(Encounters->RemainingEncounters().back()->DifficultyLevel, one.Difficulty)
            << one.Level << " " << one.LevelsEach;
    }
}

TEST_F(BattleLoadSubStateTest, ABattleThatCanNotBeginEndsInABoxAndHasNoResult) {
    // Each failure must both throw out of Begin and show the box, and the logged reason tells
    // which check stopped the loading. Errors are forgotten and the box is closed afterwards, so
    // that the next case cannot pass on what this one left behind.
    auto expectBox = [&](std::shared_ptr<BattleStartParameters> params, std::string_view reason) {
        EXPECT_THROW(Begin(params), std::runtime_error) << reason;
        EXPECT_EQ(Robot::At<Text>("MessageBoxPanel/_message").Value(), "Failed to load combat");
        EXPECT_TRUE(TookError(reason)) << reason;
        ForgetComplaints();
        ServiceLocator::Get<UIManager>()->Close<MessageBoxPanel>(false);
        Robot::Run(1);
        EXPECT_EQ(Battle->CurrentStateName(), "BattleLoadSubState") << reason;
    };
    BattleLoadSubState::Debug_ForceBattleSceneLoadFailure = true;
    expectBox(ParamsOf("toll-bridge"), "Failed to load combat scene: The Toll Bridge");
    BattleLoadSubState::Debug_ForceBattleSceneLoadFailure = false;

    // The records are not restored between the cases, so the damage adds up. Each case needs
    // either another battle or a check that comes before those already failing.
    Records->Get<PvPGlobalsData>()->_tacticsOptions.clear();
    expectBox(Bout({"durgan"}), "Failed loading assets for combat The Arena");
    Get<BattleData>("founders-armoury")->_dungeonSections.clear();
    expectBox(ParamsOf("founders-armoury"), "the dungeon has no rooms");
    Records->Globals()->_weaponDungeonBossSections.clear();
    expectBox(ParamsOf("undercroft"), "no rooms to draw from");
    // The boss rooms are still missing here, yet the cadence is the reason expected: it is checked
    // before rooms are drawn. In the same way the missing world below must be noticed before the
    // cadence of 0.
    Records->Globals()->_dailyDungeonMiniBossCadence = 0;
    expectBox(ParamsOf("undercroft"), "cadence");
    for (WorldData* world : AllRecords<WorldData>())
        world->_allowTilesetForDailyDungeon = false;
    expectBox(ParamsOf("undercroft"), "no world");
    // The fixture's destructor does not reset these two, so the loop switches each off again
    // itself. The toll bridge is used because none of the records emptied above stopped it from
    // loading.
    for (bool* fault : {&AssetManager::Debug_ForceLoadingError, &AssetManager::Debug_ForcePreloadError}) {
        *fault = true;
        expectBox(ParamsOf("toll-bridge"), "made to fail");
        *fault = false;
    }
}
