/*
 * Fights an alliance raid through the server's endpoints and checks what becomes of its nodes,
 * bosses, letters and stored fights. A fight takes three calls in order: a member chooses a node,
 * starts the battle there, and reports the result under the id which the start gave him. The
 * stopped clock decides how long a choice holds and how much the members whom nobody plays have
 * done meanwhile. The tests read the alliance through AllianceOfNow, which brings it up to that
 * clock, and store it again after changing it by hand.
 */
#include "server/RaidBattles.h"
#include "engine/base/Random.h"
#include "engine/content/Content.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "model/net/AllianceRequests.h"
#include "model/net/BattleRequests.h"
#include "server/AllianceLife.h"
#include "tests/server/CallerTest.h"

static constexpr double MINUTE = 60, HOUR = 3600;
using Names = std::vector<std::string>;

/// The Muster, by the game's own records. Two members are played.
struct RaidBattlesTest : CallerTest {
    RaidBattlesTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {
        Clock::Stop(1'770'811'200);  // by which they choose when to fight
        // Both sign in first, because Change and Send need an account and its session. Their
        // heroes are set to level 10, which the stored fights are later checked against.
        for (const char* id : {"leader", "member"}) {
            SignIn(id);
            Server.Change(id, [&](UserAccount& account) {
                account.UserInfo.Edit().GuildName = id;
                std::vector<Shared<Character>>& heroes = account.Characters.Edit();
                heroes.clear();
                for (const char* hero : {"isolde", "durgan", "corvin", "ravenna"})
                    heroes.push_back(Neighbours::HeroOf(hero, 10));
            });
        }
        Server.Groups.Create("The Owls", "leader", true, "owls");
        // The last field tells the two players, who have true here, from the companions, who are
        // put in with false.
        Server.Groups.Put({"leader", "owls", AllianceRole::Leader, 0, Clock::Now(), true});
        Server.Groups.Put({"member", "owls", AllianceRole::Member, 0, Clock::Now(), true});
        auto owls = Server.Groups.Read("owls");
        AddToAlliance(*owls, "war-horns", 300);
        owls->Settings.ScheduleRaidWithWaitTime = false;
        // The alliance has to be stored before the raid is started, since that call works on what
        // the server holds and not on this object.
        Server.Groups.Store(*owls);
        Send("leader", START_ALLIANCE_RAID, R"("AllianceRaidId": "kings-return-muster")");
    }

    /// "200", or "403 and why".
    template <class Request, class Response>
    std::string Send(const std::string& from, const Endpoint<Request, Response>& endpoint, const std::string& fields) {
        // Session and account are filled in from the sender, so the tests write only the fields
        // that the endpoint itself needs.
        auto request = FromJson<Request>("{" + fields + "}");
        request.SessionId = Server.Find(from)->SessionId;
        *AccountIdOf(request) = from;
        Answer = Ask(endpoint, request);
        // A successful answer is a JSON object and a refusal starts with its number, so the first
        // character tells them apart. The full answer stays in `Answer` for Set to parse.
        return Answer.starts_with('{') ? "200" : Answer;
    }
    // Choosing a place and giving it back are the same request, told apart by `cancel`.
    std::string Hold(const std::string& who, const std::string& place, bool cancel = false) {
        return Send(
            who, SELECT_ALLIANCE_RAID_BATTLE,
            Format(R"("AllianceRaidNodeId": "node-muster-{0}", "CancelSelection": {1})", place, cancel ? "true" : "false"));
    }
    std::string Set(const std::string& who, const std::string& place, const std::string& hero = "durgan") {
        const std::string answer =
            Send(who, BATTLE_START, Format(R"("BattleData": {{"_guid": "muster-{0}"}}, "Characters": ["{1}"])", place, hero));
        // A refused start brings no id, so BattleId keeps that of the last battle which did begin.
        if (answer == "200")
            BattleId = FromJson<BattleStartResponse>(Answer).BattleGuid;
        return answer;
    }
    /// `left`: of the boss, out of a thousand.
    std::string End(const std::string& who, const std::string& place, int stars, const std::string& hero = "durgan",
                    int left = 0) {
        const auto* battle = Records().Get<BattleData>("muster-" + place);
        // The first unit of the battle stands for its boss; a battle without initial units gets an
        // empty name. With `left` at 700 the report says 700 of 1000, that is 300 dealt if he was
        // unhurt before.
        const std::string boss = battle->_initialUnits.empty() ? "" : battle->_initialUnits.front()._unit._guid;
        return Send(who, BATTLE_COMPLETE,
                    Format(R"("Result": {{"Id": "{0}", "BattleId": "muster-{1}", "Result": {2},
                               "CharacterResults": [{{"Character": {{"UnitDataID": "{3}"}}, "Alive": true}}],
                               "EnemyResults": [{{"EnemyUnitDataId": "{4}", "MaxHealth": 1000, "FinalHealth": {5}}}]}})",
                           BattleId, place, stars, hero, boss, left));
    }
    /// From the choice to the result.
    std::string Fight(const std::string& who, const std::string& place, int stars, const std::string& hero = "durgan",
                      int left = 0) {
        // Both calls are made before the loop looks at either answer, so Set is tried even after a
        // refused Hold, and the first refusal is returned. If only Set is refused, the place stays
        // held and has to be given back.
        for (const std::string& answer : {Hold(who, place), Set(who, place, hero)})
            if (answer != "200")
                return answer;
        return End(who, place, stars, hero, left);
    }
    // The reference points into the alliance kept in `_owls`, and the next call replaces that one.
    // Take a copy of whatever must outlive another call of Raid or Node. There must be a raid
    // running.
    const AllianceRaid& Raid() {
        _owls = AllianceOfNow(Server, "owls");
        return *_owls->RaidInfo;
    }
    const AllianceRaidNodeInfo& Node(const std::string& place) { return *Raid().NodeInfos.Find("node-muster-" + place); }
    // Makes a node available out of turn, without beating those on the way to it. AllianceOfNow
    // comes first, so that what has happened up to now is stored along with the change.
    void Open(const std::string& place) {
        const auto owls = AllianceOfNow(Server, "owls");
        owls->RaidInfo.Edit().NodeInfos["node-muster-" + place].State = AllianceRaidNodeState::Available;
        Server.Groups.Store(*owls);
    }

    std::string Answer, BattleId;

private:
    std::shared_ptr<Alliance> _owls;
};

TEST_F(RaidBattlesTest, ANodeIsOneMembersAtATimeAndComesBackWhenHeLetsHisTimePass) {
    EXPECT_EQ(Hold("member", "throne"), "409 The way there isn't open yet.");
    EXPECT_EQ(Set("member", "gate"), "403 That place isn't kept for you any more. Choose it again.");
    EXPECT_EQ(Hold("member", "gate"), "200");
    EXPECT_EQ(Hold("leader", "gate"), "409 Somebody else is fighting there.");
    Hold("leader", "gate", true);
    EXPECT_EQ(Node("gate").InProgressMemberId, "member") << "nobody gives back what isn't his";

    Open("graves");
    // The call is answered with 200 although the node isn't given to him, so the test has to look
    // at its state as well.
    EXPECT_EQ(Hold("member", "graves"), "200");
    EXPECT_EQ(Node("gate").State, AllianceRaidNodeState::Available) << "he has one";

    const double limit = Records().Get<BattleData>("muster-graves")->_timeLimitSeconds;
    Clock::Stop(Clock::Now() + limit - 1);
    EXPECT_EQ(Set("member", "graves"), "200");
    // From the start of the battle the place is kept for twice its time limit: one second before
    // that the leader is refused, one second after it he gets in.
    Clock::Stop(Clock::Now() + 2 * limit - 1);
    EXPECT_EQ(Hold("leader", "graves"), "409 Somebody else is fighting there.");
    Clock::Stop(Clock::Now() + 2);
    EXPECT_EQ(Hold("leader", "graves"), "200");
    // The late report is accepted, but its three stars go nowhere because the leader holds the
    // node now.
    EXPECT_EQ(End("member", "graves", 3), "200");
    EXPECT_EQ(Node("graves").TotalEarnedStars, 0) << "it is another's by now";
}

TEST_F(RaidBattlesTest, FightsAreForgottenWithTheirAlliance) {
    Fight("member", "gate", 2);
    // The comma runs the clean-up first and then counts the rows that are left, so each call shows
    // what survives it.
    auto fights = [this] { return ForgetLostRaids(Server), Server.Data.Run("SELECT id FROM raid_fight").size(); };
    EXPECT_EQ(fights(), 1u);
    // The fight stays as long as the alliance is there, and goes only once both players have left.
    for (const char* guild : {"member", "leader"})
        EXPECT_EQ(Send(guild, LEAVE_ALLIANCE, ""), "200");
    EXPECT_EQ(fights(), 0u);
}

TEST_F(RaidBattlesTest, StarsBeatANodeAndOpenItsWays) {
    const int before = Server.Find("leader")->Currencies->Items.Get("oath-rings");
    // Two stars aren't enough for the gate. The leader's three on top of them complete it and open
    // both graves and belfry.
    EXPECT_EQ(Fight("member", "gate", 2), "200");
    EXPECT_EQ(Node("gate").TotalEarnedStars, 2);
    EXPECT_EQ(Node("graves").State, AllianceRaidNodeState::NotAvailable);
    EXPECT_EQ(Fight("member", "gate", 3), "403 That hero has done his part there.");
    // The refusal above came from the start of the battle, after the choice had succeeded, so the
    // member still holds the gate and has to let go of it for the leader.
    Hold("member", "gate", true);
    EXPECT_EQ(Fight("leader", "gate", 3), "200");
    EXPECT_EQ(Node("gate").State, AllianceRaidNodeState::Completed);
    EXPECT_EQ(Node("graves").State, AllianceRaidNodeState::Available);
    EXPECT_EQ(Node("belfry").State, AllianceRaidNodeState::Available);
    EXPECT_GT(Server.Find("leader")->Currencies->Items.Get("oath-rings"), before) << "its bonus";
    // Stars stay with the one who earned them: the member has his 2, whatever the leader added.
    EXPECT_EQ(AllianceRaidUtility::StarCountEarned(Raid(), "member"), 2);
    EXPECT_EQ(Hold("leader", "gate"), "409 Your alliance has taken that place already.");

    // The newest fight comes first: after the second is damaged, the one left is the leader's, who
    // fought last.
    const Names fights = Node("gate").PreviousBattleResults;
    ASSERT_EQ(fights.size(), 2u);
    Server.Data.Run("UPDATE raid_fight SET data = '{' WHERE id = ?", {fights[1]});
    // The damaged fight is asked for first, so the good one must still be found after the failure.
    const auto history = FromJson<BattleResultsResponse>(
        Ask(BATTLE_RESULTS.Path, {}, Format(R"({{"BattleRequests": ["{0}", "{1}"]}})", fights[1], fights[0])));
    ASSERT_EQ(history.BattleResults.size(), 1u) << "what is damaged hides no other";
    EXPECT_TRUE(TookError("is damaged"));
    EXPECT_EQ(history.BattleResults[0]->Username, "leader");
    // The report sent by End names no level, so the 10 can only come from the account.
    EXPECT_EQ(history.BattleResults[0]->CharacterResults.at(0).Character->CurrentLevel, 10) << "by the account, not the report";
}

TEST_F(RaidBattlesTest, TheBonusOfANodeIsForAllPlayersWhoFoughtThere) {
    auto letters = [&] {
        // The rows are deleted as they are read, so each call gives only the letters written since
        // the last one.
        Names to;
        for (const Database::Row& row : Server.Data.Run("DELETE FROM letter RETURNING account"))
            to.push_back(row[0]);
        return to;
    };
    // He wins no star here, yet having fought at the gate is enough for his letter once the leader
    // takes it.
    Fight("member", "gate", 0);
    EXPECT_EQ(letters(), Names{});
    Fight("leader", "gate", 3);
    EXPECT_EQ(letters(), Names{"member"}) << "who takes it has it at once";

    Open("graves");
    // Graves need more than the gate: 3 by the leader and 1 by the member leave them open, and the
    // companion's 1 makes the fifth star that completes them. Both players then get a letter and
    // the companion none.
    Fight("leader", "graves", 3, "corvin");
    Fight("member", "graves", 1, "corvin");
    const std::string companion = Neighbours::MadeUpId("owls", 1);
    Server.Groups.Put({companion, "owls", AllianceRole::Member, 0, 0, false});
    const auto owls = AllianceOfNow(Server, "owls");
    AllianceRaid& raid = owls->RaidInfo.Edit();
    BattleResult won;
    won.Result = BattleProgressState::Star1;
    // The companion has no session here to send requests with, so his fight goes straight to
    // KeepFight.
    EXPECT_TRUE(
        KeepFight(Server, *owls, raid, raid.NodeInfos["node-muster-graves"], *FindGuild(Server, companion), std::move(won)));
    EXPECT_EQ(letters(), (Names{"leader", "member"}));
}

TEST_F(RaidBattlesTest, WoundsStayForTheNextAndNobodyHealsABoss) {
    Open("throne");
    EXPECT_EQ(Fight("member", "throne", 0, "durgan", 700), "200");
    // The boss starts at the 700 left by the member, so the leader has dealt 700 - 250 = 450. Each
    // player has his own durgan; only the same player can't bring him here twice.
    EXPECT_EQ(Fight("leader", "throne", 0, "durgan", 250), "200");
    // A report of 999 left is more than the boss has, so he stays at 250 and the member's damage
    // at 300.
    EXPECT_EQ(Fight("member", "throne", 0, "corvin", 999), "200");
    EXPECT_EQ(Node("throne").EnemyState.at(0).FinalHealth, 250);
    EXPECT_EQ(Node("throne").PlayerDamageDealt.Get("member"), 300);
    EXPECT_EQ(Node("throne").PlayerDamageDealt.Get("leader"), 450);
    // Neither has beaten the boss yet, so the stars here follow the damage: 450 against 300.
    EXPECT_GT(AllianceRaidUtility::StarCountEarned(Raid(), "leader"), AllianceRaidUtility::StarCountEarned(Raid(), "member"));
    EXPECT_EQ(Fight("member", "throne", 0, "durgan"), "403 That hero has done his part there.");
    EXPECT_EQ(Fight("member", "throne", 3, "isolde", 0), "200");
    EXPECT_EQ(Node("throne").State, AllianceRaidNodeState::Completed);
}

TEST_F(RaidBattlesTest, WhoFightsABossBeyondHisTimeWoundsHimAllTheSame) {
    Open("throne");
    EXPECT_EQ(Fight("leader", "throne", 0, "corvin", 900), "200");
    // The member begins while the boss has 900, and his damage is later measured from there.
    Hold("member", "throne");
    Set("member", "throne");
    // The leader's next battle overwrites BattleId, so the id is kept for the late report.
    const std::string late = BattleId;
    Clock::Stop(Clock::Now() + 3 * Records().Get<BattleData>("muster-throne")->_timeLimitSeconds);
    EXPECT_EQ(Fight("leader", "throne", 0, "durgan", 600), "200");
    Hold("leader", "throne");
    BattleId = late;
    // The member brought the boss from 900 to 700, which is 200 dealt. That is taken from the 600
    // the leader has left, which gives 400; storing his 700 as it stands would heal the boss.
    EXPECT_EQ(End("member", "throne", 0, "durgan", 700), "200");
    EXPECT_EQ(Node("throne").EnemyState.at(0).FinalHealth, 400) << "300 by the one, 200 by the other";
    EXPECT_EQ(Node("throne").PlayerDamageDealt.Get("member"), 200);
    EXPECT_EQ(Node("throne").InProgressMemberId, "leader") << "the place is still his";
}

TEST_F(RaidBattlesTest, WithTheLastNodeTheRaidIsOver) {
    const auto owls = AllianceOfNow(Server, "owls");
    // With all other nodes completed by hand, three stars at the gate end the raid.
    for (auto& [id, node] : owls->RaidInfo.Edit().NodeInfos)
        node.State = id == "node-muster-gate" ? AllianceRaidNodeState::Available : AllianceRaidNodeState::Completed;
    Server.Groups.Store(*owls);
    EXPECT_EQ(Fight("member", "gate", 3), "200");
    EXPECT_FALSE(AllianceOfNow(Server, "owls")->RaidInfo);
    // The raid has left RaidInfo by now, and its outcome is found in LastRaidInfo. The single
    // letter goes to one of two members, as the leader hasn't fought.
    EXPECT_TRUE(Server.Groups.Read("owls")->LastRaidInfo->Victory);
    EXPECT_EQ(Server.Data.Run("SELECT * FROM letter").size(), 1u) << "a prize for who has fought";
    EXPECT_TRUE(Server.Data.Run("SELECT * FROM raid_fight").empty());
}

TEST_F(RaidBattlesTest, OnlyOfficersPinNotes) {
    auto note = [&](const char* who, size_t length, int sign) {
        return Send(who, UPDATE_ALLIANCE_RAID_NOTE,
                    Format(R"("AllianceRaidNodeId": "node-muster-gate", "OfficerNote": "{0}", "OfficerCommand": {1})",
                           std::string(length, 'a'), sign));
    };
    EXPECT_EQ(note("member", 3, 1), "403 Only leaders and officers may do that.");
    // The longest note allowed has 280 letters: 281 are refused here and exactly 280 are taken
    // below.
    EXPECT_EQ(note("leader", 281, 1), "400 Message too long.");
    EXPECT_EQ(note("leader", 3, 7), "400 There is no such sign.");
    EXPECT_EQ(note("leader", 280, 2), "200");
    EXPECT_EQ(Node("gate").OfficerCommand, AllianceRaidNodeOfficerCommand::Avoid);
}

/// Seven whom nobody plays, one of them an officer.
struct RaidCompanyTest : RaidBattlesTest {
    // The raid is already running when these seven join, since the base constructor has started
    // it. The first of them, number 0, is the officer.
    RaidCompanyTest() {
        for (int i = 0; i < 7; i++)
            Server.Groups.Put(
                {Neighbours::MadeUpId("owls", i), "owls", i ? AllianceRole::Member : AllianceRole::Officer, 0, 0, false});
        const auto owls = AllianceOfNow(Server, "owls");
        // The id of a raid feeds their luck, so a fixed one makes each run of the tests turn out
        // alike.
        owls->RaidInfo.Edit().Id = "muster";  // which decides their luck
        Server.Groups.Store(*owls);
    }
};

TEST_F(RaidCompanyTest, AloneTheyTakeHalfOfTheMapAndNeverTheKing) {
    Names told;
    Server.Announce = [&](const std::string&, const std::string& allianceId, const ChatMessage& news) {
        EXPECT_EQ(news.MessageType, ChatMessageType::AllianceRaid);
        told.push_back(allianceId + ": " + news.Message);
    };
    std::set<std::string> holders;
    const double start = Clock::Now();
    // Moves the clock on by a minute at a time, because who holds a node can be seen only while
    // his fight is on. Raid() lets the companions act up to each minute.
    for (double now = start; now < start + HOUR; now += MINUTE) {
        Clock::Stop(now);
        for (const auto& [id, node] : Raid().NodeInfos)
            if (node.State == AllianceRaidNodeState::BattleInProgress)
                holders.insert(node.InProgressMemberId);
    }
    EXPECT_GE(holders.size(), 5u) << "each once an hour, if there is a place for him";
    // Now the clock jumps to 47 hours after the start, and one request has to make up for all that
    // time at once. The nodes are cleared, but such old news isn't announced.
    Clock::Stop(start + 47 * HOUR);
    Ask("api/alliance/allianceInfo/leader/True");
    int cleared = AllianceRaidUtility::AllianceRaidNodesCompleted(Raid());
    EXPECT_GE(cleared, 4);
    EXPECT_LE(cleared, 5);
    // A boss who has been fought has an entry here, so an empty list shows that no companion went
    // to the throne.
    EXPECT_TRUE(Node("throne").EnemyState.empty());
    EXPECT_EQ(told, Names{}) << "of a night nobody hears all at once";
    const std::string before = ToJson(Raid());
    // The clock stands still between the two readings, so the second finds nothing left to make up
    // for.
    EXPECT_EQ(ToJson(Raid()), before) << "asking alone changes nothing";
}

TEST_F(RaidCompanyTest, TheyGoWhereTheOfficersSendThemAndLeaveTheBossesToPlayers) {
    Open("frost");
    Open("graves");
    const auto owls = AllianceOfNow(Server, "owls");
    AllianceRaid& raid = owls->RaidInfo.Edit();
    // The gate has been open from the start, so without this sign the companions could go there.
    // Two hours later graves must have stars and the gate none.
    raid.NodeInfos["node-muster-gate"].OfficerCommand = AllianceRaidNodeOfficerCommand::Avoid;
    raid.NodeInfos["node-muster-graves"].OfficerCommand = AllianceRaidNodeOfficerCommand::Attack;
    Server.Groups.Store(*owls);
    Clock::Stop(Clock::Now() + 2 * HOUR);
    EXPECT_GT(Node("graves").TotalEarnedStars, 0);
    EXPECT_EQ(Node("gate").TotalEarnedStars, 0);
    // They leave an untouched boss alone. Only after a player has wounded him do they join in.
    EXPECT_TRUE(Node("frost").EnemyState.empty());
    EXPECT_EQ(Fight("member", "frost", 0, "durgan", 900), "200");
    Clock::Stop(Clock::Now() + 40 * HOUR);
    const EnemyResult boss = Node("frost").EnemyState.at(0);
    EXPECT_LT(boss.FinalHealth, 900);
    // In forty hours they wound him further but stop at half of his 1000, so the rest is left to
    // players.
    EXPECT_GE(boss.FinalHealth, 500);
}

TEST_F(RaidCompanyTest, AfterAClockThatRanAheadTheyFightOnAndNobodyHoldsANodeForLong) {
    // Adds up the fights kept at all nodes, so two calls show whether anyone has fought between
    // them.
    auto fights = [&] {
        size_t count = 0;
        for (const auto& [id, node] : Raid().NodeInfos)
            count += node.PreviousBattleResults.size();
        return count;
    };
    const double start = Clock::Now(), limit = Records().Get<BattleData>("muster-throne")->_timeLimitSeconds;
    Open("throne");
    Clock::Stop(start + 2 * HOUR);
    EXPECT_EQ(Hold("member", "throne"), "200");
    // The clock goes back two hours, so the member's choice now lies in the future. If it ran from
    // there, the throne would be blocked for two hours longer; it has to be free at twice the
    // limit after `start`.
    Clock::Stop(start);
    const size_t before = fights();
    EXPECT_EQ(Hold("leader", "throne"), "409 Somebody else is fighting there.");
    Clock::Stop(start + 2 * limit + 1);
    EXPECT_EQ(Hold("leader", "throne"), "200");
    // This is still earlier than the two hours the clock had shown before, yet the companions must
    // have fought again rather than wait for that time to come.
    Clock::Stop(start + 1.9 * HOUR);
    EXPECT_GT(fights(), before);
}
