#include "tests/net/NetTest.h"
#include "account/AccountManager.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "net/HttpManager.h"
#include "net/NetworkSettings.h"
#include <fstream>

void UseServers(const std::string& url) {
    std::string settings = Device::DataFolder() + "/servers.xml";
    std::ofstream(settings) << Format(R"(<settings productionGameServer="{0}/" contentServer="{0}/content/" realtimeKey="{2}"
                                             productionRealtimeHost="127.0.0.1" realtimeScheme="{3}" realtimePort="{1}"/>)",
                                      url, url.substr(url.rfind(':') + 1), TEST_REALTIME_KEY, url.substr(0, url.find(':')));
    setenv("GAME_SETTINGS", settings.c_str(), true);
    NetworkSettings::SetDefaultEnvironment();
}

NetTest::NetTest() {
    Content::UseFolder(Content::FolderBesideProgram());
    Server.Handle("/api/", [this](const ServerRequest& request) {
        Sent = request;
        Requests++;
        return Reply;
    });
    Server.Start();
    UseServers(Server.Url());
    ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
    ServiceLocator::Bind<HttpManager>(std::make_shared<HierarchyProvider<HttpManager>>());
    Object::Create("HttpManager")->Add<HttpManager>();
    Make({"NetworkRetryPanel", "MessageBoxPanel"});
}

NetTest::~NetTest() {
    unsetenv("GAME_SETTINGS");
    Content::Shutdown();
}
