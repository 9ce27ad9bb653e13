#include "tools/autoplay/Explorer.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "server/LocalBackend.h"
#include "start/Client.h"
#include "tests/net/UseServers.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"
#include "tools/autoplay/Campaigner.h"

TEST(ExplorerTest, FromAnEmptyMachineThroughEveryDoor) {
    LocalBackend servers({.Built = Content::FolderBesideProgram(""),
                          .AccountsFile = Device::DataFolder() + "/accounts.db",
                          .RealtimeKey = TEST_REALTIME_KEY,
                          .Seed = 1,
                          .HasNeighbours = true,
                          .HasPost = true});
    servers.Start();
    Device::SetApp(Client::NAME, Client::VERSION);
    UseServers(servers.Url());
    Client::Start();
    Campaigner().Play();
    Explorer explorer;
    for (const std::string& complaint : explorer.Play())
        ADD_FAILURE() << complaint;
    Client::Stop();
}
