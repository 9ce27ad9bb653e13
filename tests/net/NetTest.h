#pragma once
#include "tests/server/TestServer.h"
#include "tests/ui/ScreenTest.h"

/// The client talks to the servers at this address from now on.
void UseServers(const std::string& url);

/// The boxes of the network on an empty screen, and a game server that answers whatever a test says.
struct NetTest : ScreenTest {
    NetTest();
    ~NetTest() override;

    LocalServer Server;
    ServerReply Reply;   // to everything; set while nothing is under way
    ServerRequest Sent;  // the last one
    int Requests = 0;
};
