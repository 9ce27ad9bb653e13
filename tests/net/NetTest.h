#pragma once
#include "tests/net/UseServers.h"
#include "tests/server/TestServer.h"
#include "tests/ui/ScreenTest.h"

/// The boxes of the network on an empty screen, and a game server that answers whatever a test says.
struct NetTest : ScreenTest {
    NetTest();
    ~NetTest() override;

    ServerReply Reply;   // to everything; set while no request is being read
    ServerRequest Sent;  // the last one
    std::atomic<int> Requests = 0;
    LocalServer Server;  // last: it ends before what its handler uses
};
