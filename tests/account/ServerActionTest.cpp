/*
 * Sends AccountManager's calls to a scripted server and checks what the player is told, what the
 * account holds afterwards and what the log complains of. A test puts the answer into Reply and a
 * disturbance into Server, starts a call, and lets time pass with Await and RunUntil while Robot
 * uses the panels. Where an answer is held back, the test waits until Requests has counted its
 * call before it changes the body, so that the late answer carries the old one. Errors that a test
 * provokes must be taken from the log, or it fails at its end.
 */
#include "account/AccountManager.h"
#include "model/account/MailBox.h"
#include "model/account/News.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/alliance/Alliance.h"
#include "model/costs/EnergyData.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"
#include "model/net/BattleResult.h"
#include "services/ServiceLocator.h"
#include "tests/net/NetTest.h"
#include "ui/boxes/MessageBoxPanel.h"

struct ServerActionTest : NetTest {
    ServerActionTest() {
        ServiceLocator::Bind<StaticDataManager>(std::make_shared<SingletonProvider<StaticDataManager>>());
        // The test of names relies on these limits: at most 16 letters, and no symbols but _ and
        // -.
        auto globals = std::make_shared<GlobalsData>();
        globals->_guid = "globals";
        globals->_usernameMaxLength = 16;
        globals->_usernameAllowedSymbols = "_-";
        ServiceLocator::Get<StaticDataManager>()->Populate({globals});
        _manager = ServiceLocator::Get<AccountManager>();
        _manager->Initialize();
        auto account = std::make_shared<UserAccount>();
        // The replies in the tests carry the same id, since the manager drops an account with
        // another one.
        account->Id = "me";
        account->SessionId = "session";
        _manager->UpdateUserAccount(account);
    }

    /// What the player is told, once.
    std::string Box() {
        auto* box = ServiceLocator::Get<UIManager>()->Get<MessageBoxPanel>();
        // No open box gives an empty text, which the tests use to say that the player was told
        // nothing.
        if (box->State() != PanelState::Open)
            return "";
        std::string text =
            Robot::At<Text>("MessageBoxPanel/_header").Value() + " | " + Robot::At<Text>("MessageBoxPanel/_message").Value();
        // The box is closed and has time to vanish, so the next call of Box can't read the same
        // message again.
        box->Close(false);
        Robot::Settle();
        return text;
    }

    AccountManager* _manager;
};

TEST_F(ServerActionTest, GrantsWhatTheAccountHoldsAlready) {
    // One answer carries both the loot and the account that already includes it. The loot is only
    // handed to the caller, and the mailbox comes from the account.
    Reply.Body =
        R"({"Loot": [{"_lootType": 2, "_amount": 10}], "UserAccount": {"Id": "me", "MailBox": {"Inbox": [{"Guid": "thanks"}]}}})";
    int updates = 0;
    _manager->OnMailboxUpdated.AddListener([&] { updates++; });
    auto loot = Await(_manager->ClaimAllMail(true));
    ASSERT_TRUE(loot && loot->size() == 1);
    EXPECT_EQ(loot->at(0)._amount, 10);
    EXPECT_EQ(_manager->UserAccount()->MailBox->Inbox.size(), 1u);
    // The listener was added after the fixture's own account, so the single update is that of the
    // answer.
    EXPECT_EQ(updates, 1);
    EXPECT_EQ(Box(), "");
    Reply.Body = "null";
    EXPECT_TRUE(Await(_manager->ClaimAllMail(true))) << "granted, though nothing is listed";
}

TEST_F(ServerActionTest, RefusalsAreToldAndChangeNothing) {
    // The HTTP status 400 and the StatusCode 7 differ, so the boxes show which of the two a call
    // reports. The {0} must arrive as it is: a message from the server is text and not a pattern
    // to be filled in.
    Reply = {400, R"({"StatusCode": 7, "Message": "No {0} mail", "Exception": "At line 3"})"};
    auto hero = std::make_shared<Character>();
    EnergyData energy;
    // An answer of false from the function means that the call was refused. Calls that return
    // nothing end in ", false" and are judged by their box and log alone. A null log means that no
    // error is expected beyond that of the HTTP status.
    struct {
        std::function<bool()> succeeds;
        const char *box, *log;
    } cases[] = {
        {[&] { return bool(Await(_manager->ClaimMail("x", true))); }, "Claim Mail Error | 400: No {0} mail", "At line 3"},
        {[&] { return Await(_manager->EnhanceMod(1, 0)); }, "Enhance Mod Error | 7 No {0} mail", "At line 3"},
        {[&] { return Await(_manager->AddTrainingXP(hero, 1)); }, "Error  | 7: No {0} mail", "At line 3"},
        {[&] { return Await(_manager->TierUpCharacter(hero)); }, "Error  | 7: No {0} mail", "At line 3"},
        {[&] { return Await(_manager->AddEnergy(&energy, false)) != -1; }, "Purchase Error | 400: No {0} mail", nullptr},
        {[&] { return Await(_manager->BattleComplete(std::make_shared<BattleResult>())) != nullptr; },
         "Battle Completion Error | 400: No {0} mail", "At line 3"},
        {[&] { return Await(_manager->CheckNews()); }, "News Error | 400: No {0} mail", "At line 3"},
        {[&] { return Await(_manager->GetMail()) != nullptr; }, "", nullptr},
        {[&] { return Await(_manager->GetPlayerProfile("you")) != nullptr; }, "", nullptr},
        {[&] { return Await(_manager->ChangeUserName("Ravenna")); }, "Username Error | No {0} mail", nullptr},
        {[&] { return Await(_manager->RefreshAccount()), false; }, "", "Failed to refresh accountAt line 3"},
        {[&] { return Await(_manager->CreateNewAlliance("Owls")); }, "Create Alliance Error | No {0} mail",
         "Failed to create alliance At line 3"},
        {[&] { return Await(_manager->JoinAlliance("owls")); }, "Join Alliance Error | No {0} mail", nullptr},
        {[&] { return Await(_manager->LeaveAlliance()); }, "Leave Alliance Error | No {0} mail",
         "Failed to leave alliance At line 3"},
        {[&] { return Await(_manager->ChangeAllianceSettings("", nullptr, {})), false; }, "Alliance Raid Error | No {0} mail",
         "Failed to update alliance settings At line 3"},
        {[&] { return bool(Await(_manager->ClaimAllianceStatueRewards())); }, "Alliance Altar Error | No {0} mail",
         "Failed to change alliance altar At line 3"},
        {[&] { return Await(_manager->DebugSetAllianceJoinTime()); }, "", nullptr},
    };
    std::string signals;
    _manager->OnBattleComplete.AddListener([&] { signals += "battle"; });
    _manager->OnCharacterTierUpdated.AddListener([&] { signals += "tier"; });
    _manager->OnCharacterXPUpdated.AddListener([&] { signals += "XP"; });
    _manager->OnUserAccountAnythingUpdated.AddListener([&] { signals += "account"; });
    for (auto& [succeeds, box, log] : cases) {
        EXPECT_FALSE(succeeds());
        EXPECT_EQ(Box(), box);
        // The answer is ignored, because not every call needs to have logged the status. The check
        // below still finds any other error, and in the very case that caused it.
        TookError("HTTP Error (400)");
        if (log)
            EXPECT_TRUE(TookError(log)) << box;
        EXPECT_EQ(LoggedErrors(), std::vector<std::string>());
    }
    // Of all the calls, the one that adds training XP raises its signal even when refused. The
    // account, the tiers and the battle stay silent.
    EXPECT_EQ(signals, "XP") << "which comes either way";
}

TEST_F(ServerActionTest, WhoGivesUpIsToldWhyAndStillLearnsWhatTheServerDid) {
    Reply.Body = R"({"Id": "me", "UserInfo": {"GuildName": "Ravenna"}})";
    // Starts a change of name, waits for the panel that offers another try and closes it. The call
    // then fails for the caller, whatever the server made of it.
    auto rename = [&] {
        auto call = _manager->ChangeUserName("Ravenna");
        ASSERT_TRUE(RunUntil([] { return Robot::Find("NetworkRetryPanel/_closeButton"); }) && Robot::Settle());
        Robot::Tap("NetworkRetryPanel/_closeButton");
        EXPECT_FALSE(Await(std::move(call)));
        EXPECT_EQ(Box(), "Username Error | The connection was lost.");
    };
    // The first loss cuts the line and the second answers with status 503. Either happens once, so
    // the refresh that follows gets through.
    for (const Fault& loss :
         {Fault{.What = Fault::CutLine, .Times = 1}, {.What = Fault::ErrorStatus, .Status = 503, .Times = 1}}) {
        // The name is set back to Odo before each loss, so Ravenna can only have come from the
        // server.
        auto account = std::make_shared<UserAccount>();
        account->Id = "me";
        account->UserInfo.Edit().GuildName = "Odo";
        _manager->UpdateUserAccount(account);
        Server.Set(loss);
        rename();
        // The call has already failed by now; the name arrives later, with a refresh that nobody
        // here asked for.
        EXPECT_TRUE(RunUntil([&] { return _manager->UserAccount()->UserInfo->GuildName == "Ravenna"; }));
    }

    Reply.Body = R"({"Id": "me", "UserInfo": {"GuildName": "Corvin"}})";
    // Two cuts spoil both the change of name and the refresh after it, so the account still says
    // Ravenna although the server says Corvin.
    Server.Set({.What = Fault::CutLine, .Times = 2});
    rename();
    EXPECT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
    EXPECT_EQ(_manager->UserAccount()->UserInfo->GuildName, "Ravenna");
    // Another action that succeeds is the occasion to catch up, and the last request to arrive is
    // therefore the login.
    Await(_manager->ChangeTitle("novice"));
    EXPECT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
    EXPECT_TRUE(Sent.Path.starts_with("/api/auth/login")) << "it catches up as soon as it can";
    EXPECT_FALSE(_manager->NeedsRefresh());

    // A refresh that fails leaves the need for one standing, whether the line is cut or the answer
    // has the wrong size. The next one that succeeds clears it.
    for (Fault::Kind kind : {Fault::CutLine, Fault::WrongSize}) {
        Server.Set({.What = kind, .Times = 1});
        Await(_manager->RefreshAccount());
        EXPECT_TRUE(_manager->NeedsRefresh()) << "to sign in may have brought a new day's wares";
        Server.Set({});
        Await(_manager->RefreshAccount());
        EXPECT_FALSE(_manager->NeedsRefresh());
    }
    EXPECT_TRUE(TookError("failed to create response object"));
    EXPECT_TRUE(TookError("Network Error"));
    EXPECT_TRUE(TookError("HTTP Error (503)"));
    EXPECT_TRUE(TookError("Failed to refresh account"));
}

TEST_F(ServerActionTest, WhatWasDoneBeforeItWasRefusedIsLearnedAndNotDoneTwice) {
    // With a path of /api/ the refusal meets the action and the refresh alike. With Times = 1 it
    // is used up by the action, and the refresh goes through; the third refuses the refresh alone.
    const Fault refusesAll{.What = Fault::Refused, .Path = "/api/", .Status = 403},
        refusesOnce{.What = Fault::Refused, .Path = "/api/", .Status = 403, .Times = 1},
        refusesLogins{.What = Fault::Refused, .Path = "/api/auth/login", .Status = 403};
    // The first try loses its answer, and the second, made from the panel, meets the fault given
    // here. The fault is changed while the panel waits, so it can't touch the first try.
    auto renameInVain = [&](const std::string& name, const Fault& secondTime) {
        Reply.Body = R"({"Id": "me", "UserInfo": {"GuildName": ")" + name + R"("}})";
        Server.Set({.What = Fault::CutLine, .Times = 1});
        auto call = _manager->ChangeUserName(name);
        ASSERT_TRUE(RunUntil([] { return Robot::Find("NetworkRetryPanel/_okButton"); }) && Robot::Settle());
        Server.Set(secondTime);
        Robot::Tap("NetworkRetryPanel/_okButton");
        EXPECT_FALSE(Await(std::move(call)));
        EXPECT_NE(Box(), "");
        ASSERT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
    };
    // The refusal of the second try doesn't tell that the first one was done. The refresh that
    // follows does, and brings the new name.
    renameInVain("Ravenna", refusesOnce);
    EXPECT_EQ(_manager->UserAccount()->UserInfo->GuildName, "Ravenna");

    // Here the refresh is refused too, so the old name stays and the manager can't know what
    // became of the change.
    renameInVain("Corvin", refusesAll);
    EXPECT_EQ(_manager->UserAccount()->UserInfo->GuildName, "Ravenna");
    // The id has to be kept now, since Sent changes with the next request.
    const std::string id = Sent.CallId;
    Server.Set(refusesLogins);
    // The same wish goes out again under the id of the first try, by which a server can recognize
    // a repetition. Logins are still refused, so no refresh can have settled the matter in
    // between.
    EXPECT_TRUE(Await(_manager->ChangeUserName("Corvin")));
    EXPECT_EQ(Sent.CallId, id) << "he couldn't know that it was done";
    ASSERT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
    ForgetComplaints();
}

TEST_F(ServerActionTest, WhatWasAnsweredUnreadablyIsNotDoneTwice) {
    // Without a login there is no refresh to reveal whether the change was done, so the doubt
    // lasts until the second call.
    Server.Set({.What = Fault::Refused, .Path = "/api/auth/login", .Status = 403});
    // The status is a success, but the body can't be read as an account. This is treated like a
    // lost answer: the player may try again or give up.
    Reply.Body = "<html>";
    auto call = _manager->ChangeUserName("Ravenna");
    ASSERT_TRUE(RunUntil([] { return Robot::Find("NetworkRetryPanel/_closeButton"); }) && Robot::Settle());
    EXPECT_EQ(Box(), "Critical Error | The connection was lost.");
    Robot::Tap("NetworkRetryPanel/_closeButton");
    EXPECT_FALSE(Await(std::move(call)));
    ASSERT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
    EXPECT_TRUE(_manager->NeedsRefresh());
    const std::string id = Sent.CallId;
    // The same name is asked for again, this time with an answer that can be read, and the request
    // must carry the id of the first one.
    Reply.Body = R"({"Id": "me", "UserInfo": {"GuildName": "Ravenna"}})";
    EXPECT_TRUE(Await(_manager->ChangeUserName("Ravenna")));
    EXPECT_EQ(Sent.CallId, id);
    ASSERT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
    ForgetComplaints();
}

TEST_F(ServerActionTest, WhatALateAnswerUndoesComesBack) {
    Reply.Body = R"({"Id": "me", "UserInfo": {"GuildName": "Odo"}})";
    Server.Set({.What = Fault::Slow, .Path = "/api/auth/changetitle", .Seconds = 60});
    auto late = _manager->ChangeTitle("novice");
    // The title's request has to arrive while the body still says Odo, so that its late answer
    // holds the old name.
    ASSERT_TRUE(RunUntil([&] { return Requests == 1; }) && Robot::Settle());
    Reply.Body = R"({"Id": "me", "UserInfo": {"GuildName": "Ravenna"}})";
    ASSERT_TRUE(Await(_manager->ChangeUserName("Ravenna")));
    // The held answer comes in after the newer one. Whatever it does to the name for a moment,
    // Ravenna must be there in the end.
    Server.Set({});
    Await(std::move(late));
    EXPECT_TRUE(RunUntil([&] { return _manager->UserAccount()->UserInfo->GuildName == "Ravenna"; }));
    ASSERT_TRUE(RunUntil([] { return !Http::IsBusy(); }));

    // Now the refresh itself is the slow one, and a title is changed while it is under way.
    Requests = 0;
    Server.Set({.What = Fault::Slow, .Path = "/api/auth/login", .Seconds = 60});
    auto refresh = _manager->RefreshAccount();
    ASSERT_TRUE(RunUntil([&] { return Requests == 1; }));
    Await(_manager->ChangeTitle("novice"));
    // Further logins are refused, so no second refresh can make up for the first, and the need for
    // one has to remain visible.
    Server.Set({.What = Fault::Refused, .Path = "/api/auth/login", .Status = 403});
    Await(std::move(refresh));
    EXPECT_TRUE(_manager->NeedsRefresh()) << "what the first one brought was too old to be taken";
    EXPECT_TRUE(TookError("HTTP Error (403)"));
    EXPECT_TRUE(TookError("Failed to refresh account"));
}

TEST_F(ServerActionTest, NamesAreCheckedBeforeTheyAreSent) {
    Reply.Body = R"({"Id": "me", "UserInfo": {"GuildName": "New"}})";
    const char *length = "Username Length | Username length must be between 3 and 16",
               *spaces = "Username Invalid | Username must contain more than just spaces.",
               *letters = "Username Invalid | Username can only contain letters, numbers, or (_-).";
    // The checks have an order. Two spaces are too short and fail by length; four are long enough
    // and fail as mere spaces. ABCDEFGHIJKLMNOPQ has 17 letters, one too many, and a byte that
    // isn't valid UTF-8 counts as a wrong letter. An empty box marks a name that is accepted.
    struct {
        const char *name, *box;
    } cases[] = {
        {"Al", length},       {"ABCDEFGHIJKLMNOPQ", length}, {"  ", length},
        {"    ", spaces},     {"Odo the Red", letters},      {"Odo!", letters},
        {"Odo\xFF", letters}, {"Odo_the-Red7", ""},          {"Абвгдежзийклмноп", ""},  // 16 letters in 32 bytes
    };
    for (auto& [name, box] : cases) {
        // The count shows that a rejected name never reaches the server, and that an accepted one
        // does.
        int before = Requests;
        EXPECT_EQ(Await(_manager->ChangeUserName(name)), !*box) << name;
        EXPECT_EQ(Box(), box) << name;
        EXPECT_EQ(Requests > before, !*box) << name;
    }
    // The account takes the name from the server's answer, not the one that was typed.
    EXPECT_EQ(_manager->UserAccount()->UserInfo->GuildName, "New");
}

TEST_F(ServerActionTest, AnAnswerAboutAnAllianceThatHeHasLeftIsDropped) {
    // Makes an account that holds nothing but the id of an alliance; an empty id stands for none.
    auto join = [&](const char* id) {
        auto account = std::make_shared<UserAccount>(UserAccount::GetNullEmpty("me"));
        account->AllianceInfo.Edit().AllianceId = id;
        _manager->UpdateUserAccount(account);
    };
    // This one body serves the login and the questions about the alliance alike, and it speaks of
    // the owls whatever is asked.
    Reply.Body = R"({"Id": "me", "AllianceInfo": null, "Alliance": {"Id": "owls"}, "AllianceMembers": [{"Id": "me"}]})";
    join("owls");
    ASSERT_TRUE(RunUntil([&] { return _manager->IsInAlliance(); }));
    // He leaves for no alliance at all, or for another one.
    for (const char* next : {"", "larks"}) {
        join("owls");
        // Both calls are under way when the account changes, so their answers speak of an alliance
        // that is no longer his.
        auto late = _manager->GetAlliance(true);
        auto settings = _manager->ChangeAllianceSettings("Hoot.", nullptr, {});
        join(next);
        EXPECT_EQ(Await(std::move(late)), nullptr);
        Await(std::move(settings));
        ASSERT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
        // Without an alliance there may be no AllianceInfo to look into, so IsInAlliance has to be
        // asked first.
        EXPECT_FALSE(_manager->IsInAlliance() && _manager->AllianceInfo()->Alliance->Id == "owls") << next;
    }
}

TEST_F(ServerActionTest, ALateAnswerAboutAnAllianceUndoesNothing) {
    auto account = std::make_shared<UserAccount>(UserAccount::GetNullEmpty("me"));
    account->AllianceInfo.Edit().AllianceId = "owls";
    // The number is that of the requests to wait for. In the first round the new account asks by
    // itself and GetAlliance asks again, which makes 2; in the second the alliance is known, and
    // only GetAlliance asks.
    const std::pair<std::string, int> cases[] = {{"New", 2}, {"Newer", 1}};  // the account asks too while nothing is known of it
    for (const auto& [name, questions] : cases) {
        Reply.Body = R"({"Alliance": {"Id": "owls", "Name": "Old"}, "AllianceMembers": [{"Id": "me"}]})";
        Server.Set({.What = Fault::Slow, .Path = "/api/alliance/allianceInfo", .Seconds = 60});
        Requests = 0;
        _manager->UpdateUserAccount(account);
        auto late = _manager->GetAlliance(true);
        // The slow answers must be made with the name Old before the body is replaced.
        ASSERT_TRUE(RunUntil([&] { return Requests == questions; }) && Robot::Settle());
        Reply.Body = R"({"AllianceInfo": {"Alliance": {"Id": "owls", "Name": ")" + name + R"("}}})";
        // The settings aren't slowed, since the fault holds for another path. Their answer comes
        // first and brings the newer name.
        Await(_manager->ChangeAllianceSettings("Hoot.", nullptr, {}));
        Server.Set({});
        // Now the old answer arrives, and it must not replace what the settings brought.
        Await(std::move(late));
        ASSERT_TRUE(RunUntil([] { return !Http::IsBusy(); }));
        EXPECT_EQ(_manager->AllianceInfo()->Alliance->Name, name);
    }
}

TEST_F(ServerActionTest, OfTwoQuestionsAboutAnAllianceTheLaterOneTells) {
    auto account = std::make_shared<UserAccount>(UserAccount::GetNullEmpty("me"));
    Reply.Body = R"({"Alliance": {"Id": "owls", "Name": "Owls"}, "AllianceMembers": [{"Id": "me"}]})";
    account->AllianceInfo.Edit().AllianceId = "owls";
    _manager->UpdateUserAccount(account);
    ASSERT_TRUE(RunUntil([&] { return _manager->IsInAlliance(); }));
    // Without a path the fault slows every request, so both questions are open at the same time.
    Server.Set({.What = Fault::Slow, .Seconds = 60});
    Requests = 0;
    std::vector<Task<Shared<AllianceInfo>>> questions;
    for (int power : {1, 2}) {  // others are quick
        // The doubled braces come out of Format as single ones, and {0} puts the same number into
        // both places: the first answer says 1, the second 2.
        Reply.Body = Format(
            R"({{"Alliance": {{"Id": "owls", "MemberCount": {0}}}, "AllianceMembers": [{{"Id": "me", "PowerRating": {0}}}]}})",
            power);
        questions.push_back(_manager->GetAlliance(true));
        // The next round changes the body, so this question has to have reached the server first.
        ASSERT_TRUE(RunUntil([&] { return Requests == int(questions.size()); }));
    }
    Server.Set({});
    for (auto& question : questions)
        Await(std::move(question));
    // Both the alliance and the player's own entry must come from the second answer, whichever of
    // the two arrives last.
    EXPECT_EQ(_manager->AllianceInfo()->Alliance->MemberCount, 2);
    EXPECT_EQ(_manager->AllianceMemberInfo()->PowerRating, 2);
}

TEST_F(ServerActionTest, AllianceIsLoadedWhenItChanges) {
    Reply.Body = R"({"Alliance": {"Id": "owls", "Name": "Owls"}, "AllianceMembers": [{"Id": "me"}]})";
    auto join = [&](const char* id) {
        auto account = std::make_shared<UserAccount>(UserAccount::GetNullEmpty("me"));
        account->AllianceInfo.Edit().AllianceId = id;
        _manager->UpdateUserAccount(account);
    };
    join("owls");
    // The account names only the id. The rest is fetched in the background, and until then he
    // doesn't count as a member.
    EXPECT_FALSE(_manager->IsInAlliance());
    ASSERT_TRUE(RunUntil([&] { return _manager->IsInAlliance(); }));
    EXPECT_EQ(_manager->AllianceInfo()->Alliance->Name, "Owls");

    // An answer without content makes the manager forget the alliance, and the refresh that it
    // then tries fails as well, which is the error taken below.
    Reply = {204, ""};  // and no account to refresh from
    EXPECT_EQ(Await(_manager->GetAlliance(true)), nullptr);
    EXPECT_FALSE(_manager->AllianceInfo());
    EXPECT_TRUE(TookError("Failed to refresh account"));
    join("");
    // Without an alliance there is nothing to ask about: the answer is null, and no request goes
    // out even though the call insists on a fresh one.
    Requests = 0;
    EXPECT_EQ(Await(_manager->GetAlliance(true)), nullptr);
    EXPECT_EQ(Requests, 0);
}
