#pragma once
#include "model/net/AccountRequests.h"
#include "model/realtime/ChatMessage.h"
#include "net/ServerCall.h"
#include "realtime/SessionManager.h"
#include "tests/start/ClientTest.h"

/// Another player's client, as far as an alliance needs one.
struct OtherGuild {
    explicit OtherGuild(int port)
        : Client("http", "127.0.0.1", port, TEST_REALTIME_KEY) {
        Session = *Await(Client.Authenticate(RealtimeIdentity::OfId("device", "another-phone"), true));
        Socket.ReceivedChannelMessage.AddListener([this](const ChannelMessage& message) {
            if (message.code == 0)
                Heard.push_back(FromJson<ChatMessage>(message.content).Message);
        });
        Await(Socket.Connect(Session, false, 5));
        const AnyResponse login = Await(ServerCall::MakeRequestAsync(CallOf(LOGIN, {Session.UserId, true, 1})));
        SessionId = (*std::static_pointer_cast<std::shared_ptr<UserAccount>>(login.Value))->SessionId;
    }
    template <class Request, class Response>
    std::shared_ptr<Response> Ask(const Endpoint<Request, Response>& endpoint, const std::string& fields) {
        auto request = FromJson<Request>("{" + fields + "}");
        request.SessionId = SessionId;
        *AccountIdOf(request) = Session.UserId;
        const AnyResponse reply = Await(ServerCall::MakeRequestAsync(CallOf(endpoint, request)));
        EXPECT_EQ(reply.ResponseCode, 200) << reply.ErrorDetails.Message;
        return *std::static_pointer_cast<std::shared_ptr<Response>>(reply.Value);
    }

    RealtimeClient Client;
    RealtimeSocket Socket{&Client};
    RealtimeSession Session;
    std::string SessionId;
    Texts Heard;
};
