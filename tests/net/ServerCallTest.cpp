/*
 * Checks ServerCall against a local server: what it puts on the wire, what it makes of good,
 * broken and missing replies, what it logs, and which addresses an environment yields. A test sets
 * Reply, awaits a call and looks at Sent, or lets Read turn the response into one line of text
 * that a table can compare. Sent holds the latest request alone, so a value needed later must be
 * copied before the next call.
 */
#include "net/ServerCall.h"
#include "engine/content/Content.h"
#include "engine/http/Gzip.h"
#include "model/account/MailBox.h"
#include "model/account/UserAccount.h"
#include "model/net/MailRequests.h"
#include "net/NetworkSettings.h"
#include "services/ServiceLocator.h"
#include "tests/net/NetTest.h"
#include "ui/boxes/MessageBoxPanel.h"

struct ServerCallTest : NetTest {
    /// What the client makes of this reply: the code, then the value or the refusal.
    std::string Read(int status, std::string body) {
        // Packed and plain bodies go out under the same header, so the client has to tell them
        // apart by the bytes themselves.
        Reply = {status, std::move(body), {{"Content-Encoding", "any"}}};
        AnyResponse response = Await(ServerCall::MakeRequestAsync(CallOf(DELETE_MAIL, DeleteMailRequest())));
        std::string text = std::to_string(response.ResponseCode) + (response.IsNetworkError ? " no network" : "");
        if (!response.IsSuccessful())
            return text + " " + response.ErrorDetails.Message.substr(0, 40) + "|" + response.ErrorDetails.Exception;
        // Value points to another pointer: the outer one is there after a success, the inner one
        // is null when the body was the JSON word null.
        auto& value = *std::static_pointer_cast<std::shared_ptr<DeleteMailResponse>>(response.Value);
        return text + (value ? value->UserAccount ? " " + value->UserAccount->Id : " no account" : " nothing");
    }
};

TEST_F(ServerCallTest, SendsWhatTheServerExpects) {
    ClaimMailRequest request;
    request.SessionId = "s";
    request.ClaimAll = true;
    Reply = {200, "null"};
    Await(ServerCall::MakeRequestAsync(CallOf(CLAIM_MAIL, request)));
    EXPECT_EQ(Sent.Method + " " + Sent.Path, "POST /api/mail/claimmail");
    std::string headers;
    for (auto& [name, value] : Sent.Headers)
        if (name != "Host" && name != "Content-Length")
            headers += name + ": " + value + "\n";
    EXPECT_EQ(headers, "Content-Type: application/json\nContent-Encoding: gzip\nAccept-Encoding: gzip\n");
    EXPECT_NE(Sent.Body.find("Common.Network.RequestResponse.ClaimMailRequest"), std::string::npos) << Sent.Body;
    // Members left unset are sent too, such as AccountId as null, and the order counts because the
    // whole run is searched as one string.
    EXPECT_NE(Sent.Body.find(R"("SessionId":"s","AccountId":null,"MailGuid":"","DeleteAfterClaim":false,"ClaimAll":true)"),
              std::string::npos)
        << Sent.Body;

    const std::string id = Sent.CallId;
    Await(ServerCall::MakeRequestAsync(CallOf(CLAIM_MAIL, request)));
    EXPECT_TRUE(!id.empty() && Sent.CallId != id) << "whoever claims twice means it";

    // Slash, question mark, space and percent sign in an id become %2F, %3F, %20 and %25, and ü
    // its two UTF-8 bytes; an unescaped question mark would begin a query.
    Await(ServerCall::MakeRequestAsync(CallOf(GET_MAIL, {"a/b?c %ü"})));
    EXPECT_EQ(Sent.Method + " " + Sent.Path + Sent.Query, "GET /api/mail/refreshmail/a%2Fb%3Fc%20%25%C3%BC");
    EXPECT_EQ(Sent.Body, "");
}

TEST_F(ServerCallTest, NoReplyDoesHarm) {
    const std::string unreadable = "0 no network The connection was lost.|";
    const std::string good = R"({"UserAccount": {"Id": "me", "Mods": null}})", packed = Gzip::Pack(good), deep(100'000, '[');
    // A 200 whose body can't be read is reported as code 0, like a lost connection, while an error
    // status keeps its code and falls back to the raw body if that is no JSON object. One body
    // packs 70 << 20 = 73,400,320 spaces before valid JSON: spaces are legal there, so it is the
    // unpacked size that is refused.
    struct {
        int status;
        std::string body, expected;
    } cases[] = {
        {200, good, "200 me"},
        {200, packed, "200 me"},
        {200, "{}", "200 no account"},
        {200, "null", "200 nothing"},
        {200, "", unreadable},
        {200, packed.substr(0, packed.size() / 2), unreadable},
        {200, good.substr(0, good.size() / 2), unreadable},
        {200, "<html>", unreadable},
        {200, R"({"UserAccount": {"Id": "me", "MailBox": {"Inbox": 5}}})", unreadable},
        {200, R"({"UserAccount": )" + deep, unreadable},
        {200, Gzip::Pack(std::string(70 << 20, ' ') + good), unreadable},
        {204, "", "204 |"},
        {500, R"({"StatusCode": 7, "Message": "No", "Exception": "At line 3"})", "500 No|At line 3"},
        {500, Gzip::Pack(R"({"Message": "No"})"), "500 No|"},
        {500, "null", "500 null|"},
        {404, "<html>Nothing here</html>", "404 <html>Nothing here</html>|"},
        {404, "", "404 |"},
        {601, R"({"Message": "Again"})", "601 Again|"},
    };
    for (auto& [status, body, expected] : cases) {
        EXPECT_EQ(Read(status, body), expected) << body.substr(0, 60);
        // 204 counts as a failure too but leaves no such entry, being below 400.
        EXPECT_EQ(TookError("HTTP Error (" + std::to_string(status) + "): "), status >= 400) << body.substr(0, 60);
        EXPECT_EQ(TookError("failed to create response object"), expected == unreadable);
    }
    EXPECT_EQ(Robot::At<Text>("MessageBoxPanel/_header").Value(), "Critical Error");
    EXPECT_EQ(Robot::At<Text>("MessageBoxPanel/_message").Value(), "The connection was lost.");

    // The status still gets through here, hence 200 with no network; a stopped server or a refused
    // certificate gives code 0.
    Server.Set({.What = Fault::CutLine});
    EXPECT_TRUE(Read(200, good).starts_with("200 no network ")) << Read(200, good);
    Server.Stop();
    EXPECT_TRUE(Read(200, good).starts_with("0 no network "));
    LocalServer stranger(0, true);  // its certificate says nothing to us
    stranger.Start();
    UseServers(stranger.Url());
    EXPECT_TRUE(Read(200, good).starts_with("0 no network "));
    EXPECT_TRUE(TookError("Network Error ("));
}

TEST_F(ServerCallTest, SessionsStayOutOfTheLog) {
    Reply = {500, "No"};
    ServerCall call = CallOf(GET_MAIL, {"me"});
    // The failing reply makes the client log the address, where the session's value is replaced by
    // *** and the rest of the query remains.
    call.Path += "?sessionId=secret&more=1";
    Await(ServerCall::MakeRequestAsync(std::move(call)));
    EXPECT_TRUE(TookError("api/mail/refreshmail/me?sessionId=***&more=1"));
}

TEST_F(ServerCallTest, EnvironmentsHaveTheirServers) {
    // UseServers pointed this at a file naming the test's own server; it must be gone before an
    // environment is set, or that file could replace the addresses in the table.
    unsetenv("GAME_SETTINGS");
    struct {
        URLEnvironment environment;
        const char *server, *realtime, *label;
    } cases[] = {
        {URLEnvironment::Local, "http://127.0.0.1:8080/", "realtime.dev.example.com", "Development"},
        {URLEnvironment::Development, "https://game.dev.example.com/", "realtime.dev.example.com", "Development"},
        {URLEnvironment::Staging, "https://game.dev.example.com/", "realtime.dev.example.com", "Staging"},
        {URLEnvironment::Production, "https://game.example.com/", "realtime.example.com", "Production"},
        {URLEnvironment(7), "", "", "Production"},
    };
    for (auto& [environment, server, realtime, label] : cases) {
        NetworkSettings::SetEnvironment(environment);
        EXPECT_EQ(NetworkSettings::GameServerUrl(environment), server);
        EXPECT_EQ(NetworkSettings::NakamaUrl(), realtime);
        if (!*realtime)
            EXPECT_EQ(NetworkSettings::NakamaKey(), "");
        EXPECT_EQ(NetworkSettings::AddressablesLoadPath(), label);
    }
    NetworkSettings::SetDefaultEnvironment();
    // Moves the content label alone: the realtime host stays at production's.
    NetworkSettings::SetAddressablesPath(URLEnvironment::Staging);
    EXPECT_EQ(NetworkSettings::NakamaUrl(), "realtime.example.com");
    EXPECT_EQ(NetworkSettings::AddressablesLoadPath(), "Staging");
    EXPECT_EQ(NetworkSettings::NakamaScheme() + std::to_string(NetworkSettings::NakamaPort()), "https443");
}
