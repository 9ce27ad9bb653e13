#include "net/HttpManager.h"
#include "account/AccountManager.h"
#include "engine/device/Analytics.h"
#include "engine/device/Device.h"
#include "model/account/ExpeditionInfo.h"
#include "model/account/UserInfo.h"
#include "model/loot/LootData.h"
#include "model/net/AccountRequests.h"
#include "model/net/AllianceRequests.h"
#include "model/net/BattleResult.h"
#include "model/net/CharacterRequests.h"
#include "model/net/ExpeditionRequests.h"
#include "model/net/MailRequests.h"
#include "net/NetworkRetryPanel.h"
#include "services/AnalyticsManager.h"
#include "services/ServiceLocator.h"
#include "tests/content/GameRecords.h"
#include "tests/net/NetTest.h"

struct HttpManagerTest : NetTest {
    HttpManagerTest() {
        Analytics::First = Analytics::Second = {};
        ServiceLocator::Bind<AnalyticsManager>(std::make_shared<HierarchyProvider<AnalyticsManager>>());
        Object::Create("AnalyticsManager")->Add<AnalyticsManager>();
        ServiceLocator::Get<AccountManager>()->Initialize();
        SignIn("me");
        Manager->Initialize();
    }
    ~HttpManagerTest() override { Device::Reset(); }

    static void SignIn(const std::string& id) {
        auto account = std::make_shared<UserAccount>();
        account->Id = id;
        account->SessionId = id + "-session";
        account->UserInfo.Edit().GuildName = "Odo";
        ServiceLocator::Get<AccountManager>()->UpdateUserAccount(account, true);
    }
    static NetworkRetryPanel& RetryPanel() { return *ServiceLocator::Get<UIManager>()->Get<NetworkRetryPanel>(); }
    /// Waits until the player can send it again.
    static bool IsOffered() {
        return RunUntil([] { return Robot::Find("NetworkRetryPanel/_okButton"); }) && Robot::Settle();
    }
    /// Calls that fail here are meant to.
    static void ForgetFailures() {
        TookError("HTTP Error");
        TookError("Network Error");
    }
    /// What analytics were told of calls since the last look, an event a line.
    static std::string Events() {
        std::string text;
        for (auto& event : std::exchange(Analytics::First.Events, {})) {
            if (event.Name == "PanelOpened")
                continue;
            text += event.Name;
            for (auto& [name, value] : event.With.value())
                text += " " + name + "=" + std::get<std::string>(value);
            text += "\n";
        }
        return text;
    }

    HttpManager* Manager = ServiceLocator::Get<HttpManager>();
};

TEST_F(HttpManagerTest, ThePlayerAsksAgainUntilTheServerIsBack) {
    Server.Stop();
    auto call = Manager->DeleteMail("letter");
    ASSERT_TRUE(IsOffered());
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(IsOffered());

    Server.Start();
    for (int status : {502, 503, 504, ASK_AGAIN}) {
        Reply = {status, "Busy"};
        Robot::Tap("NetworkRetryPanel/_okButton");
        ASSERT_TRUE(IsOffered()) << status;
        EXPECT_FALSE(call.IsDone());
    }
    const std::string id = Sent.CallId;
    EXPECT_EQ(Await(Manager->GetMail()).ResponseCode, ASK_AGAIN) << "the panel serves one call at a time";

    SignIn("another");
    Reply = {200, "{}"};
    Robot::Tap("NetworkRetryPanel/_okButton");
    EXPECT_TRUE(Await(std::move(call)).Value);
    EXPECT_NE(Sent.Body.find(R"("SessionId":"me-session","AccountId":"me")"), std::string::npos) << "it stays the same question";
    EXPECT_EQ(Sent.CallId, id);
    Robot::Settle();
    EXPECT_EQ(RetryPanel().State(), PanelState::Closed);
    ForgetFailures();
}

TEST_F(HttpManagerTest, WhateverChangesSomethingIsAskedAboutInTurn) {
    auto code = [](auto call) -> Task<int> { co_return (co_await call).ResponseCode; };
    auto fail = [&](int status, const std::function<Task<int>()>& call) {
        Reply = {status, "Busy"};
        Task<int> answer = call();
        EXPECT_TRUE(RunUntil([] { return !Http::IsBusy(); }) && Robot::Settle());
        return answer;
    };
    struct {
        const char* path;
        Task<int> answer;
        int expected;
    } calls[] = {{"refreshmail", fail(503, [&] { return code(Manager->GetMail()); }), 200},
                 {"deletemail", fail(503, [&] { return code(Manager->DeleteMail("letter")); }), 503},
                 {"pvpmatchesrefresh", fail(ASK_AGAIN, [&] { return code(Manager->RefreshPvPMatches()); }), 200}};
    EXPECT_EQ(Await(Manager->GetMail()).ResponseCode, ASK_AGAIN) << "a mere question can be asked anew";
    for (auto& [path, answer, expected] : calls) {
        Reply = {ASK_AGAIN, "Busy"};
        ASSERT_TRUE(IsOffered()) << path;
        Robot::Tap("NetworkRetryPanel/_okButton");
        ASSERT_TRUE(IsOffered()) << "its second try waits for nobody";
        EXPECT_NE(Sent.Path.find(path), std::string::npos) << Sent.Path;
        Reply = {200, "null"};
        Robot::Tap(expected == 200 ? "NetworkRetryPanel/_okButton" : "NetworkRetryPanel/_closeButton");
        EXPECT_EQ(Await(std::move(answer)), expected) << path;
        Robot::Settle();
    }
    EXPECT_EQ(RetryPanel().State(), PanelState::Closed);
    ForgetFailures();
}

TEST_F(HttpManagerTest, WhoIsOfferedToAskAgain) {
    const int NO_NETWORK = 0;
    auto code = [](auto call) -> Task<int> { co_return (co_await call).ResponseCode; };
    std::function<Task<int>()> usual = [&] { return code(Manager->GetMail()); },
                               quiet = [&] { return code(Manager->IsAdmin("me")); },
                               direct = [&] { return code(Manager->ChangeTitle("novice")); };
    struct {
        std::function<Task<int>()> call;
        int status;
        bool offered;
    } cases[] = {
        {usual, NO_NETWORK, true}, {usual, ASK_AGAIN, true},    {usual, 500, false},        {usual, 502, true},
        {usual, 503, true},        {usual, 504, true},          {quiet, NO_NETWORK, false}, {quiet, 503, false},
        {quiet, ASK_AGAIN, true},  {direct, NO_NETWORK, false}, {direct, ASK_AGAIN, false}, {direct, SESSION_EXPIRED, false},
    };
    for (auto& [call, status, offered] : cases) {
        Reply = {status, "No"};
        if (status == NO_NETWORK)
            Server.Stop();
        Task<int> answer = call();
        if (offered) {
            ASSERT_TRUE(IsOffered()) << status;
            Robot::Tap("NetworkRetryPanel/_closeButton");
        }
        EXPECT_EQ(Await(std::move(answer)), status);
        Robot::Settle();
        if (status == NO_NETWORK)
            Server.Start();
    }
    EXPECT_EQ(Events(), "");
    ForgetFailures();
}

TEST_F(HttpManagerTest, TheServerIsToldThatACallWasGivenUp) {
    Reply = {200, "null"};
    Await(Manager->Login("me", false, false, "s"));
    EXPECT_EQ(Sent.Query, "sandbox=1&sessionId=s");
    Reply = {504, "Busy"};
    auto call = Manager->DeleteMail("letter");
    ASSERT_TRUE(IsOffered());
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(IsOffered());
    EXPECT_EQ(Sent.Era, 1);
    Robot::Tap("NetworkRetryPanel/_closeButton");
    Await(std::move(call));
    Robot::Settle();
    Await(Manager->Login("me", false, false, "s"));
    EXPECT_EQ(Sent.Query, "sandbox=1&sessionId=s&era=2");

    Reply = {ASK_AGAIN, "That came too late"};
    Server.Set({.What = Fault::Slow, .Path = "/api/mail/deletemail", .Seconds = 60});
    call = Manager->DeleteMail("letter");
    const int before = Requests;
    ASSERT_TRUE(RunUntil([&] { return Requests > before; }));
    EXPECT_EQ(Sent.Era, 2);
    Reply = {504, "Busy"};
    Await(Manager->ChangeTitle("novice"));
    Reply = {200, "null"};
    Server.Set({});
    EXPECT_TRUE(Await(std::move(call)).IsSuccessful()) << "it is still waited for, and sent again without a question";
    EXPECT_EQ(Sent.Era, 3);
    ForgetFailures();
}

TEST_F(HttpManagerTest, AReplyThatWasGivenUpAnswersNoOtherCall) {
    Reply = {ASK_AGAIN, "Busy"};
    auto first = Manager->DeleteMail("letter");
    ASSERT_TRUE(IsOffered());
    Server.Set({.What = Fault::Slow, .Seconds = 0.5, .Times = 1});
    Reply = {200, "null"};
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(RunUntil([&] { return Requests == 2; }));
    RetryPanel().CancelRequest();
    const auto answer = Await(std::move(first));
    EXPECT_EQ(answer.ResponseCode, ASK_AGAIN);
    EXPECT_TRUE(answer.IsLost()) << "by the second try it may have been done";
    Robot::Settle();

    auto second = ServiceLocator::Get<UIManager>()->Open<NetworkRetryPanel>()->Init(CallOf(GET_MAIL, {"me"}));
    double lateReplyIsHere = Clock::Now() + 0.7;
    RunUntil([&] { return Clock::Now() > lateReplyIsHere; });
    EXPECT_FALSE(second.IsDone());
    EXPECT_TRUE(Sent.Path.starts_with("/api/auth/login")) << "the server has done it all the same";
    RetryPanel().Close(false);
    EXPECT_FALSE(Await(std::move(second))) << "closed by somebody else, it counts as given up";
    ForgetFailures();
}

TEST_F(HttpManagerTest, AnExpiredSessionEndsTheGame) {
    Reply = {SESSION_EXPIRED, "Gone"};
    EXPECT_THROW(Await(Manager->DeleteMail("letter")), std::runtime_error);
    Robot::Settle();
    EXPECT_EQ(RetryPanel().State(), PanelState::Closed);
    EXPECT_EQ(Robot::At<Text>("MessageBoxPanel/_header").Value(), "Session Expired");
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Settle();
    EXPECT_TRUE(Device::IsQuitting());
    ForgetFailures();
}

TEST_F(HttpManagerTest, ASessionThatExpiresBeforeTheResendEndsItToo) {
    Reply = {ASK_AGAIN, "Busy"};
    auto call = Manager->GetMail();
    ASSERT_TRUE(IsOffered());
    Reply = {SESSION_EXPIRED, "Gone"};
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(IsOffered());
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Settle();
    EXPECT_TRUE(Device::IsQuitting());
    EXPECT_TRUE(TookError("Your session has expired"));
    ForgetFailures();
}

TEST_F(HttpManagerTest, AResendThatCantBeReadCanBeTriedAgain) {
    Reply = {ASK_AGAIN, "Busy"};
    auto call = Manager->GetMail();
    ASSERT_TRUE(IsOffered());
    Reply = {200, "<html>"};
    Robot::Tap("NetworkRetryPanel/_okButton");
    ASSERT_TRUE(IsOffered());
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Settle();
    Reply = {404, "Nobody"};
    Robot::Tap("NetworkRetryPanel/_okButton");
    EXPECT_EQ(Await(std::move(call)).ErrorDetails.Message, "Nobody");
    EXPECT_TRUE(TookError("failed to create response object"));
    ForgetFailures();
}

TEST_F(HttpManagerTest, AnalyticsHearOfWhatSucceeded) {
    Reply.Body =
        R"({"Loot": [{"_lootType": 2, "_data": {"_guid": "gold"}, "_amount": 10}, {"_lootType": 1, "_data": {"_guid": "isolde"}}]})";
    Await(Manager->ClaimMail("", true, true));
    EXPECT_EQ(Events(), "ClaimMail Username=Odo UserId=me\n"
                        "CurrencyEarned Username=Odo UserId=me RewardSource=MailGift CurrencyId=gold CurrencyAmount=10\n");
    Reply.Body = R"({"Id": "you", "UserInfo": {"GuildName": "Isolde"}})";
    Await(Manager->ChangeUserName("Corvin"));
    EXPECT_EQ(Events(), "ChangeUsername Username=Corvin UserId=me\n");

    Analytics::Second = {};
    Await(Manager->Login("you", true, true));
    EXPECT_EQ(Events(), "Login Username=Isolde UserId=you\n");
    EXPECT_TRUE(Analytics::Second.Events.empty());
    Await(Manager->Login("you", false, false, "a&b"));
    EXPECT_EQ(Sent.Path + "?" + Sent.Query, "/api/auth/login/you/False?sandbox=1&sessionId=a%26b");
    EXPECT_EQ(Events(), "");
}

TEST_F(HttpManagerTest, AnalyticsHearOfTheAllianceThatHeWasIn) {
    auto* accounts = ServiceLocator::Get<AccountManager>();
    accounts->Initialize();
    auto account = std::make_shared<UserAccount>(UserAccount::GetNullEmpty("me"));
    account->AllianceInfo.Edit().AllianceId = "owls";
    Reply.Body = R"({"Alliance": {"Id": "owls", "Name": "Owls"}})";
    accounts->UpdateUserAccount(account);
    ASSERT_TRUE(RunUntil([&] { return accounts->AllianceInfo(); }));
    Events();
    const std::string who = " Username=Odo UserId=me ";

    Reply.Body = "{}";
    Await(Manager->ChangeAllianceSettings("", nullptr, {}));
    EXPECT_NE(Sent.Body.find(R"("Motto":"","Emblem":null,"UseRaidWaitTime":null)"), std::string::npos) << Sent.Body;
    EXPECT_EQ(Events(), "ChangeAllianceSettings" + who + "AllianceId=owls MottoUpdated=True RaidScheduleTimingUpdated=False\n");
    Await(Manager->ManageAllianceRole("you", AllianceRoleManageAction::Kick));
    EXPECT_EQ(Events(), "ManageAllianceRole" + who + "AllianceId=owls MemberId=you Action=Kick\n");
    Await(Manager->StartAllianceRaid("muster", false));
    EXPECT_EQ(Events(), "StartAllianceRaid" + who + "RaidId=muster AllianceId=owls AllianceName=Owls\n");
    Await(Manager->AddAllianceStatueXP("slot", {}, {}, true));
    EXPECT_NE(Sent.Body.find(R"("CraftingMatsToConvert":null,"CurrenciesToConvert":null,"DebugLevelUp":true)"),
              std::string::npos);
    Events();
    Reply.Body = R"({"UserAccount": {"Id": "me", "UserInfo": null, "AllianceInfo": {"AllianceId": ""}}})";
    Await(accounts->LeaveAlliance());
    EXPECT_EQ(Events(), "LeaveAlliance" + who + "AllianceId=owls\n");
    Reply.Body = R"({"UserAccount": {"Id": "me", "UserInfo": null, "AllianceInfo": {"AllianceId": "larks"}}})";
    Await(Manager->CreateAlliance("Larks"));
    EXPECT_EQ(Events(), "CreateAlliance" + who + "AllianceId=larks AllianceName=Larks\n");

    Await(Manager->FindAlliances("a/b?%", 0, 10, false));
    EXPECT_TRUE(Sent.Path.starts_with("/api/alliance/findalliances/0/10/False/a")) << Sent.Path;
    EXPECT_FALSE(Sent.Path.ends_with("/b?%")) << "it stays one segment";
}

TEST_F(HttpManagerTest, BrokenAnalyticsCostNeitherTheLootNorTheAccount) {
    auto* accounts = ServiceLocator::Get<AccountManager>();
    accounts->Initialize();
    Analytics::First.IsBroken = true;
    Reply.Body = R"({"Loot": [{"_lootType": 2, "_amount": 10}], "UserAccount": {"Id": "me", "UserInfo": {"GuildName": "Rich"}}})";
    EXPECT_EQ(Await(accounts->ClaimAllMail(true)).value().size(), 1u);
    EXPECT_EQ(accounts->UserAccount()->UserInfo->GuildName, "Rich");
    EXPECT_TRUE(TookError("analytics of a server action"));
    Reply.Body = R"({"Id": "you"})";
    EXPECT_EQ(Await(Manager->Login("you", true, true)).Value->Id, "you");
    EXPECT_TRUE(TookError("analytics of a server action"));
}

TEST_F(HttpManagerTest, ABattleAndASaleAreToldWithWhatTheyBrought) {
    GameRecords records;
    Reply.Body = R"({"Loot": [{"_lootType": 2, "_data": {"_guid": "gold"}, "_amount": 10}]})";
    auto result = std::make_shared<BattleResult>();
    result->BattleId = "toll-bridge";
    result->Result = BattleProgressState::Star2;
    result->RankBattleInfo = nullptr;
    result->Formations.resize(1);
    CharacterBattleResult& fighter = result->CharacterResults.emplace_back();
    fighter.Character = records.NewAccount()->Characters->front();
    fighter.AbilityUsages["over-here"] = 3;
    Await(Manager->BattleComplete(result));
    SellItemInfo item;
    item.Id = "iron";
    Await(Manager->SellItems({item}, false));
    Await(Manager->RefreshDailyAchievements(false));
    EXPECT_EQ(Events(), "BattleComplete Username=Odo UserId=me BattleId=toll-bridge BattleType=Campaign BattleResult=Star2 "
                        "BattleDuration=0 TimedOut=False ForceQuit=False Characters=brann, Formations=NULL, Tactics= "
                        "LeaderboardScore=0 CloneTowerFloor=0 LeaderAbilitiesUsed=3, EpicAbilitiesUsed=0,\n"
                        "CurrencyEarned Username=Odo UserId=me RewardSource=Battle CurrencyId=gold CurrencyAmount=10 "
                        "RewardSourceId=toll-bridge\n"
                        "SellItems Username=Odo UserId=me Items=[\"iron\"] SoldAmount=10\n");

    result->BattleId = "gone";
    EXPECT_TRUE(Await(Manager->BattleComplete(result)).Value) << "the reply is worth more than its analytics";
    EXPECT_TRUE(TookError("gone"));
}

TEST_F(HttpManagerTest, ExpeditionsAreToldAsTheyWereAndTheReplyArrivesEitherWay) {
    auto account = std::make_shared<UserAccount>(UserAccount::GetNullEmpty("me"));
    auto road = std::make_shared<Expedition>();
    road->GUID = "road";
    road->Characters = {"odo"};
    road->Level = 2;
    account->ExpeditionInfo.Edit().Expeditions = {road};
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(account);
    Reply.Body = R"({"UserAccount": {"Id": "me", "ExpeditionInfo": {"Expeditions": [{"GUID": "road", "Level": 3}]}}})";
    const std::string ME = " Username=Odo UserId=me";
    Await(Manager->ExpeditionCollect("road", false));
    EXPECT_EQ(Events(), "ExpeditionCollect" + ME + " Character=odo ExpeditionLevel=2\n");
    Await(Manager->ExpeditionCollect("", true));
    EXPECT_EQ(Events(), "ExpeditionCollect" + ME + "\n");
    EXPECT_NE(Sent.Body.find(R"("ExpeditionId":null,"CollectAll":true)"), std::string::npos) << Sent.Body;
    Await(Manager->ExpeditionUpgrade("road", ExpeditionUpgradeType::Level));
    Await(Manager->ExpeditionUpgrade("", ExpeditionUpgradeType::MaxSlots));
    EXPECT_EQ(Events(), "ExpeditionUpgrade" + ME + " ExpeditionLevel=3 NewSlot=False\nExpeditionUpgrade" + ME +
                            " ExpeditionLevel=0 NewSlot=True\n");

    Reply.Body = R"({"UserAccount": {"Id": "me", "ExpeditionInfo": null}})";
    Await(Manager->ExpeditionUpgrade("road", ExpeditionUpgradeType::Level));
    EXPECT_EQ(Events(), "ExpeditionUpgrade" + ME + " ExpeditionLevel=2 NewSlot=False\n") << "nothing has changed";

    EXPECT_TRUE(Await(Manager->ExpeditionCollect("gone", false)).Value);
    EXPECT_TRUE(TookError("there is no expedition gone"));
    const int before = Requests;
    EXPECT_THROW(Await(Manager->ExpeditionSpeedUp("gone")), std::out_of_range);
    EXPECT_EQ(Requests, before);
    EXPECT_EQ(Events(), "");
}
