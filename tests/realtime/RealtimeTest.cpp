#include "tests/realtime/RealtimeTest.h"
#include "account/AccountManager.h"
#include "engine/content/Content.h"
#include "services/GameStateManager.h"
#include "tests/server/ServerRecords.h"
#include "ui/boxes/MessageBoxPanel.h"

RealtimeTest::RealtimeTest() {
    Content::UseFolder(Content::FolderBesideProgram());
    WriteServerContent(Folder);
    StartServers();
    UseServers(Servers->Url());
    Make({"MessageBoxPanel"});
    ServiceLocator::Bind<GameStateManager>(std::make_shared<HierarchyProvider<GameStateManager>>());
    Object::Create("GameStateManager")->Add<GameStateManager>();
    RestartClient();
}

RealtimeTest::~RealtimeTest() {
    Servers.reset();
    unsetenv("GAME_SETTINGS");
    Http::SetExtraCertificates("");
    Content::Shutdown();
    std::filesystem::remove_all(Folder);
}

void RealtimeTest::StartServers(bool secure) {
    Servers.emplace(LocalBackend::Options{Folder, Folder / "accounts.db", TEST_REALTIME_KEY, _port, secure}).Start();
    _port = Servers->Port();
}

void RealtimeTest::RestartClient() {
    Tasks::CancelAll();
    ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
    ServiceLocator::Bind<SessionManager>(std::make_shared<SingletonProvider<SessionManager>>());
    Manager = ServiceLocator::Get<SessionManager>();
}

std::string RealtimeTest::SignInAs(SocialPlatformType kind) {
    AuthenticationResult result = Await(SocialAuthentication::Authenticate(kind, true));
    EXPECT_TRUE(result.Success) << result.Error;
    result.Save();
    Await(Manager->SyncDeviceToAccount());
    Await(Manager->SyncCustomToAccount());
    return Await(Manager->GetAccount()).user.id;
}

std::string RealtimeTest::Box() {
    if (ServiceLocator::Get<UIManager>()->Get<MessageBoxPanel>()->State() != PanelState::Open)
        return "";
    return Robot::At<Text>("MessageBoxPanel/_header").Value() + " | " + Robot::At<Text>("MessageBoxPanel/_message").Value();
}
