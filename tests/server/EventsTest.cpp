#include "model/account/AchievementInfo.h"
#include "model/account/MailBox.h"
#include "model/account/UserEventInfo.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventData.h"
#include "model/net/AchievementRequests.h"
#include "model/net/EventRequests.h"
#include "tests/server/CallerTest.h"
#include <set>

static constexpr double HOUR = 3600, DAY = 24 * HOUR;

/// What runs for the player of CallerTest, from Monday, 3 March 2025, at noon.
struct EventsTest : CallerTest {
    /// With a call at that time, which gives nothing.
    void ComeAt(double hours) {
        Clock::Stop(MONDAY_NOON + hours * HOUR);
        Do(REFRESH_DAILY_ACHIEVEMENTS, "");
    }
    std::string Running() {
        std::string ids;
        for (auto& event : Me().EventInfo->ActiveEvents)
            ids += (ids.empty() ? "" : " ") + event->EventId;
        return ids;
    }
    const UserEvent& Event(const std::string& id) {
        for (auto& event : Me().EventInfo->ActiveEvents)
            if (event->EventId == id)
                return *event;
        throw std::out_of_range(id);
    }
    std::string Quest(const std::string& id) {
        const Achievement* quest = Me().AchievementInfo->Achievements.Find(id);
        return quest ? std::to_string(quest->Progress.empty() ? 0 : quest->Progress[0]) +
                           std::array{"", " ready", " claimed"}[size_t(quest->State)]
                     : "none";
    }
    std::string Letters() {
        std::string text;
        for (auto& letter : Me().MailBox->Inbox)
            text += letter->Subject + ": " + Text(letter->ItemsToClaim) + "; ";
        return text;
    }
    static std::string Naming(const std::string& id) { return R"("EventId": ")" + id + '"'; }
    static std::string Collecting(const std::string& id, bool isPremium = false) {
        return Format(R"("AchievementId": "{0}", "CollectPremium": {1})", id, isPremium ? "true" : "false");
    }
};

TEST_F(EventsTest, EachRoundBeginsOnceAndANewOneEndsTheOld) {
    EXPECT_EQ(Running(), "") << "he isn't known well enough";
    OpenEvents();
    EXPECT_EQ(Running(), "gifts list fair pass");
    const double first = Event("pass").StartDate;
    Do(CLAIM_LOGIN_REWARD, Naming("gifts"));
    ComeAt(24);
    EXPECT_EQ(Text(Do(CLAIM_LOGIN_REWARD, Naming("gifts")).Loot), "gems 20");
    EXPECT_EQ(Running(), "list fair pass") << "who has all gifts has had the event";
    ComeAt(36.5);
    EXPECT_EQ(Running(), "pass") << "two days from midnight on";
    EXPECT_EQ(Event("pass").StartDate, first);
    Give({Loot(LootType::Currency, 9, "chalk"), Loot(LootType::Currency, 1, "mug")});
    ComeAt(7 * 24);
    EXPECT_EQ(Running(), "fair pass");
    EXPECT_EQ(Event("pass").StartDate, first + 7 * DAY);
    EXPECT_EQ(Has("chalk") + Has("mug"), 0) << "both were of the old season";
}

TEST_F(EventsTest, WhatStartsByItselfForAPriceTakesItAgainOnlyIfItMayRepeat) {
    auto& fair = *Records().Get<ScheduledEventData>("fair");
    fair._scheduleType = ScheduleType::Currency;
    fair._autoStartIfCanAfford = true;
    fair._allowRepeat = false;
    fair._startCost = CostData(Records().Get<CurrencyData>("gems"), 10);
    OpenEvents();
    EXPECT_EQ(Running(), "gifts list fair pass");
    ComeAt(48.5);
    EXPECT_EQ(Running(), "gifts pass");
    EXPECT_EQ(Has("gems"), 90);
    fair._allowRepeat = true;
    ComeAt(49);
    EXPECT_EQ(Running(), "gifts pass fair");
    EXPECT_EQ(Has("gems"), 80);
}

TEST_F(EventsTest, ACalendarByVisitsGivesItsNextDayOncePerDate) {
    OpenEvents();
    const std::string tomorrow = Naming("gifts") + R"(, "CustomLoginDate": 1741046400)";
    EXPECT_EQ(Text(Do(CLAIM_LOGIN_REWARD, tomorrow).Loot), "gold 1");
    EXPECT_EQ(Refused(CLAIM_LOGIN_REWARD, tomorrow), "409 There is nothing to claim today");
    EXPECT_EQ(Refused(CLAIM_LOGIN_REWARD, Naming("fair")), "409 There is nothing to claim today");
    EXPECT_EQ(Refused(CLAIM_LOGIN_REWARD, Naming("nothing")), "404 There is no such event");
    ComeAt(5 * 24);
    EXPECT_EQ(Text(Do(CLAIM_LOGIN_REWARD, tomorrow).Loot), "gems 20");
}

TEST_F(EventsTest, QuestsCountOnceTheirDayIsOpenAndWhatWasLeftComesByLetter) {
    OpenEvents();
    Fight("bridge", 1);
    EXPECT_EQ(Quest("boots") + ", " + Quest("bread") + ", " + Quest("all-listed") + ", " + Quest("stall"),
              "1 ready, none, 1, 1 ready");
    EXPECT_EQ(Text(Do(COLLECT_ACHIEVEMENT, Collecting("stall")).Loot), "gems 20");
    ComeAt(12.5);
    EXPECT_EQ(Quest("stall"), "0") << "it begins anew each day";
    Fight("bridge", 1);
    EXPECT_EQ(Quest("all-listed") + ", " + Quest("stall"), "2 ready, 1 ready");
    Do(COLLECT_ACHIEVEMENT, Collecting("boots"));
    ComeAt(36.5);
    EXPECT_EQ(Letters(), "The Fair: gems 20; The List: gems 40; ") << "the newest on top";
    EXPECT_EQ(Refused(COLLECT_ACHIEVEMENT, Collecting("bread")), "409 There is nothing to claim");
    Fight("bridge", 1);
    EXPECT_EQ(Quest("stall"), "none") << "the fair is over";
}

TEST_F(EventsTest, BoxesGiveWhatEventsPromise) {
    EXPECT_EQ(Fight("bridge", 0), "gold 1");
    OpenEvents();
    Fight("bridge", 1);
    EXPECT_EQ(Fight("bridge", 1), "gold 10, CharacterXP 30, gold 10, CharacterXP 30, chalk 2");
    EXPECT_EQ(Event("pass").SpecialLootRolls, 2);
}

TEST_F(EventsTest, ThePassPaysBothHalvesOnceAndSellsItsNextLevel) {
    OpenEvents();
    EXPECT_EQ(Text(Do(PURCHASE_MAIN_TRACK_ACHIEVEMENT, Naming("pass")).Loot), "chalk 10");
    EXPECT_EQ(Quest("place-1") + ", " + Quest("place-2"), "10 ready, 10");
    EXPECT_EQ(Refused(COLLECT_ACHIEVEMENT, Collecting("place-1", true)), "409 There is nothing to claim");
    Give({Loot(LootType::Currency, 1, "mug")});
    EXPECT_EQ(Text(Do(COLLECT_ACHIEVEMENT, Collecting("place-1", true)).Loot), "gold 1");
    EXPECT_EQ(Refused(COLLECT_ACHIEVEMENT, Collecting("place-1", true)), "409 There is nothing to claim");
    EXPECT_EQ(Refused(COLLECT_ACHIEVEMENT, Collecting("place-2", true)), "409 There is nothing to claim");
    EXPECT_EQ(Text(Do(PURCHASE_MAIN_TRACK_ACHIEVEMENT, Naming("pass")).Loot), "chalk 20");
    EXPECT_EQ(Has("gems"), 100 - 5 - 8);
    EXPECT_EQ(Refused(PURCHASE_MAIN_TRACK_ACHIEVEMENT, Naming("pass")), "409 There is no further level");
    const std::string all = R"("IncludePremium": true, "EventToCollect": "pass")";
    EXPECT_EQ(Text(Do(COLLECT_ALL_ACHIEVEMENTS, all).Loot), "gems 20, gems 20, gold 1");
    EXPECT_EQ(Text(Do(COLLECT_ALL_ACHIEVEMENTS, all).Loot), "");
}

TEST_F(EventsTest, MissionsChangeDailyAndNoneComesTwiceWhileOthersAreLeft) {
    OpenEvents();
    const std::vector<std::string> first = Event("pass").ActiveRepeatableAchievements;
    ASSERT_EQ(first.size(), 2u);
    Fight("bridge", 1);
    EXPECT_EQ(Refused(COLLECT_ACHIEVEMENT, Collecting(first[1])), "403 That needs the pass");
    EXPECT_EQ(Has("chalk"), 2);
    ComeAt(12.5);
    EXPECT_EQ(Has("chalk"), 12) << "what was done counts, though nobody came for it";
    std::set<std::string> seen(first.begin(), first.end());
    const auto& second = Event("pass").ActiveRepeatableAchievements;
    seen.insert(second.begin(), second.end());
    EXPECT_EQ(seen.size(), 4u);
    EXPECT_EQ(Quest(first[0]), "none");

    Give({Loot(LootType::Currency, 10, "chalk")});
    Fight("bridge", 1);
    ComeAt(7 * 24);
    EXPECT_EQ(Letters(), "The Pass: gems 40; The Fair: gems 20; The List: gems 60; ") << "the last mission opened place 2";
}
