/*
 * Shows single challenge cards without a server and checks which buttons can be pressed and what
 * the texts say. A test writes stars and drops into the account and then initialises the card
 * again, in this order, so that the card shows the new progress. The same card is used for all
 * cases of a test, so nothing of the case before may remain on it.
 */
#include "model/account/UserAccount.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/modes/ChallengeData.h"
#include "model/time/UnixTimeUtility.h"
#include "modes/challenges/ChallengeBattleCardHighScore.h"
#include "tests/content/AdvancedScreenTest.h"

struct ChallengeBattleCardTest : AdvancedScreenTest {
    ChallengeBattleCardTest() { Clock::Set(WEDNESDAY); }
    void SetProgress(const std::string& battle, int stars, const StringIntDictionary& drops = {}) {
        Change([&](UserAccount& account) {
            AccountBattleProgress& progress = account.AccountBattleProgress.Edit()[battle];
            // The number of stars is cast straight to the state, so 3 has to mean three stars.
            progress.Progress = BattleProgressState(stars);
            progress.LootDropped = drops;
        });
    }
    void ShowBattle(ChallengeBattleCard& card, const char* challenge, const char* battle) {
        card.Init(Records().Get<ChallengeData>(challenge), Records().Get<BattleData>(battle));
    }
    static bool CanPress(const char* button) { return Robot::At<Button>(button).Interactable(); }

    UIManager* Panels = Make({"MessageBoxPanel"});  // it makes the reward cards
    static constexpr double WEDNESDAY = 1'770'202'800;
};

TEST_F(ChallengeBattleCardTest, BattlesOpenInTurnAndThreeStarsCanBeFarmed) {
    auto& card = Show<ChallengeBattleCard>("<StarBattleCard/>");
    // Progress adds up from case to case. "toll-wagon" is closed at first because "toll-cart" has
    // no stars; with stars of its own it opens, although "toll-cart" still has none. Two stars do
    // not allow farming, three do.
    const std::tuple<const char*, int, bool, bool> CASES[] = {
        {"toll-cart", 0, true, false}, {"toll-wagon", 0, false, false}, {"toll-wagon", 2, true, false},
        {"toll-wagon", 3, true, true}, {"toll-barge", 3, true, true},
    };
    for (const auto& [battle, stars, canFight, canFarm] : CASES) {
        SCOPED_TRACE(battle + std::to_string(stars));
        if (stars > 0)
            SetProgress(battle, stars);
        ShowBattle(card, "tax-day", battle);
        EXPECT_EQ(CanPress("_fightButton"), canFight);
        EXPECT_EQ(CanPress("_farmButton"), canFarm);
        EXPECT_EQ(CountShown("_filledStars"), stars);
    }
}

TEST_F(ChallengeBattleCardTest, AHaulIsMultipliedAndNeverOverflows) {
    auto& card = Show<ChallengeBattleCardHighScore>("<HighScoreBattleCard/>");
    // The number of mimics counts the kinds in the drops, not their amounts: three keys give 3,
    // even though one has no record, and two billion of a single kind give 1. The gold of that
    // last haul would exceed an int and stops at its greatest value.
    const std::tuple<int, StringIntDictionary, const char*, const char*> CASES[] = {
        {0, {}, "0", "0 Mimics"},
        {3, {}, "100", "0 Mimics"},
        {3, {{"mimic-chest-1", 1}, {"mimic-chest-10", 2}, {"gone-since", 5}}, "1,000", "3 Mimics"},
        {3, {{"mimic-chest-10", 2'000'000'000}}, "2,147,483,647", "1 Mimics"},
    };
    for (const auto& [stars, drops, gold, mimics] : CASES) {
        SetProgress("the-cellar", stars, drops);
        ShowBattle(card, "spring-cleaning", "the-cellar");
        EXPECT_EQ(TextAt("_highScoreText"), gold);
        EXPECT_EQ(TextAt("_highScoreCount"), mimics);
    }
    // The unknown drop is logged rather than fatal. It must be the first complaint, so the cases
    // before it logged none.
    EXPECT_EQ(LoggedErrors().front(), "No data for guid gone-since in data manager");
    ForgetComplaints();
}
