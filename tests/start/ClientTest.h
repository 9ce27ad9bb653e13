#pragma once
#include "engine/canvas/Robot.h"
#include "server/LocalBackend.h"
#include "services/GameStateManager.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"
#include "tools/autoplay/Player.h"

struct UserAccount;
using Texts = std::vector<std::string>;

/// The whole game as it is shipped, without a window, on a machine that has never seen it; and the local servers.
struct ClientTest : testing::Test {
    /// For a developer, client and servers both.
    explicit ClientTest(bool isForDeveloper = false);
    ~ClientTest() override;

    /// As a new process: only what is on the disk stays.
    void Launch();
    /// Ends the game and takes all that it has stored.
    void WipeDevice();

    /// Both answer false when the game quits or takes too long.
    static bool WaitUntil(const std::function<bool()>& isThere);
    bool PlayUntil(const std::function<bool()>& isThere);
    bool PlayUntilHome();
    static bool WaitFor(std::string_view place) {
        return WaitUntil([&] { return Robot::CanTap(place); });
    }
    /// What has just appeared takes no tap, and a box may come over it meanwhile.
    void Tap(std::string_view place);
    static bool IsFighting();
    /// The enemies of the battle that goes on, if there is one, or his own squad.
    static void Fell(bool enemies);
    /// One side falls by itself, until the battle is left.
    void FightToTheEnd(bool wins);
    /// Ends the fault that kept it, once the server has it.
    void LetArrive(const std::string& lateCall);
    /// "Header | message"
    static std::string WaitForBox();

    static std::string TextAt(std::string_view place);
    static const UserAccount& Account();
    /// Behind the client's back.
    void ChangeOnServer(const std::string& accountId, const std::function<void(UserAccount&)>& change);
    /// In place of the servers' own answer, to all whose path begins so.
    void Answer(std::string path, ServerReply reply);

    const bool IsForDeveloper;
    const std::filesystem::path Folder = TemporaryFolder();
    LocalBackend Servers;
    ::Player Player;
    /// Otherwise he has them behind him.
    static inline bool GetsFirstBattles;
    /// Otherwise he has read them all once he is at home, and no story comes between a test and its screen.
    bool GetsTutorials = false;
    /// Otherwise nothing pops up at home unless something was left behind.
    bool GetsOffers = false;
};
