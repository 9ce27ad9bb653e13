#include "account/AccountManager.h"
#include "model/account/UserAllianceInfo.h"
#include "model/account/UserInfo.h"
#include "model/alliance/Alliance.h"
#include "model/realtime/ChatMessage.h"
#include "server/GameServer.h"
#include "tests/realtime/RealtimeTest.h"
#include <fstream>

struct SessionManagerChatTest : RealtimeTest {
    SessionManagerChatTest() {
        Account->Id = SignInAs(SocialPlatformType::Guest);
        Account->UserInfo.Edit().GuildName = "Ravens";
        Account->UserInfo.Edit().UserIcon = "owl";
        GameServer(Folder / "accounts.db").Store(*Account);
        ServiceLocator::Get<AccountManager>()->UpdateUserAccount(Account);
        Manager->Initialize();
        Manager->ChatConnectionUpdated.AddListener([this] { Updates++; });
        Manager->ChatMessageReceived.AddListener([this](const ChannelMessage& message) { Heard.push_back(message.content); });
        Servers->TakeCalls();
    }

    static void Pass(double seconds) {
        Time::Advance(seconds);
        Tasks::RunDue();
    }
    /// On both sides, and waits for the chat to follow.
    void BeInAlliance(AllianceRole role) {
        Account->AllianceInfo.Edit().AllianceId = "watch";
        GameServer server(Folder / "accounts.db");
        if (!server.Groups.IsTaken("Night Watch"))
            server.Groups.Create("Night Watch", Account->Id, true, "watch");
        server.Groups.Put({Account->Id, "watch", role, 0, 0, true});
        auto info = std::make_shared<AllianceInfo>(FromJson<AllianceInfo>(Format(
            R"({{"Alliance": {{"Name": "Night Watch"}}, "AllianceMembers": [{{"Id": "{0}", "GroupUserInfo": {{"state": {1}}}}}]}})",
            Account->Id, role)));
        int before = Updates;
        ServiceLocator::Get<AccountManager>()->UpdateAllianceInfo(info, true);
        EXPECT_TRUE(RunUntil([&] { return Updates > before; }));
    }

    std::shared_ptr<UserAccount> Account = std::make_shared<UserAccount>();
    int Updates = 0;
    Texts Heard;
};

TEST_F(SessionManagerChatTest, ConnectsOnceHoweverManyAsk) {
    Task<bool> first = Manager->Connect();
    ASSERT_TRUE(RunUntil([&] { return Manager->IsConnected(); }));
    EXPECT_TRUE(Await(Manager->Connect()));
    EXPECT_NE(Manager->GlobalChatChannelId(), "") << "the second one waited for the channels";
    EXPECT_TRUE(Await(std::move(first)));
    EXPECT_EQ(Updates, 1);
    EXPECT_TRUE(Await(Manager->Connect()));
    EXPECT_EQ(Updates, 2);
    EXPECT_EQ(Servers->TakeCalls(), (Texts{"GET /ws", "SEND /ws/channel_join"}));
}

TEST_F(SessionManagerChatTest, WhatIsSaidIsHeardAndKept) {
    EXPECT_FALSE(Await(Manager->SendChatMessage("any", "Hello?")));
    Await(Manager->Connect());
    std::string channel = Manager->GlobalChatChannelId();
    for (int i = 0; i < 26; i++)
        ASSERT_TRUE(Await(Manager->SendChatMessage(channel, Format("\"{0}\"", i))));
    ASSERT_TRUE(RunUntil([&] { return Heard.size() == 26; }));
    EXPECT_EQ(
        Heard[0],
        R"({"SenderDisplayName":"Ravens","Role":null,"PortraitId":"owl","TitleId":null,"MessageType":0,"Message":"\"0\""})");

    Manager->Disconnect();
    auto history = Await(Manager->ChatHistory(channel));
    ASSERT_EQ(history->messages.size(), 25u);
    EXPECT_EQ(FromJson<ChatMessage>(history->messages.front().content).Message, "\"25\"");
    EXPECT_EQ(FromJson<ChatMessage>(history->messages.back().content).Message, "\"1\"");
    EXPECT_EQ(history->messages.back().sender_id, Account->Id);
}

TEST_F(SessionManagerChatTest, RefusalsAreLoggedAndLeaveTheSocketOpen) {
    Servers->Set({.What = Fault::Refused, .Path = "/ws/channel_join", .Times = 1});
    EXPECT_TRUE(Await(Manager->Connect()));
    EXPECT_TRUE(TookError("Failed to join chat: "));
    EXPECT_EQ(Manager->GlobalChatChannelId(), "");
    EXPECT_FALSE(Await(Manager->SendChatMessage("2...GLOBAL", "Hello")));
    EXPECT_TRUE(TookError("Join the channel"));
    EXPECT_FALSE(Await(Manager->JoinChat("strangers", ChannelType::Group)));
    EXPECT_TRUE(TookError("members only"));
    EXPECT_FALSE(Await(Manager->ChatHistory("3.strangers")));
    EXPECT_TRUE(TookError("members only"));
    EXPECT_TRUE(Manager->IsConnected());
    Pass(5.1);
    EXPECT_TRUE(RunUntil([&] { return Updates == 2; }));
    EXPECT_NE(Manager->GlobalChatChannelId(), "") << "it is tried again";
}

TEST_F(SessionManagerChatTest, TheAllianceChannelFollowsTheMembership) {
    Await(Manager->Connect());
    Servers->Set({.What = Fault::Refused, .Path = "/ws/channel_join", .Times = 1});
    BeInAlliance(AllianceRole::Member);
    EXPECT_TRUE(TookError("Failed to join chat: "));
    Pass(5.1);
    ASSERT_TRUE(RunUntil([&] { return !Manager->AllianceChatChannelId().empty(); })) << "it is tried again";
    std::string channel = Manager->AllianceChatChannelId();
    EXPECT_TRUE(Await(Manager->SendChatMessage(channel, "Hello")));
    ASSERT_TRUE(RunUntil([&] { return !Heard.empty(); }));
    EXPECT_NE(Heard[0].find(R"("Role":"Night Watch")"), std::string::npos);

    BeInAlliance(AllianceRole::PendingRequest);
    EXPECT_EQ(Manager->AllianceChatChannelId(), "");
    EXPECT_FALSE(Await(Manager->SendChatMessage(channel, "Still there?")));
    EXPECT_TRUE(TookError("Join the channel"));
}

TEST_F(SessionManagerChatTest, ComesBackWhenTheServersDoButNotAfterDisconnect) {
    Await(Manager->Connect());
    for (int outage = 1; outage <= 2; outage++) {
        StartServers();
        ASSERT_TRUE(RunUntil([&] { return Updates == 2 * outage; }));
        EXPECT_FALSE(Manager->IsConnected());
        EXPECT_TRUE(TookError("Socket Error: "));
        Pass(5.1);
        ASSERT_GT(Tasks::Running(), 1) << "each outage begins with the shortest wait";
        ASSERT_TRUE(RunUntil([&] { return Updates == 2 * outage + 1; }));
    }
    EXPECT_TRUE(Await(Manager->SendChatMessage(Manager->GlobalChatChannelId(), "Back")));

    Manager->Disconnect();
    ASSERT_TRUE(RunUntil([&] { return Updates == 6; }));
    EXPECT_EQ(Tasks::Running(), 0);
}

TEST_F(SessionManagerChatTest, OverTlsOnlyAServerWithATrustedCertificateIsSpokenTo) {
    StartServers(true);
    std::ofstream(Folder / "trusted.pem") << Servers->Certificate();
    Http::SetExtraCertificates(Folder / "trusted.pem");
    UseServers(Servers->Url());
    RestartClient();
    EXPECT_EQ(SignInAs(SocialPlatformType::Guest), Account->Id);
    ServiceLocator::Get<AccountManager>()->UpdateUserAccount(Account);
    Manager->Initialize();
    ASSERT_TRUE(Await(Manager->Connect()));
    EXPECT_TRUE(Await(Manager->SendChatMessage(Manager->GlobalChatChannelId(), "Hello")));
    EXPECT_EQ(Await(Manager->ChatHistory(Manager->GlobalChatChannelId())).value().messages.size(), 1u);

    Manager->Disconnect();
    StartServers(true);
    EXPECT_FALSE(Await(Manager->Connect()));
    AuthenticationResult result = Await(SocialAuthentication::Authenticate(SocialPlatformType::Guest, true));
    EXPECT_FALSE(result.Success);
    EXPECT_TRUE(TookError("certificate")) << result.Error;
    EXPECT_EQ(Servers->TakeCalls(), Texts{}) << "neither the token nor the key went out";
}

TEST_F(SessionManagerChatTest, WaitsLongerEachTimeAndGivesUpAfterTwenty) {
    Servers->Set({.What = Fault::Refused, .Path = "/ws"});
    EXPECT_FALSE(Await(Manager->Connect()));
    EXPECT_FALSE(Await(Manager->Connect()));
    Servers->TakeCalls();
    for (int attempt = 1; attempt <= 20; attempt++) {
        Pass(attempt * 5 - 0.5);
        ASSERT_EQ(Tasks::Running(), 1) << "one wait before attempt " << attempt;
        Pass(1);
        ASSERT_TRUE(RunUntil([] { return Tasks::Running() <= 1; }));
        ASSERT_EQ(Servers->TakeCalls(), Texts{"GET /ws"});
    }
    Pass(1);
    EXPECT_EQ(Tasks::Running(), 0);
    EXPECT_EQ(Updates, 0);
}
