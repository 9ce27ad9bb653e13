/*
 * Plays the game from its launch to the home screen, moves the clock past midnight and counts how
 * often DayBegan is raised. The account must have been renewed before the signal comes, since the
 * listener compares its last daily refresh with today. The tests put a battle, a cut line or a
 * slow login in the way and expect the day to begin once that is over.
 */
#include "account/AccountManager.h"
#include "battle/session/BattleBridgeState.h"
#include "meta/home/HomeState.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/start/ClientTest.h"

static constexpr const char* LOGIN = "/api/auth/login";

/// Midnight, met in different ways.
struct DayBeganTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        Accounts().DayBegan.AddListener([this] {
            Days++;
            EXPECT_EQ(UnixTimeUtility::FromUnixTime(Account().AchievementInfo->LastDailyRefresh).Date(),
                      UnixTimeUtility::Today());
        });
        Robot::Run(1);
        EXPECT_EQ(Days, 0);
    }
    static AccountManager& Accounts() { return *ServiceLocator::Get<AccountManager>(); }
    void PassMidnight() {
        // Older calls are dropped, so a login that is found later was made after midnight.
        Servers.TakeCalls();
        Clock::Set(UnixTimeUtility::ToUnixTime(UnixTimeUtility::Today().AddDays(1)) + 1);
    }
    bool IsAsked() {
        // TakeCalls empties the list, so a second IsAsked in a row needs another login.
        return WaitUntil([this] {
            return std::ranges::any_of(Servers.TakeCalls(), [](auto& call) { return call.find(LOGIN) != std::string::npos; });
        });
    }
    void ExpectOneDay() {
        EXPECT_TRUE(WaitUntil([this] { return Days > 0; }));
        // One more refresh and some more time give the signal the chance to come twice.
        Await(Accounts().RefreshAccount());
        Robot::Run(30);
        EXPECT_EQ(Days, 1);
    }
    int Days = 0;
};

TEST_F(DayBeganTest, ItComesOnceForEachDay) {
    // Days is set back after each round, so the second midnight has to raise the signal anew.
    for (int day = 0; day < 2; day++, Days = 0) {
        PassMidnight();
        ExpectOneDay();
    }
}

TEST_F(DayBeganTest, ItWaitsForTheEndOfABattle) {
    const std::vector<Shared<Character>> heroes(Account().Characters->begin(), Account().Characters->begin() + 3);
    auto* states = ServiceLocator::Get<GameStateManager>();
    states->GetState<BattleBridgeState>()->LoadBattle(Records().Get<BattleData>("toll-bridge"), heroes,
                                                      {.PlayerComp = {heroes}, .MainTank = heroes[0]});
    PassMidnight();
    Robot::Run(3);
    EXPECT_EQ(Days, 0);
    states->ChangeState<HomeState>();
    ExpectOneDay();
}

TEST_F(DayBeganTest, ItWaitsForTheConnection) {
    Servers.Set({.What = Fault::CutLine, .Path = LOGIN});
    PassMidnight();
    ASSERT_TRUE(IsAsked() && IsAsked());
    EXPECT_EQ(Days, 0);
    Servers.Set({});
    ExpectOneDay();
    ForgetComplaints();
}

TEST_F(DayBeganTest, ALateAccountDoesNotUndoWhatWasDoneMeanwhile) {
    // The login is still under way while the name changes, so its answer is older than the new
    // name and must not bring back the old one.
    Servers.Set({.What = Fault::Slow, .Path = LOGIN, .Seconds = 60});
    PassMidnight();
    ASSERT_TRUE(IsAsked());
    ASSERT_TRUE(Await(Accounts().ChangeUserName("Afterwards")));
    Servers.Set({});
    EXPECT_TRUE(WaitUntil([this] { return Days > 0; }));
    EXPECT_EQ(Account().UserInfo->GuildName, "Afterwards");
}
