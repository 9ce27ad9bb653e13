/*
 * Starts a local game server whose handler notes the request and answers with Reply, then points
 * the client's settings at it before the network managers are created.
 */
#include "tests/net/NetTest.h"
#include "account/AccountManager.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "net/HttpManager.h"

NetTest::NetTest() {
    Content::UseFolder(Content::FolderBesideProgram());
    Server.Handle("/api/", [this](const ServerRequest& request) {
        ServerReply reply = Reply;
        Sent = request;
        Requests++;  // last: who waits for it may set another reply
        return reply;
    });
    Server.Start();
    UseServers(Server.Url());
    ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
    ServiceLocator::Bind<HttpManager>(std::make_shared<HierarchyProvider<HttpManager>>());
    Object::Create("HttpManager")->Add<HttpManager>();
    Make({"NetworkRetryPanel", "MessageBoxPanel"});
}

NetTest::~NetTest() {
    // UseServers set this for the whole process, so it is withdrawn before another test starts.
    unsetenv("GAME_SETTINGS");
    Content::Shutdown();
}
