/*
 * Sends alliance calls to a server and compares the answer, as a status with its reason, with what
 * the stored alliances, members, accounts and letters say afterwards. Much of what time brings,
 * such as a raid's beginning and end or new company, shows once the clock has been moved and the
 * alliance is read through AllianceOfNow. Where a test needs a special state it reads the
 * alliance, changes it and stores it again. The later tests use a second server, which has
 * neighbours living on it.
 */
#include "engine/content/Content.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/AchievementInfo.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserInfo.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/net/AccountRequests.h"
#include "model/net/AllianceRequests.h"
#include "model/net/MailRequests.h"
#include "server/AllianceLife.h"
#include "server/RaidBattles.h"
#include "server/Rewards.h"
#include "tests/server/CallerTest.h"

// In seconds, as the clock counts.
static constexpr double HOUR = 3600, DAY = 24 * HOUR;
static const std::string MUSTER = "kings-return-muster", HORNS = "war-horns";

/// Alliances by the game's own records. The owls are closed, and have one of each rank, and another.
struct AllianceCallsTest : CallerTest {
    AllianceCallsTest()
        : CallerTest(Content::FolderBesideProgram() / "records") {
        // The table of ranks below tells its five senders apart by their first letters, so those
        // must stay different. The two with a number are there to be acted upon, so that a sender
        // needn't be his own target.
        for (const char* id : {"leader", "officer", "member", "waiting", "stranger", "officer-2", "member-2"})
            Arrive(id);
        Gather();
    }

    void Arrive(const std::string& id) {
        SignIn(id);
        Server.Change(id, [&](UserAccount& account) {
            account.FeatureUnlocks.Edit()["open-alliances"] = true;
            // The name is the id, so that news and letters, which show the name, can be compared
            // with the id.
            account.UserInfo.Edit().GuildName = id;
        });
    }

    // Puts the alliance back as it was, so that it can be called again between the cases of one
    // test. Accounts and letters aren't emptied here.
    void Gather() {
        Server.Data.Run("DELETE FROM alliance_member");
        Server.Data.Run("DELETE FROM alliance");
        Server.Groups.Create("The Owls", "leader", false, "owls");
        const std::pair<const char*, AllianceRole> MEMBERS[] = {
            {"leader", AllianceRole::Leader}, {"officer", AllianceRole::Officer}, {"officer-2", AllianceRole::Officer},
            {"member", AllianceRole::Member}, {"member-2", AllianceRole::Member}, {"waiting", AllianceRole::PendingRequest},
        };
        for (auto& [id, role] : MEMBERS)
            Server.Groups.Put({id, "owls", role, 0, Clock::Now(), true});
        auto owls = Server.Groups.Read("owls");
        // A raid costs 300, so 700 pay for two and leave 100.
        AddToAlliance(*owls, HORNS, 700);
        Server.Groups.Store(*owls);
    }

    /// Everything that there is to change.
    std::string State() {
        // Strings every cell of the three tables together, so that two states can be compared as
        // text. Accounts aren't among them: what a call changes only there goes unseen.
        std::string state;
        for (const char* table : {"SELECT * FROM alliance", "SELECT * FROM alliance_member", "SELECT * FROM letter"})
            for (const Database::Row& row : Server.Data.Run(table))
                for (const std::string& value : row)
                    state += value + "|";
        return state;
    }

    /// "200", or "403 and why".
    template <class Request, class Response>
    std::string Send(const std::string& from, const Endpoint<Request, Response>& endpoint, const std::string& fields = {}) {
        // The fields come without their outer braces, and none at all make an empty object. The
        // sender's id and session are set afterwards, so they win over whatever the fields say.
        auto request = FromJson<Request>("{" + fields + "}");
        request.SessionId = Server.Find(from)->SessionId;
        *AccountIdOf(request) = from;
        const std::string answer = Ask(endpoint, request);
        // A JSON object or a bare null is a success, whatever it holds. Anything else is handed on
        // as it came, so "409 That alliance is full." can be compared word for word.
        return answer.starts_with('{') || answer == "null" ? "200" : answer;
    }
    std::string About(const std::string& id, AllianceRoleManageAction action) {
        return Format(R"("AllianceMemberId": "{0}", "Action": {1})", id, int(action));
    }
    std::string Start(const std::string& from, bool isSimmed = false) {
        return Send(from, START_ALLIANCE_RAID,
                    Format(R"("AllianceRaidId": "{0}", "isSimmed": {1})", MUSTER, isSimmed ? "true" : "false"));
    }
    // Reads what is stored and doesn't go through AllianceOfNow.
    int Horns() { return Server.Groups.Read("owls")->Currencies.Items[HORNS].Amount; }
    std::string RoleOf(const std::string& id) {
        const auto member = Server.Groups.Find(id);
        return member ? std::to_string(int(member->Role)) : "none";
    }
};

TEST_F(AllianceCallsTest, WhatAnAnswerCantTellOfTheAccountComesWithTheNext) {
    auto visit = From<ClientActionRequest>(*Server.Find("leader"));
    visit.ActionAmount = 1;
    // Takes along whatever the account still had to tell, so that the null after it shows that
    // nothing is left over.
    Ask(CLIENT_ACTION, visit);
    EXPECT_EQ(Ask(CLIENT_ACTION, visit), "null");
    Clock::Set(Clock::Now() + DAY);  // new errands
    // This call is the first to meet the new day, but its answer has no place for the account's
    // errands. They have to wait for the next answer that has one, and must then be told once and
    // not again.
    Send("leader", CHANGE_ALLIANCE_SETTINGS, R"("Motto": "Hoot.")");
    EXPECT_TRUE(FromJson<UserAccount>(Ask(CLIENT_ACTION, visit)).AchievementInfo);
    EXPECT_EQ(Ask(CLIENT_ACTION, visit), "null");
}

TEST_F(AllianceCallsTest, EachRankMayDoWhatItsButtonsSayAndWhatIsRefusedChangesNothing) {
    using enum AllianceRoleManageAction;
    // The returned function outlives this call, so whom and action are copied into it. Captured by
    // reference they would be gone by the time the table is run.
    auto role = [&](const char* whom, AllianceRoleManageAction action) {
        return [=, this](const std::string& from) { return Send(from, MANAGE_ALLIANCE_ROLE, About(whom, action)); };
    };
    // One row for each deed: its name, the first letters of those who may do it, and the call.
    // With "lo" the officer is allowed, since 'o' is found, and the member isn't. An empty string
    // allows nobody. The names count too, as the loop below looks at how they begin and end.
    struct {
        const char* name;
        const char* may;  // l(eader), o(fficer), m(ember), w(aiting), s(tranger)
        std::function<std::string(const std::string& from)> call;
    } const CALLS[] = {
        {"motto", "lo", [&](auto& from) { return Send(from, CHANGE_ALLIANCE_SETTINGS, R"("Motto": "Hoot.")"); }},
        {"wait", "lo", [&](auto& from) { return Send(from, CHANGE_ALLIANCE_SETTINGS, R"("UseRaidWaitTime": false)"); }},
        {"emblem", "lo",
         [&](auto& from) {
             return Send(from, CHANGE_ALLIANCE_SETTINGS, R"("Emblem": {"Id": "o", "Layers": [{"Name": "SignOwl"}]})");
         }},
        {"an empty emblem", "", [&](auto& from) { return Send(from, CHANGE_ALLIANCE_SETTINGS, R"("Emblem": {"Id": "o"})"); }},
        {"open", "lo",
         [&](auto& from) -> std::string {
             // This one goes straight to the groups, where a refusal is thrown and not answered.
             // Turned into its bare status, it compares like the other rows. The owls start out
             // closed, so opening them is a change that State can see.
             RealtimeGroupUpdate update;
             update.open = true;
             try {
                 Server.Groups.UpdateGroup(from, "owls", update);
                 return "200";
             } catch (const Refusal& refusal) {
                 return std::to_string(refusal.Status);
             }
         }},
        {"promote a member", "lo", role("member-2", Promote)},
        {"promote an officer", "l", role("officer-2", Promote)},
        {"promote the leader", "", role("leader", Promote)},
        {"promote who waits", "", role("waiting", Promote)},
        {"demote a member", "", role("member-2", Demote)},
        {"demote an officer", "l", role("officer-2", Demote)},
        {"demote the leader", "", role("leader", Demote)},
        {"kick a member", "lo", role("member-2", Kick)},
        {"kick an officer", "l", role("officer-2", Kick)},
        {"kick the leader", "", role("leader", Kick)},
        {"kick a stranger", "", role("me", Kick)},
        {"take the lead", "", role("", ForceLeaderPromote)},
        {"do something else", "", role("member-2", AllianceRoleManageAction(7))},
        {"let in", "lo",
         [&](auto& from) { return Send(from, HANDLE_JOIN_REQUEST, R"("RequestAccountId": "waiting", "Accepted": true)"); }},
        {"turn away", "lo", [&](auto& from) { return Send(from, HANDLE_JOIN_REQUEST, R"("RequestAccountId": "waiting")"); }},
        {"let in nobody", "",
         [&](auto& from) { return Send(from, HANDLE_JOIN_REQUEST, R"("RequestAccountId": "me", "Accepted": true)"); }},
        {"start a raid", "lo", [&](auto& from) { return Start(from); }},
        {"farm", "", [&](auto& from) { return Start(from, true); }},
        {"join a raid", "lom", [&](auto& from) { return Start("leader"), Send(from, JOIN_ALLIANCE_RAID); }},
        {"cancel a raid", "lo", [&](auto& from) { return Start("leader"), Send(from, CANCEL_ALLIANCE_RAID); }},
        {"leave", "omw", [&](auto& from) { return Send(from, LEAVE_ALLIANCE); }},
        {"join", "s", [&](auto& from) { return Send(from, JOIN_ALLIANCE, R"("AllianceId": "owls")"); }},
        {"create", "s", [&](auto& from) { return Send(from, CREATE_ALLIANCE, R"("AllianceName": "The Larks")"); }},
        {"debug", "", [&](auto& from) { return Send(from, DEBUG_ALLIANCE_RAID, R"("AllianceCurrencyAdd": 10)"); }},
    };
    for (auto& [name, may, call] : CALLS)
        for (const std::string from : {"leader", "officer", "member", "waiting", "stranger"}) {
            // A row that succeeded has changed the alliance, so each sender begins with a fresh
            // one.
            Gather();
            // Joining and cancelling need a raid to be there already; starting one, whose name
            // begins with 's', must find none. Both calls also start a raid themselves, but by
            // then that is refused and changes nothing.
            if (std::string_view(name).ends_with("a raid") && name[0] != 's')
                Start("leader");  // so that only the call itself could change something
            // Has to come after the raid was started, or the start would count as the call's own
            // change.
            const std::string before = State();
            const std::string answer = call(from);
            // The answer and the state are checked apart: a refusal that had already written
            // something would pass the first check and fail the second. In the row for leaving,
            // 'w' is allowed, because who waits can take back his request.
            const bool isAllowed = std::string_view(may).find(from[0]) != std::string_view::npos;
            EXPECT_EQ(answer == "200", isAllowed) << from << ": " << name << ": " << answer;
            EXPECT_EQ(State() != before, isAllowed) << from << ": " << name;
        }
}

TEST_F(AllianceCallsTest, AMemberTakesTheLeadOnceItsLeadersAreLongGone) {
    auto takeLead = [&](const char* from) {
        return Send(from, MANAGE_ALLIANCE_ROLE, About("", AllianceRoleManageAction::ForceLeaderPromote));
    };
    // By now the leader and the officers haven't been there for 31 days. Signing in makes the
    // member somebody who has.
    Clock::Stop(MONDAY_NOON + 31 * DAY);
    SignIn("member");
    Server.Groups.Put({"member-2", "owls", AllianceRole::Member, Clock::Now() - HOUR / 2, Clock::Now(), true});
    // The refusals come first: once the member leads, everybody would be told that there is a
    // leader, and the other reasons couldn't be seen any more.
    EXPECT_EQ(takeLead("member-2"), "403 You have only just joined.");
    EXPECT_EQ(takeLead("waiting"), "403 You are in no alliance.");
    EXPECT_EQ(takeLead("member"), "200");
    // 0 is the leader's role.
    EXPECT_EQ(RoleOf("member"), "0");
    EXPECT_EQ(takeLead("officer"), "403 Your alliance has a leader.");
}

TEST_F(AllianceCallsTest, NamesAreCheckedAndNobodysTwice) {
    // The order matters, as the tenth name founds an alliance and the eleventh is sent by somebody
    // who has one. Blanks at the ends don't count: "  Owl  " has 3 characters, not 7. The long
    // name has 31. The newline is escaped twice, so that it becomes one only when the request is
    // parsed. A no-break space or a zero-width joiner is let through, but doesn't make a taken
    // name a new one, nor does another case.
    const struct {
        const char *name, *answer;
    } CASES[] = {
        {"Owls", "400 Name must be atleast 5 characters."},
        {"  Owl  ", "400 Name must be atleast 5 characters."},
        {"0123456789012345678901234567890", "400 Name must be less than 30 characters"},
        {"100% Owls", "400 Name cannot conain characters: %"},
        {"Owls\\nand Larks", "400 Name cannot contain invisible characters"},
        {"\u3164\u3164\u3164\u3164\u3164", "400 Name cannot contain invisible characters"},
        {"The \u200BOwls", "400 Name cannot contain invisible characters"},
        {"The\u00A0 Owl\u200Ds", "409 There is an alliance of that name already."},
        {"tHE oWLS", "409 There is an alliance of that name already."},
        {"Éclair Élite", "200"},
        {"éclair élite", "409 You need to leave your current alliance before joining a new one."},
    };
    // The last answer speaks of his alliance and not of the name, although that is taken too: his
    // own ties are looked at first.
    for (auto& [name, answer] : CASES)
        EXPECT_EQ(Send("stranger", CREATE_ALLIANCE, Format(R"("AllianceName": "{0}")", name)), answer) << name;
    // Looks his alliance up anew at each call, since he founds two of them.
    auto horns = [&] { return Server.Groups.Read(Server.Groups.Find("stranger")->AllianceId)->Currencies.Items[HORNS].Amount; };
    // A new alliance starts with just what one raid costs. The second one gets nothing, or
    // founding and leaving in turn would yield horns without end.
    EXPECT_EQ(horns(), 300);
    EXPECT_EQ(Send("stranger", LEAVE_ALLIANCE), "200");
    EXPECT_FALSE(Server.Groups.IsTaken("Éclair Élite")) << "it went with its last member";
    EXPECT_EQ(Send("stranger", CREATE_ALLIANCE, R"("AllianceName": "éCLAIR éLITE")"), "200");
    // Founded in the opposite case, it still takes the first spelling, accented letters included.
    EXPECT_TRUE(Server.Groups.IsTaken("Éclair Élite"));
    EXPECT_TRUE(Server.Groups.Read(Server.Groups.Find("stranger")->AllianceId)->ApiGroup->open);
    EXPECT_EQ(horns(), 0) << "nobody founds one after the other for them";
}

TEST_F(AllianceCallsTest, AnEmblemHasAsMuchAsCanBeDrawn) {
    // Builds an emblem of the given sizes: two layers with a shape length of 1 become {"Name":
    // "o"},{"Name": "o"}, with the comma before each but the first.
    auto hang = [&](size_t nameLength, size_t layers, size_t shapeLength) {
        std::string drawn;
        for (size_t i = 0; i < layers; i++)
            drawn += Format(R"({0}{{"Name": "{1}"}})", i ? "," : "", std::string(shapeLength, 'o'));
        return Send("leader", CHANGE_ALLIANCE_SETTINGS,
                    Format(R"("Emblem": {{"Id": "{0}", "Layers": [{1}]}})", std::string(nameLength, 'o'), drawn));
    };
    // All three sizes at their limits at once. After that, each goes one over while the others
    // stay small, so that the refusal can only be about that one.
    EXPECT_EQ(hang(40, 64, 64), "200");
    EXPECT_EQ(hang(41, 1, 1), "400 That emblem's name is too long.");
    EXPECT_EQ(hang(1, 65, 1), "400 That emblem has too many layers.");
    EXPECT_EQ(hang(1, 1, 65), "400 That isn't an emblem.");
}

TEST_F(AllianceCallsTest, TheStrongestHeroOfEachMemberStandsInTheHall) {
    Server.Change("member", [](UserAccount& account) {
        // The last hero is raised, not the first, so that simply taking the first of the list
        // would fail here.
        Character& last = Caller(account).EditHero(account.UnlockedCharacters().back()->UnitDataID);
        last.CurrentLevel = 20;
        last.SkinId = "worn";
    });
    const auto info = Describe(Server, AllianceOfNow(Server, "owls"), true);
    const auto& member = *std::ranges::find(*info->AllianceMembers, "member", &AllianceMemberInfo::Id);
    EXPECT_EQ(member->AccountProgressInfo.FavoriteCharacterId, Server.Find("member")->UnlockedCharacters().back()->UnitDataID);
    EXPECT_EQ(member->AccountProgressInfo.FavoriteCharacterSkin, "worn");
}

TEST_F(AllianceCallsTest, WhatIsDamagedKeepsNobodyElseOut) {
    // The search text is a single blank, sent as %20.
    auto isFound = [&] {
        return !FromJson<FindAlliancesResponse>(Ask("api/alliance/findalliances/0/10/False/%20")).Results.empty();
    };
    auto membersSeen = [&] {
        return FromJson<AllianceInfo>(Ask("api/alliance/allianceInfo/member/True")).AllianceMembers->size();
    };
    // All six rows, so who waits is listed as well.
    EXPECT_EQ(membersSeen(), 6u);
    // A lone brace can't be parsed as JSON. Nothing is mended between the rounds, so by the fourth
    // the member signs in with all four kinds of damage present. Each must leave an error behind,
    // and not just be passed over in silence.
    for (const char* damage : {"INSERT INTO global_mail VALUES ('feast', '{')", "INSERT INTO letter VALUES ('member', '{')",
                               "INSERT INTO news VALUES ('storm', '{')", "UPDATE account SET data = '{' WHERE id = 'officer'"}) {
        Server.Data.Run(damage);
        EXPECT_EQ(SignIn("member").AllianceInfo->AllianceId, "owls") << damage;
        EXPECT_TRUE(Ask("api/news/checknews").starts_with('{')) << damage;
        EXPECT_TRUE(TookError("is damaged")) << damage;
    }
    // The officer, whose account can't be read, is left out; the others are still shown.
    EXPECT_EQ(membersSeen(), 5u);

    // Kept so that the alliance can be restored further down.
    const std::string data = Server.Data.Run("SELECT data FROM alliance")[0][0];
    // The letter is sent while the alliance is still whole and claimed once it isn't. Experience
    // for an alliance that can't be read mustn't make the claim fail.
    Ask(CREATE_MAIL.Path, {},
        Format(R"({{"AccountId": "member", "Message": {{"ItemsToClaim": [{{"_lootType": {0}, "_amount": 5}}]}}}})",
               int(LootType::AllianceXP)));
    // Cut off after 99 characters, the JSON has no end.
    Server.Data.Run("UPDATE alliance SET data = substr(data, 1, 99)");
    EXPECT_EQ(Send("member", CLAIM_MAIL, R"("ClaimAll": true)"), "200");
    // While his alliance can't be read, he is treated as if he were in none: the raid is refused,
    // the alliance's page has no content, and his profile goes without it.
    EXPECT_EQ(SignIn("member").AllianceInfo->AllianceId, "");
    EXPECT_EQ(Send("member", JOIN_ALLIANCE_RAID), "403 You are in no alliance.");
    EXPECT_EQ(Ask("api/alliance/allianceInfo/member/True"), "204 ");
    EXPECT_FALSE(FromJson<PlayerProfileResponse>(Ask("api/auth/getprofile/member")).AllianceInfo);
    EXPECT_FALSE(isFound());
    // Walks over the alliances and has to get past the damaged one, with an error and no
    // exception.
    ForgetLostRaids(Server);
    EXPECT_TRUE(TookError("Alliance owls is damaged"));

    // The member's own row was never touched, so restoring the alliance is enough to bring him
    // back to it.
    Server.Data.Run("UPDATE alliance SET data = ?", {data});
    EXPECT_EQ(SignIn("member").AllianceInfo->AllianceId, "owls") << "he is still its member";
    EXPECT_TRUE(isFound());
    Server.Data.Run("UPDATE alliance_member SET played = 0 WHERE role < 2");
    Server.Data.Run("UPDATE account SET data = '{' WHERE id = 'member-2'");
    EXPECT_EQ(SignIn("member").AllianceInfo->AllianceId, "owls") << "whom nobody leads";
    TookError("is damaged");
}

TEST_F(AllianceCallsTest, AfterAClockThatRanAheadNothingStandsStill) {
    auto raid = [&] { return AllianceOfNow(Server, "owls")->RaidInfo; };
    // Everything from here to the jump back is stored with times ten days ahead: the entry of who
    // waited, the company that is due, the raid and the day of the gifts.
    Clock::Stop(MONDAY_NOON + 10 * DAY);
    Send("officer", HANDLE_JOIN_REQUEST, R"("RequestAccountId": "waiting", "Accepted": true)");
    Server.Groups.SetCompanyAt("owls", Clock::Now() + 60);
    Start("officer");
    auto owls = AllianceOfNow(Server, "owls");
    owls->AllianceStatueInfo.DailyMemberStatueContributions["member"] = 1200;
    Server.Groups.Store(*owls);

    Clock::Stop(MONDAY_NOON);
    // Times that lie ahead are drawn back to the present when they are met. The raid waits its ten
    // minutes from Monday noon, and the entry counts from there too.
    EXPECT_EQ(raid()->State, AllianceRaidState::Scheduled);
    EXPECT_EQ(Server.Groups.Find("waiting")->Since, MONDAY_NOON);
    Clock::Stop(MONDAY_NOON + 600);
    EXPECT_EQ(raid()->State, AllianceRaidState::InProgress);
    // Company was due a minute after the entry ten days ahead. Left as it was, it would stay away
    // until then.
    EXPECT_GT(Server.Groups.MembersOf("owls").size(), 6u) << "somebody new has come";
    Clock::Stop(MONDAY_NOON + DAY);
    // A new day empties the list of who gave, though the day stored with it was a later one.
    EXPECT_EQ(AllianceOfNow(Server, "owls")->AllianceStatueInfo.DailyMemberStatueContributions.size(), 0u);
    // A raid lasts two days from its beginning, which was at 600 seconds.
    Clock::Stop(MONDAY_NOON + 2 * DAY + 600);
    EXPECT_FALSE(raid()) << "it is over";

    owls = AllianceOfNow(Server, "owls");
    owls->AllianceProgression.CurrentLevel = 4;
    owls->AllianceProgression.AllianceRaidSimmingProgress[MUSTER] = 3;
    // Farming costs 300, so this pays for the three runs that follow.
    AddToAlliance(*owls, HORNS, 900);
    Server.Groups.Store(*owls);
    Clock::Stop(MONDAY_NOON + 20 * DAY);
    EXPECT_EQ(Start("leader", true), "200");
    // Back from day 20 to day 3 while the run is still being tallied: it must need one more minute
    // from now, not seventeen days.
    Clock::Stop(MONDAY_NOON + 3 * DAY);
    EXPECT_TRUE(raid());
    Clock::Stop(MONDAY_NOON + 3 * DAY + 60);
    EXPECT_FALSE(raid());
    Clock::Stop(MONDAY_NOON + 20 * DAY);
    EXPECT_EQ(Start("leader", true), "200");
    Clock::Stop(MONDAY_NOON + 20 * DAY + 60);
    EXPECT_FALSE(raid());
    // This time the clock goes back after the run has ended, so it is the rest that lies ahead. It
    // is counted anew from this reading on day 5, and 48 hours later, on day 7, the alliance may
    // farm again.
    Clock::Stop(MONDAY_NOON + 5 * DAY);
    EXPECT_FALSE(raid());
    EXPECT_EQ(Start("leader", true), "409 Your alliance has farmed only lately.");
    Clock::Stop(MONDAY_NOON + 7 * DAY);
    EXPECT_EQ(Start("leader", true), "200");
}

TEST_F(AllianceCallsTest, WhoWaitsIsNoMemberAndLearnsOfTheAnswerWithHisNextCall) {
    EXPECT_EQ(Send("stranger", JOIN_ALLIANCE, R"("AllianceId": "owls")"), "200");
    // Reads the stored account, not the groups. The account lags behind until its owner's next
    // call, and that is what this test is about.
    auto ties = [&] { return Server.Find("stranger")->AllianceInfo; };
    auto quest = [&] { return Server.Find("stranger")->AchievementInfo->Achievements.Find("not-alone")->State; };
    EXPECT_TRUE(ties()->PendingJoin);
    EXPECT_FALSE(Server.Groups.IsMember("stranger", "owls"));
    EXPECT_EQ(quest(), AchievementState::InProgress);
    // An open request ties him as much as membership does, though he is no member yet.
    EXPECT_EQ(Send("stranger", CREATE_ALLIANCE, R"("AllianceName": "The Larks")"),
              "409 You have asked another alliance already. Take that back first.");

    Send("officer", HANDLE_JOIN_REQUEST, R"("RequestAccountId": "stranger", "Accepted": true)");
    // Any call of his own will do; this one has nothing to do with alliances. It brings his
    // account up to date, and the quest along with it.
    EXPECT_EQ(Send("stranger", CHANGE_TITLE), "200");
    EXPECT_FALSE(ties()->PendingJoin);
    EXPECT_EQ(ties()->JoinTimestamp, MONDAY_NOON);
    EXPECT_EQ(quest(), AchievementState::ReadyToCollect);

    Send("officer", MANAGE_ALLIANCE_ROLE, About("stranger", AllianceRoleManageAction::Kick));
    // The alliance's page has nothing for him at once, while his account learns of it only by
    // signing in. It then remembers which alliance he was in.
    EXPECT_EQ(Ask("api/alliance/allianceInfo/stranger/True"), "204 ");
    SignIn("stranger");
    EXPECT_EQ(ties()->AllianceId, "");
    EXPECT_EQ(ties()->OldAllianceId, "owls");
}

TEST_F(AllianceCallsTest, AFullAllianceTakesNobody) {
    // Fills the alliance to the brim from however many it has. These are bare rows without
    // accounts.
    for (int i = Server.Groups.CountMembers("owls"); i < AllianceUtility::MOST_MEMBERS; i++)
        Server.Groups.Put({"extra-" + std::to_string(i), "owls", AllianceRole::Member, 0, 0, false});
    // Both ways in are tried: asking from outside, and being let in after having asked while there
    // was still room.
    EXPECT_EQ(Send("stranger", JOIN_ALLIANCE, R"("AllianceId": "owls")"), "409 That alliance is full.");
    EXPECT_EQ(Send("leader", HANDLE_JOIN_REQUEST, R"("RequestAccountId": "waiting", "Accepted": true)"),
              "409 Your alliance is full.");
}

TEST_F(AllianceCallsTest, ARaidWaitsBeginsEndsAndPaysEachOnce) {
    EXPECT_EQ(Start("officer"), "200");
    EXPECT_EQ(Horns(), 400);
    EXPECT_EQ(Start("officer"), "409 Your alliance is on a raid already.");
    auto raid = [&] { return AllianceOfNow(Server, "owls")->RaidInfo; };
    EXPECT_EQ(raid()->State, AllianceRaidState::Scheduled);
    // Ten minutes lie between the call and the beginning.
    EXPECT_EQ(raid()->StartTime, MONDAY_NOON + 600);
    Send("member", JOIN_ALLIANCE_RAID);
    EXPECT_EQ(Send("officer", CANCEL_ALLIANCE_RAID), "200");
    // Whoever cancels during the wait gets the whole 300 back.
    EXPECT_EQ(Horns(), 700);
    EXPECT_FALSE(raid());

    Start("officer");
    Clock::Stop(MONDAY_NOON + 601);
    EXPECT_EQ(raid()->State, AllianceRaidState::InProgress);
    // Stands in for a fight that was begun and never finished. It hangs on the raid's id and must
    // vanish with the raid.
    Server.Data.Run("INSERT INTO raid_fight VALUES ('lost', ?, '{}')", {raid()->Id});
    EXPECT_EQ(Send("officer", CANCEL_ALLIANCE_RAID), "200");
    EXPECT_EQ(Horns(), 700) << "nobody had a star yet";
    EXPECT_TRUE(Server.Data.Run("SELECT * FROM raid_fight").empty());

    // Without the wait, the raids below are in progress as soon as they are started.
    Send("leader", CHANGE_ALLIANCE_SETTINGS, R"("UseRaidWaitTime": false)");
    for (const bool isWon : {false, true}) {
        Start("officer");
        const auto owls = AllianceOfNow(Server, "owls");
        EXPECT_EQ(owls->RaidInfo->State, AllianceRaidState::InProgress);
        // The outcome is written into the raid without a fight: three stars for the member, and in
        // the second round every node completed.
        AllianceRaid& run = owls->RaidInfo.Edit();
        run.MemberInfos["member"].MemberId = "member";
        run.MemberInfos["member"].TotalDungeonStarsEarned = 3;
        if (isWon)
            for (auto& [id, node] : run.NodeInfos)
                node.State = AllianceRaidNodeState::Completed;
        Server.Groups.Store(*owls);
        // Read after the raid was paid for, so that the difference further down is only what comes
        // back.
        const int before = Horns();
        if (isWon) {
            // Two days after the start a raid counts as over, to the second. The sign-in alone has
            // to settle it and bring the prize.
            Clock::Stop(Clock::Now() + 2 * DAY);
            SignIn("member");
            EXPECT_EQ(Server.Find("member")->MailBox->Inbox.size(), 2u) << "the prize is there when he comes";
        } else
            EXPECT_EQ(Send("officer", CANCEL_ALLIANCE_RAID), "200");
        EXPECT_FALSE(raid());
        // Asked twice on purpose: the second reading must not pay out again, and the horns are
        // counted only after both.
        EXPECT_FALSE(raid());
        // With stars already earned, cancelling returns only half, 150 of 300. A raid that was won
        // returns nothing.
        EXPECT_EQ(Horns(), before + (isWon ? 0 : 150));
        EXPECT_EQ(Server.Groups.Read("owls")->LastRaidInfo->Victory, isWon);
        auto purse = Server.Groups.Read("owls");
        AddToAlliance(*purse, HORNS, 600);
        Server.Groups.Store(*purse);
    }
    // Of the two rounds only the one that was won counts.
    EXPECT_EQ(Server.Groups.Read("owls")->AllianceProgression.AllianceRaidSimmingProgress[MUSTER], 1);
}

TEST_F(AllianceCallsTest, FarmingTalliesForAMinuteAndRestsForDays) {
    auto owls = Server.Groups.Read("owls");
    owls->AllianceProgression.CurrentLevel = 4;
    owls->AllianceProgression.AllianceRaidSimmingProgress[MUSTER] = 2;
    owls->RaidHistory[MUSTER].TotalNodesCleared = 5;
    Server.Groups.Store(*owls);
    EXPECT_EQ(Start("leader", true), "403 Your alliance hasn't won that raid often enough.");
    owls->AllianceProgression.AllianceRaidSimmingProgress[MUSTER] = 3;
    // Stores the copy from before the refused start. That overwrites nothing, as a refusal leaves
    // the alliance as it was.
    Server.Groups.Store(*owls);
    EXPECT_EQ(Start("leader", true), "200");
    EXPECT_EQ(Horns(), 400);
    // A farmed raid has no wait and no fights: it goes straight to its tally, and can't be
    // cancelled from there.
    EXPECT_EQ(AllianceOfNow(Server, "owls")->RaidInfo->State, AllianceRaidState::WaitForFinalResults);
    EXPECT_EQ(Send("leader", CANCEL_ALLIANCE_RAID), "409 There is no raid to cancel.");
    Clock::Stop(MONDAY_NOON + 60);
    // Five of the six, and a letter for each of them: who waits has no part in it.
    EXPECT_EQ(AllianceOfNow(Server, "owls")->LastRaidInfo->MemberInfos.size(), 5u);
    EXPECT_EQ(Server.Data.Run("SELECT * FROM letter").size(), 5u);
    EXPECT_EQ(Start("leader", true), "409 Your alliance has farmed only lately.");
    // The rest lasts 48 hours, counted from the end of the tally and not from the start.
    Clock::Stop(MONDAY_NOON + 60 + 48 * HOUR);
    EXPECT_EQ(Start("leader", true), "200");
}

TEST_F(AllianceCallsTest, WhatLootHoldsForTheAllianceGoesThere) {
    std::vector<std::string> told;
    Server.Announce = [&](const std::string& userId, const std::string& allianceId, const ChatMessage& news) {
        told.push_back(userId + " in " + allianceId + " of " + news.Role + ": " + news.Message);
    };
    const std::string loot =
        R"([{"_lootType": 13, "_data": {"_guid": "war-horns"}, "_amount": 15}, {"_lootType": 20, "_amount": 600},
        {"_lootType": 2, "_data": {"_guid": "gold"}, "_amount": 70, "_allianceGift": true}])";
    // The base's Send, which posts a letter, is hidden by the one here and has to be named in
    // full. All three claim the same loot, but two of them are in no alliance, so only the
    // member's share may arrive: 700 and 15 make 715.
    for (const char* from : {"stranger", "waiting", "member"})
        Send(from, CLAIM_MAIL, Format(R"("MailGuid": "{0}")", CallerTest::Send(from, loot)));
    const auto owls = Server.Groups.Read("owls");
    EXPECT_EQ(owls->Currencies.Items[HORNS].Amount, 715);
    EXPECT_EQ(owls->Currencies.Items[HORNS].MemberContributions.Get("member"), 15);
    // The first level takes 500, so 600 lead to the second with 100 left over.
    EXPECT_EQ(owls->AllianceProgression.CurrentLevel, 2);
    EXPECT_EQ(owls->AllianceProgression.XPProgress, 100);
    EXPECT_EQ(told, (std::vector<std::string>{"member in owls of The Owls: member has sent everybody a gift!"}));
    // Four is the five members without the giver. Neither the stranger nor who waits gets a gift.
    EXPECT_EQ(Server.Data.Run("SELECT * FROM letter").size(), 4u);
    SignIn("officer");
    const Shared<MailMessage> gift = Server.Find("officer")->MailBox->Inbox.front();
    EXPECT_EQ(gift->SenderName, "member");
    // The gold is counted after signing in, so that only the gift lies between the two readings.
    const int before = Server.Find("officer")->Currencies->Items.Get("gold");
    EXPECT_EQ(Send("officer", CLAIM_MAIL, Format(R"("MailGuid": "{0}")", gift->Guid)), "200");
    EXPECT_EQ(Server.Find("officer")->Currencies->Items.Get("gold"), before + 70);

    Clock::Stop(MONDAY_NOON + 7 * DAY);
    // The contributions of the members are kept by the week; Monday noon to Monday noon crosses
    // into the next.
    EXPECT_EQ(AllianceOfNow(Server, "owls")->Currencies.Items[HORNS].MemberContributions.size(), 0u) << "a new week";
}

TEST_F(AllianceCallsTest, AnotherSignInKeepsHisPlaceAndHisTribute) {
    auto owls = Server.Groups.Read("owls");
    AddToAlliance(*owls, HORNS, 15, "member");
    Server.Groups.Store(*owls);
    // The new account names the old one as its predecessor. The membership and the tribute are
    // kept under the account's id, so both have to move to the new one, and the old id must be
    // left without a row.
    Ask(CREATE_ACCOUNT.Path, {}, R"({"AccountID": "new-member", "LegacyAccountID": "member"})");
    EXPECT_TRUE(Server.Groups.IsMember("new-member", "owls"));
    EXPECT_FALSE(Server.Groups.Find("member"));
    EXPECT_EQ(Server.Groups.Read("owls")->Currencies.Items[HORNS].MemberContributions.Get("new-member"), 15);
}

/// With the neighbours of the game.
struct NeighbourAlliancesTest : AllianceCallsTest {
    // A second server with a database in memory. The inherited one is still set up with its owls,
    // but these tests talk to Moor only. The session is written by hand, as nobody signs in here.
    NeighbourAlliancesTest()
        : Moor(":memory:", Neighbours(Content::FolderBesideProgram() / "neighbours.json")) {
        Moor.People.MoveIn(Moor);
        auto me = NewAccount("me");
        me->SessionId = "session";
        me->FeatureUnlocks.Edit()["open-alliances"] = true;
        Moor.Store(*me);
    }
    template <class Request, class Response>
    Response SendThere(const Endpoint<Request, Response>& endpoint, const std::string& fields = {}) {
        auto request = FromJson<Request>("{" + fields + "}");
        request.SessionId = "session";
        *AccountIdOf(request) = "me";
        ServerRequest sent;
        sent.Path = Format("/{0}", endpoint.Path);
        sent.Body = ToJson(request);
        const ServerReply reply = Moor.Answer(sent);
        EXPECT_EQ(reply.Status, 200) << reply.Body;
        // A failure is recorded above, and an empty response lets the test go on.
        return reply.Status == 200 ? FromJson<Response>(reply.Body) : Response{};
    }
    std::string Get(const std::string& path) {
        ServerRequest sent;
        sent.Path = "/" + path;
        return Moor.Answer(sent).Body;
    }

    GameServer Moor;
};

TEST_F(NeighbourAlliancesTest, TheMoorsAlliancesCanBeFoundAndTheirMembersHaveProfiles) {
    const auto page = FromJson<FindAlliancesResponse>(Get("api/alliance/findalliances/0/10/False/%20"));
    ASSERT_EQ(page.Results.size(), 10u);
    EXPECT_TRUE(page.Results.front()->ApiGroup->open);
    // Twelve alliances in all: ten on the first page and two on the second.
    EXPECT_EQ(FromJson<FindAlliancesResponse>(Get("api/alliance/findalliances/1/10/False/%20")).Results.size(), 2u);
    // Case doesn't matter in a search. A percent sign, sent as %25, is looked for as it stands and
    // finds nothing; as a wildcard it would find everybody.
    EXPECT_EQ(FromJson<FindAlliancesResponse>(Get("api/alliance/findalliances/0/10/False/night%20SH")).Results.size(), 1u);
    EXPECT_EQ(FromJson<FindAlliancesResponse>(Get("api/alliance/findalliances/0/10/False/%25")).Results.size(), 0u);
    for (const Shared<Alliance>& found : page.Results) {
        const auto info = FromJson<AllianceInfo>(Get("api/alliance/allianceInfoById/" + found->Id + "/me/True"));
        ASSERT_EQ(int(info.AllianceMembers->size()), found->MemberCount) << found->Name;
        // A set keeps equal names only once, so two members of the same name would make it smaller
        // than the count.
        std::set<std::string> names;
        for (const Shared<AllianceMemberInfo>& member : *info.AllianceMembers) {
            names.insert(member->UserInfo.GuildName);
            EXPECT_GT(member->PowerRating, 0);
            const auto profile = FromJson<PlayerProfileResponse>(Get("api/auth/getprofile/" + member->Id));
            EXPECT_EQ(profile.UserAccount->UserInfo->GuildName, member->UserInfo.GuildName);
            EXPECT_EQ(profile.AllianceInfo->Alliance->Name, found->Name);
        }
        EXPECT_EQ(int(names.size()), found->MemberCount) << "each has a name of his own in " << found->Name;
    }
}

TEST_F(NeighbourAlliancesTest, AFounderGetsCompany) {
    const std::string id = SendThere(CREATE_ALLIANCE, R"("AllianceName": "The Owls")").AllianceInfo->Alliance->Id;
    Clock::Stop(MONDAY_NOON + 60);
    // A minute is too soon for company; by ten minutes three have joined the founder.
    EXPECT_EQ(AllianceOfNow(Moor, id)->MemberCount, 1);
    Clock::Stop(MONDAY_NOON + 10 * 60);
    EXPECT_EQ(AllianceOfNow(Moor, id)->MemberCount, 4);
    RealtimeGroupUpdate closed;
    closed.open = false;
    Moor.Groups.UpdateGroup("me", id, closed);
    Clock::Stop(MONDAY_NOON + 5 * HOUR);
    EXPECT_EQ(AllianceOfNow(Moor, id)->MemberCount, 4) << "the others ask";
    // The founder, the three who came while it was open, and four who have to ask since it was
    // closed. Only the first four count as members.
    EXPECT_EQ(Moor.Groups.MembersOf(id).size(), 8u) << "and there are seven of them";
    // The last row is one of those who ask, and letting him in makes five.
    const std::string last = Moor.Groups.MembersOf(id).back().Account;
    const auto info = SendThere(HANDLE_JOIN_REQUEST, Format(R"("RequestAccountId": "{0}", "Accepted": true)", last)).AllianceInfo;
    EXPECT_EQ(info->Alliance->MemberCount, 5);
}

TEST_F(NeighbourAlliancesTest, NeighboursAnswerWhoAsksThem) {
    const std::string hearth = "9711c9ae-51b4-58a1-822f-ddbce75c9b6f", field = Format(R"("AllianceId": "{0}")", hearth);
    // The same request twice: at level 5 it is turned down, which leaves him free to ask again at
    // level 12. The neighbours take their time, so the clock moves on by 121 seconds, and a call
    // of his own then brings the answer to his account.
    for (const int level : {5, 12}) {
        Moor.Change("me", [&](UserAccount& account) { account.AccountProgress.Edit().AccountLevel = level; });
        SendThere(JOIN_ALLIANCE, field);
        EXPECT_TRUE(Moor.Groups.Find("me"));
        Clock::Stop(Clock::Now() + 121);
        SendThere(CHANGE_TITLE);
        EXPECT_EQ(Moor.Groups.IsMember("me", hearth), level == 12) << level;
    }
}

TEST_F(NeighbourAlliancesTest, WhereNobodyPlaysAnOfficerTheNeighboursBeginRaidsForWhoIsUpToThem) {
    const std::string court = "a655a10d-129a-55f3-8d92-922b096d852d";
    SendThere(JOIN_ALLIANCE, Format(R"("AllianceId": "{0}")", court));
    auto setLevel = [&](int level) {
        Moor.Change("me", [&](UserAccount& account) { account.AccountProgress.Edit().AccountLevel = level; });
    };
    setLevel(10);
    EXPECT_FALSE(AllianceOfNow(Moor, court)->RaidInfo) << "too hard for him";
    setLevel(11);
    // One level more and the same reading begins a raid, with no call from him. It takes all the
    // horns they had.
    EXPECT_EQ(AllianceOfNow(Moor, court)->RaidInfo->RaidId, MUSTER);
    EXPECT_EQ(Moor.Groups.Read(court)->Currencies.Items[HORNS].Amount, 0);

    Clock::Stop(MONDAY_NOON + 3 * DAY);
    const auto after = AllianceOfNow(Moor, court);
    // Half of 300 is 150, too little for the next raid. With enough of them, this reading would
    // have begun another.
    EXPECT_FALSE(after->RaidInfo) << "half of the horns came back, which aren't enough";
    EXPECT_GE(after->AllianceProgression.XPProgress, 7 * 100) << "from those who took part, though nobody plays them";
}
