#include "model/account/AchievementInfo.h"
#include "model/account/ExpeditionInfo.h"
#include "model/characters/CharacterClassData.h"
#include "model/net/ExpeditionRequests.h"
#include "tests/server/CallerTest.h"

struct ExpeditionCallsTest : CallerTest {
    static std::string Send(const std::string& who) { return R"("ExpeditionsToStartWithCharacters": {)" + who + "}"; }
    static std::string Id(int slot) { return Format(R"("ExpeditionId": "expedition-{0}")", slot); }
    static inline const std::string ALL = R"("CollectAll": true)", ONE_MORE = R"("UpgradeType": 1)";

    void AddSlot() { Do(EXPEDITION_UPGRADE, ONE_MORE); }
    static void Wait(double seconds) { Clock::Stop(Clock::Now() + seconds); }
    /// Of each slot, and whoever is away.
    std::string Levels() {
        std::string text;
        for (auto& expedition : Me().ExpeditionInfo->Expeditions) {
            text += NumberText(expedition->Level);
            for (const std::string& hero : expedition->Characters)
                text += hero;
        }
        return text + Hero("ann").ExpeditionId + Hero("bob").ExpeditionId;
    }
};

TEST_F(ExpeditionCallsTest, EverybodyLeavesOrNobody) {
    AddSlot();
    const std::pair<const char*, const char*> REFUSED[] = {
        {"", "400 Nobody is sent"},
        {R"("expedition-1": [])", "400 Each goes alone"},
        {R"("expedition-1": ["ann", "bob"])", "400 Each goes alone"},
        {R"("expedition-1": ["ann"], "expedition-2": ["ann"])", "409 That hero is away already"},
        {R"("expedition-1": ["ann"], "expedition-2": ["cid"])", "403 That hero isn't yours"},
        {R"("expedition-1": ["ann"], "expedition-3": ["bob"])", "404 There is no such expedition"},
        {R"("expedition-1": ["ann"], "expedition-2": ["bob"])", "403 Epic heroes don't go on expeditions"}};
    Records().Get<CharacterClassData>("mage")->_characterRarity = CharacterRarity::Epic;
    for (auto [who, why] : REFUSED)
        EXPECT_EQ(Refused(EXPEDITION_START, Send(who)), why) << who;
    Do(EXPEDITION_START, Send(R"("expedition-1": ["ann"])"));
    Wait(9999);
    Records().Get<CharacterClassData>("mage")->_characterRarity = CharacterRarity::Common;
    EXPECT_EQ(Refused(EXPEDITION_START, Send(R"("expedition-1": ["bob"])")), "409 Somebody is on that road already");
    EXPECT_EQ(Refused(EXPEDITION_START, Send(R"("expedition-2": ["ann"])")), "409 That hero is away already");
}

TEST_F(ExpeditionCallsTest, EachComesBackOnceByTheClockWithWhatIsHis) {
    AddSlot();
    Edit([](Caller& me) { me.Account.AchievementInfo.Edit().Achievements["anns-feat"].State = AchievementState::Claimed; });
    Do(EXPEDITION_START, Send(R"("expedition-1": ["bob"], "expedition-2": ["ann"])"));
    Wait(3600);
    EXPECT_EQ(Refused(EXPEDITION_COLLECT, Id(1)), "409 Nobody is back from there");
    EXPECT_EQ(Refused(EXPEDITION_COLLECT, ALL), "409 Nobody is back yet");
    Wait(1);
    EXPECT_EQ(Refused(EXPEDITION_CANCEL, Id(1)), Refused(EXPEDITION_SPEED_UP, Id(1)));
    EXPECT_EQ(Text(Do(EXPEDITION_COLLECT, ALL).Loot), "CharacterXP 30, iron 1, ann 3") << "her heart adds a shard";
    EXPECT_EQ(Format("{0} {1} {2}", Hero("bob").XPProgress, Hero("ann").XPProgress, Hero("ann").ShardProgress), "30 0 3");
    EXPECT_EQ(Refused(EXPEDITION_COLLECT, ALL), "409 Nobody is back yet");
    EXPECT_EQ(Levels(), "00");
}

TEST_F(ExpeditionCallsTest, GemsBringAHeroBackAndCallingHimBackCostsTheReward) {
    Do(EXPEDITION_START, Send(R"("expedition-1": ["ann"])"));
    Wait(1800);
    Do(EXPEDITION_SPEED_UP, Id(1));
    EXPECT_EQ(Has("gems"), 90);
    EXPECT_EQ(Refused(EXPEDITION_SPEED_UP, Id(1)), "409 Nobody is on that road now");
    EXPECT_EQ(Text(Do(EXPEDITION_COLLECT, Id(1)).Loot), "CharacterXP 30, iron 1");
    Do(EXPEDITION_START, Send(R"("expedition-1": ["ann"])"));
    Do(EXPEDITION_CANCEL, Id(1));
    EXPECT_EQ(Levels(), "0");
    EXPECT_EQ(Hero("ann").XPProgress, 30);
    Do(EXPEDITION_START, Send(R"("expedition-1": ["ann"])"));
    Edit([](Caller& me) { me.Account.Currencies.Edit().Items["gems"] = 19; });
    EXPECT_EQ(Refused(EXPEDITION_SPEED_UP, Id(1)), "402 You can't afford that");
}

TEST_F(ExpeditionCallsTest, SlotsAndLevelsAreBoughtInTheirOrder) {
    Do(EXPEDITION_START, Send(R"("expedition-1": ["ann"])"));
    Wait(3601);
    Do(EXPEDITION_UPGRADE, Id(1));
    EXPECT_EQ(Refused(EXPEDITION_UPGRADE, Id(1)), "403 That expedition can't be improved now");
    EXPECT_EQ(Text(Do(EXPEDITION_COLLECT, Id(1)).Loot), "CharacterXP 70") << "who is back doesn't leave again";
    AddSlot();
    EXPECT_EQ(Refused(EXPEDITION_UPGRADE, ONE_MORE), "403 Unlock at account level 4");
    EXPECT_EQ(Format("{0} {1} {2}", Levels(), Has("gold"), Has("gems")), "10 700 70");
    EXPECT_EQ(Me().AchievementInfo->Achievements.Find("ramblers")->Progress, (std::vector{1, 1, 2, 1})) << "all of it counts";
    Give({Loot(LootType::AccountLevelXP, 200)});
    AddSlot();
    EXPECT_EQ(Refused(EXPEDITION_UPGRADE, ONE_MORE), "403 There are no more expeditions");
    Edit([](Caller& me) { me.Account.FeatureUnlocks.Edit().clear(); });
    EXPECT_EQ(Refused(EXPEDITION_UPGRADE, Id(2)), Refused(EXPEDITION_START, Send(R"("expedition-1": ["ann"])")));
}

TEST_F(ExpeditionCallsTest, AnOldAccountGetsItsSlotAndAClockThatRanAheadKeepsNobodyAway) {
    Edit([](Caller& me) { me.Account.ExpeditionInfo.Edit().Expeditions.clear(); });
    Do(EXPEDITION_START, Send(R"("expedition-1": ["ann"])"));
    Wait(-86'400);
    EXPECT_EQ(Refused(EXPEDITION_COLLECT, Id(1)), "409 Nobody is back from there");
    Do(EXPEDITION_UPGRADE, ONE_MORE);
    Wait(3601);
    Do(EXPEDITION_COLLECT, Id(1));
    EXPECT_EQ(Levels(), "00");
}

TEST_F(ExpeditionCallsTest, WhoIsOnHisWayComesBackInTimeThoughHisRoadIsImproved) {
    Do(EXPEDITION_START, Send(R"("expedition-1": ["ann"])"));
    Wait(1800);
    Do(EXPEDITION_UPGRADE, Id(1));
    Wait(1801);
    EXPECT_EQ(Text(Do(EXPEDITION_COLLECT, Id(1)).Loot), "CharacterXP 70");
}
