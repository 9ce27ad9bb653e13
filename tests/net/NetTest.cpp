#include "tests/net/NetTest.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "net/NetworkSettings.h"
#include <fstream>

NetTest::NetTest() {
    Content::UseFolder(Content::FolderBesideProgram());
    Server.Handle("/api/", [this](const ServerRequest& request) {
        Sent = request;
        Requests++;
        return Reply;
    });
    Server.Start();
    std::string settings = Device::DataFolder() + "/servers.xml";
    std::ofstream(settings) << "<settings productionGameServer=\"" << Server.Url() << "/\"/>";
    setenv("GAME_SETTINGS", settings.c_str(), true);
    NetworkSettings::SetDefaultEnvironment();
    Make({"MessageBoxPanel"});
}

NetTest::~NetTest() {
    unsetenv("GAME_SETTINGS");
    Content::Shutdown();
}
