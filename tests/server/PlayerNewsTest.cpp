/*
 * Compares two states of an account and checks which chat lines the difference gives rise to. Each
 * test passes account sections as JSON; the fixture parses one account without them and one with
 * them, hands both to NewsOf and returns each message as its type number and text. The names in
 * the lines come from the small set of records given to the constructor.
 */
#include "server/PlayerNews.h"
#include "engine/base/Json.h"
#include "model/account/UserAccount.h"
#include "tests/model/RulesTest.h"

struct PlayerNewsTest : RulesTest {
    PlayerNewsTest()
        : RulesTest(R"([{"UnitData": "morwen", "_name": "Morwen"}, {"UnitData": "odo", "_name": "Odo"},
            {"WorldData": "fens", "_name": "The Fens", "_battles": ["bridge", "market"]}, {"BattleData": "bridge"}, {"BattleData": "market"},
            {"ScheduledEventData": "fair", "_name": "The Fair", "_achievements": ["all"], "_featuredAchievement": "all"},
            {"AchievementData": "all"}, {"ScheduledEventData": "gifts", "_name": "Gifts"}])") {}

    /// After a call that brought these sections.
    static std::vector<std::string> News(const std::string& sections, const std::string& name = "Ravens") {
        // Both accounts share these fields. In the second one `sections` follows them and may
        // repeat a key such as AccountProgress; the tests rest on the later one counting.
        const std::string before =
            R"("Id": "me", "UserInfo": {"GuildName": ")" + name + R"("}, "AccountProgress": {"AccountLevel": 4},
            "AccountBattleProgress": {"bridge": {"Progress": 1}}, "Characters": [])";
        std::vector<std::string> news;
        for (const ChatMessage& message :
             NewsOf(FromJson<UserAccount>("{" + before + "}"), FromJson<UserAccount>("{" + before + ", " + sections + "}")))
            news.push_back(Format("{0} {1}", message.MessageType, message.Message));
        return news;
    }
};

TEST_F(PlayerNewsTest, TellsOfGreatHeroesFinishedWorldsAndRoundLevels) {
    using Lines = std::vector<std::string>;
    const std::string heroes =
        R"("Characters": [{"UnitDataID": "morwen", "CurrentTier": 3}, {"UnitDataID": "odo", "CurrentTier": 1}])";
    EXPECT_EQ(News(heroes), Lines{"2 Ravens has recruited Morwen!"});
    EXPECT_EQ(News(heroes, "me"), Lines{}) << "has no name yet";
    EXPECT_EQ(News(R"("AccountBattleProgress": {"bridge": {"Progress": 1}, "market": {"Progress": 2}})"),
              Lines{"3 Ravens has finished The Fens!"});
    // Three at the bridge don't make up for the market, since the world lists both battles.
    EXPECT_EQ(News(R"("AccountBattleProgress": {"bridge": {"Progress": 3}})"), Lines{});
    // From 4 to 6 the account passes 5, which is told although it isn't the level he now has.
    EXPECT_EQ(News(R"("AccountProgress": {"AccountLevel": 6})"), Lines{"3 Ravens has reached level 5!"});
}

TEST_F(PlayerNewsTest, TellsOfTheLastRewardOfAnEvent) {
    using Lines = std::vector<std::string>;
    EXPECT_EQ(News(R"("AchievementInfo": {"Achievements": {"all": {"State": 1}}})"), Lines{});
    EXPECT_EQ(News(R"("AchievementInfo": {"Achievements": {"all": {"State": 2}}})"),
              Lines{"4 Ravens has won the last reward of The Fair!"});
    auto calendar = [](const char* list, const char* claimed) {
        // Format turns doubled braces into single ones. Gifts names no featured achievement, so
        // the claims decide whether its last reward is won.
        return Format(R"("EventInfo": {{"{0}": [{{"$type": "Common.Account.ConsecutiveLoginUserEvent, Common", "EventId": "gifts",
            "LoginRewardsClaimed": [{1}]}}]}})",
                      list, claimed);
    };
    EXPECT_EQ(News(calendar("ActiveEvents", "1, 0")), Lines{});
    EXPECT_EQ(News(calendar("EventHistory", "1, 1")), Lines{"4 Ravens has won the last reward of Gifts!"});
}
