#pragma once
#include "account/SocialAuthentication.h"
#include "engine/device/Preferences.h"
#include "realtime/SessionManager.h"
#include "server/LocalBackend.h"
#include "tests/net/NetTest.h"

using Texts = std::vector<std::string>;

/// A client that has nothing but its sign-in, and the local servers.
struct RealtimeTest : ScreenTest {
    RealtimeTest();
    ~RealtimeTest() override;

    /// With all that they had stored, on the same port. Secure ones have a new certificate each time.
    void StartServers(bool secure = false);
    /// Only the preferences stay.
    void RestartClient();
    /// As the login does it. Answers the user id.
    std::string SignInAs(SocialPlatformType kind);
    /// "Header | message" of the open box, or nothing.
    static std::string Box();

    const std::filesystem::path Folder = TemporaryFolder();
    std::optional<LocalBackend> Servers;
    SessionManager* Manager = nullptr;

private:
    int _port = 0;
};
