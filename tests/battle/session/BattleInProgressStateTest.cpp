/*
 * Checks how a battle ends and what its result records. The tests begin a battle, bring about an
 * end by deaths, by the clock or by quitting, and read the stars and the flags from the result.
 * The last test plays a whole battle through and compares the result with everything that was put
 * into the start parameters or happened on the way.
 */
#include "engine/device/Device.h"
#include "model/loot/LootBoxData.h"
#include "model/squads/FormationData.h"
#include "tests/battle/session/FightTest.h"

using BattleInProgressStateTest = FightTest;
using enum BattleProgressState;

TEST_F(BattleInProgressStateTest, StarsGoByTheShareOfHeroesWhoFell) {
    // With four heroes the cases are a share of none, a quarter, a half, three quarters and all. A
    // half and three quarters both give one star, and only the loss of everybody fails the battle.
    for (auto [fallen, stars] : {std::pair{0, Star3}, {1, Star2}, {2, Star1}, {3, Star1}, {4, NotCompleted}}) {
        Begin(ParamsOf("eel-market"));
        Kill(Units->PlayerUnits().Take(fallen));
        EXPECT_EQ(Win().Result, stars) << fallen << " of 4 fell";
        EXPECT_EQ(std::ranges::count(Result().CharacterResults, false, &CharacterBattleResult::Alive), fallen);
    }
}

TEST_F(BattleInProgressStateTest, WhereAllDeadCountsAsCompleteOnlyQuittingEarnsNothing) {
    BattleData* battle = Get<BattleData>("toll-bridge");
    // The limit of one second is what ends the case whose action does nothing. The record is
    // changed before Begin and stays so for all six battles.
    battle->_timerType = CombatTimerType::TimeLimit;
    battle->_timeLimitSeconds = 1;
    const struct {
        Action End;
        bool Quit, TimedOut;
    } ways[] = {{[&] { Kill(Units->PlayerUnits()); }, false, false},
                {[] {}, false, true},
                {[&] { Encounters->ForceEndCombat(true, false); }, true, false}};
    for (bool counts : {false, true})
        for (const auto& [end, quit, timedOut] : ways) {
            // The flag turns a lost or timed-out battle into three stars, but not one that was
            // quit. TimedOut is still reported in either case, so a result can have three stars
            // and have run out of time.
            battle->_allDeadCountsAsComplete = counts;
            Begin(ParamsOf("toll-bridge"));
            end();
            Finish();
            EXPECT_EQ(std::tuple(Result().Result, Result().ForceQuit, Result().TimedOut),
                      std::tuple(counts && !quit ? Star3 : NotCompleted, quit, timedOut));
        }
}

TEST_F(BattleInProgressStateTest, AWeaponQuestIsLostWithItsSeeker) {
    Begin(ParamsOf("founders-armoury"));
    // The seeker is the hero in slot 0. The one in slot 1 dies first to show that not just any
    // death ends the quest.
    Units->PlayerUnits()[1]->Die();
    Step();
    ASSERT_FALSE(IsOver());
    Units->PlayerUnits()[0]->Die();
    Step();
    ASSERT_TRUE(IsOver());
    EXPECT_EQ(Result().Result, NotCompleted);
}

TEST_F(BattleInProgressStateTest, TheResultTellsWhatHappened) {
    auto params = ParamsOf("toll-bridge", {{"brannoc", 3}, {"corvin", 3}, {"isolde", 3}});
    // The third hero becomes a copy marked as an NPC, so the original character keeps its own
    // flag. Isolde fights along but must be missing from the ids in the result.
    auto lent = std::make_shared<Character>(Cloned(*params->PlayerComp[0][2]));
    lent->IsNPC = true;
    params->PlayerComp[0][2] = lent;
    params->BattleStartGuid = "from-the-server";
    params->SquadFormations = {Get<FormationData>("by-the-manual")};
    Begin(params);
    EXPECT_TRUE(Device::KeepsAwake());
    // Written as Door and read back as door below, so the result finds parameters whatever their
    // case.
    Encounters->UpdateParameter("Door", 2);
    for (int i = 0; i < 2; i++)
        Encounters->LootDrop(Get<LootBoxData>("toll-bridge-spoils"), {});
    const BattleResult& result = Finish();

    EXPECT_FALSE(Device::KeepsAwake());
    EXPECT_EQ(result.Id + " " + result.BattleId + " " + result.AccountId, "from-the-server toll-bridge fighter");
    EXPECT_TRUE(result.FirstTime);
    EXPECT_GT(result.TimeToCompletion, 1);
    // The first two are clock times and the third is the battle's own duration, so a small
    // difference is allowed.
    EXPECT_NEAR(result.TimeCompleted - result.TimeStarted, result.TimeToCompletion, 0.2);
    EXPECT_GE(result.EnemiesDefeated.Get("gnasher"), 6);  // and more if the toll-keeper calls them or gets away
    EXPECT_EQ(result.LootDropped.Get("toll-bridge-spoils"), 2);
    EXPECT_EQ(result.EncounterParameters.Get("door"), 2);
    ASSERT_EQ(result.Formations.size(), 1u);
    EXPECT_EQ(result.Formations[0]._guid, "by-the-manual");
    // An ASSERT, because the next lines index the first two entries.
    ASSERT_EQ(result.CharacterIds(), (std::vector<std::string>{"brannoc", "corvin"}));
    EXPECT_TRUE(result.CharacterResults[0].IsLeader);
    EXPECT_FALSE(result.CharacterResults[1].IsLeader);
    for (const CharacterBattleResult& hero : result.CharacterResults) {
        EXPECT_GT(hero.StatTracker->GetDamageAmountDealt(StatType::HitPoints), 0);
        EXPECT_FALSE(hero.AbilityUsages.empty());
        EXPECT_GE(hero.FinalStats.Get(StatType::HitPoints), hero.FinalHealth);
        EXPECT_GT(hero.FinalHealth, 0);
    }
}
