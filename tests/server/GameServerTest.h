#pragma once
#include "engine/base/Time.h"
#include "model/account/MailBox.h"
#include "server/GameServer.h"
#include "tests/model/RulesTest.h"
#include "tests/server/ServerRecords.h"

/// The game server without a network.
struct GameServerTest : RulesTest {
    explicit GameServerTest(std::string_view records = SERVER_RECORDS)
        : RulesTest(records) {
        Clock::Stop(MONDAY_NOON);
    }
    static constexpr double MONDAY_NOON = 1'741'003'200;

    /// The answer's text, or "404 and why".
    std::string Ask(const std::string& path, const std::string& query = {}, const std::string& body = {},
                    const std::string& callId = {}, int era = 0) {
        ServerRequest request;
        request.Path = "/" + path;
        request.Query = query;
        request.Body = body;
        request.CallId = callId;
        request.Era = era;
        ServerReply reply = Server.Answer(request);
        return reply.Status == 200
                   ? reply.Body
                   : std::to_string(reply.Status) + " " + (reply.Body.empty() ? "" : FromJson<ErrorDetails>(reply.Body).Message);
    }
    template <class Request, class Response>
    std::string Ask(const Endpoint<Request, Response>& endpoint, const Request& request, const std::string& callId = {},
                    int era = 0) {
        return Ask(endpoint.Path, {}, ToJson(request), callId, era);
    }

    UserAccount SignIn(const std::string& id = "me") {
        return FromJson<UserAccount>(Ask("api/auth/login/" + id + "/True", "sandbox=1"));
    }
    /// From a signed-in player.
    template <class Request> static Request From(const UserAccount& account) {
        Request request;
        request.SessionId = account.SessionId;
        *AccountIdOf(request) = account.Id;
        return request;
    }
    /// Mail with this loot; answers its id.
    std::string Send(const std::string& to, const std::string& loot) {
        Ask("api/mail/createmail", {},
            R"({"AccountId": ")" + to + R"(", "Message": {"Subject": "Gift", "ItemsToClaim": )" + loot + "}}");
        return Server.Find(to)->MailBox->Inbox.front()->Guid;
    }

    GameServer Server{":memory:"};
};
