/*
 * Runs a WebSocket client against a local echo server and checks which events it raises, and in
 * which order. The fixture's listeners append one word for each event to the string Events, and
 * the tests compare that string as a whole, so a missing, doubled or misplaced event shows. A test
 * connects, brings about some ending and waits with Reaches. Failures to connect take another
 * path: Connect throws, and WhyNot turns the exception into text.
 */
#include "engine/socket/WebSocket.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"
#include <fstream>

/// Answers what it hears. "leave" makes it close the line, "shout" send more than the client takes.
struct EchoSocket : ServerSocket {
    void OnMessage(const std::string& text) override {
        // Returning here keeps "leave" from being echoed, so the client sees its line close
        // without a message before it.
        if (text == "leave")
            return Close();
        // One byte over MOST_BYTES is the smallest text the client must refuse. It then reports
        // "failed closed" and never hands the text on.
        Send(text == "shout" ? std::string(WebSocket::MOST_BYTES + 1, 'a') : text);
    }
};

struct WebSocketTest : testing::Test {
    WebSocketTest() {
        Listen(Server);
        Server.Start();
        Socket->Opened.AddListener([this] { Events += "opened "; });
        Socket->MessageReceived.AddListener([this](std::string text) { Events += text + " "; });
        Socket->Failed.AddListener([this](std::string) { Events += "failed "; });
        Socket->Closed.AddListener([this] { Events += "closed "; });
    }
    static void Listen(LocalServer& server) {
        // A null socket turns the request away. The query has to match as a whole, so "token=bad"
        // makes Connect throw.
        server.HandleSocket("/ws", [](const ServerRequest& request) {
            return request.Query == "token=good" ? std::make_shared<EchoSocket>() : nullptr;
        });
    }
    void Connect(LocalServer& server) { Await(Socket->Connect(server.Url("ws") + "/ws?token=good", 5)); }
    // Gives the message of the exception that Connect threw, or an empty text if it connected.
    std::string WhyNot(const std::string& url, double timeout = 5) {
        try {
            Await(Socket->Connect(url, timeout));
        } catch (const std::exception& error) {
            return error.what();
        }
        return "";
    }
    // Waits for the length, then compares. A wrong event therefore ends the wait as soon as enough
    // text is there, instead of running into the time limit.
    bool Reaches(const std::string& events) {
        return RunUntil([&] { return Events.size() >= events.size(); }) && Events == events;
    }

    // Declared before Socket so that it is destroyed after it: the socket's listeners write to it.
    std::string Events;
    std::unique_ptr<WebSocket> Socket = std::make_unique<WebSocket>();
    LocalServer Server;
};

TEST_F(WebSocketTest, TalksAndConnectsAgainAfterEveryEnd) {
    EXPECT_THROW(Socket->Send("early"), std::runtime_error);
    Connect(Server);
    Connect(Server);  // already there
    Socket->Send("one");
    Socket->Send("two");
    EXPECT_TRUE(Reaches("opened one two ")) << Events;
    Socket->Close();
    EXPECT_FALSE(Socket->IsOpen());
    // Close takes effect at once, but its event comes later. That is why the next expectation
    // starts with "closed", ahead of the new "opened".
    EXPECT_EQ(Events, "opened one two ");
    Events.clear();

    Connect(Server);
    Socket->Send("leave");
    EXPECT_TRUE(Reaches("closed opened closed ")) << Events;
    Events.clear();

    Connect(Server);
    Socket->Send("shout");
    EXPECT_TRUE(Reaches("opened failed closed ")) << Events;
    Events.clear();

    Connect(Server);
    // A server that stops counts as a failure, so "failed" precedes "closed"; after "leave" there
    // was only "closed".
    Server.Stop();
    EXPECT_TRUE(Reaches("opened failed closed ")) << Events;
    Server.Start();
    Connect(Server);
    EXPECT_TRUE(Socket->IsOpen());
}

TEST_F(WebSocketTest, SaysWhyItCannotConnect) {
    EXPECT_NE(WhyNot(Server.Url("ws") + "/ws?token=bad"), "");
    EXPECT_EQ(WhyNot("ws://127.0.0.1:1/ws"), "Connection refused");
    EXPECT_EQ(WhyNot("127.0.0.1"), "Not the address of a web socket");
    Server.Set({.What = Fault::Slow, .Seconds = 10});
    EXPECT_EQ(WhyNot(Server.Url("ws") + "/ws?token=bad", 0.03), "No connection in time");
    // Attempts that never got a connection raise no events at all; the exception is their only
    // report.
    EXPECT_EQ(Events, "");
}

TEST_F(WebSocketTest, TrustsOnlyKnownCertificatesForTheirHost) {
    LocalServer secure(0, true);
    Listen(secure);
    secure.Start();
    EXPECT_NE(WhyNot(secure.Url("ws") + "/ws?token=good").find("certificate"), std::string::npos);
    std::filesystem::path folder = TemporaryFolder();
    std::ofstream(folder / "trusted.pem") << secure.Certificate();
    Http::SetExtraCertificates(folder / "trusted.pem");
    // The certificate is known by now, but the name localhost is still refused. Connect below
    // reaches the same server through its own Url.
    EXPECT_NE(WhyNot("wss://localhost:" + std::to_string(secure.Port()) + "/ws?token=good").find("certificate"),
              std::string::npos);
    Connect(secure);
    Socket->Send("safe");
    EXPECT_TRUE(Reaches("opened safe ")) << Events;
    Http::SetExtraCertificates("");
    std::filesystem::remove_all(folder);
}

TEST_F(WebSocketTest, MayGoAtAnyMoment) {
    // The coroutine gets everything as parameters, which are kept in its frame. Captures would be
    // gone with the lambda at the end of this statement, while Connect is still waiting.
    Start([](WebSocket* socket, std::string url, std::string* events) -> Task<> {
        try {
            co_await socket->Connect(url, 5);
        } catch (const std::exception& error) {
            *events += error.what();
        }
    }(Socket.get(), Server.Url("ws") + "/ws?token=good", &Events));
    Socket.reset();
    EXPECT_TRUE(Reaches("Closed before it was connected")) << Events;

    Socket = std::make_unique<WebSocket>();
    Connect(Server);
    // The socket is destroyed from inside its own Failed listener. It must not go on to raise
    // Closed afterwards, which the next listener would turn into a failure.
    Socket->Failed.AddListener([this](std::string) { Socket.reset(); });
    Socket->Closed.AddListener([] { FAIL(); });
    Server.Stop();
    EXPECT_TRUE(RunUntil([&] { return !Socket; }));
}
