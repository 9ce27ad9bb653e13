#include "tools/autoplay/Campaigner.h"
#include "account/PlayerAccount.h"
#include "battle/session/BattleStartParameters.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "model/achievements/AchievementUtility.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "server/Database.h"
#include "server/LocalBackend.h"
#include "start/Client.h"
#include "tests/net/UseServers.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"

/// On a line that loses one reply in ten.
struct CampaignerTest : testing::Test {
    CampaignerTest() {
        Servers.Set({.What = Fault::CutLine, .Path = "/api/", .Every = LOSS});
        Servers.Start();
        Device::SetApp(Client::NAME, Client::VERSION);
        UseServers(Servers.Url());
        Client::Start();
    }
    ~CampaignerTest() override { Client::Stop(); }

    /// What the player wanted the server to do, each thing once.
    int CountWishes() {
        int calls = 0, wishes = 0;
        for (const std::string& call : Servers.TakeCalls())
            if (call.find(" /api/") != call.npos && calls++ % LOSS != 0)  // a lost one comes again
                wishes += call.starts_with("POST");
        return wishes;
    }

    static constexpr int LOSS = 10;
    const std::string Accounts = Device::DataFolder() + "/accounts.db";
    LocalBackend Servers{
        {.Built = Content::FolderBesideProgram(""), .AccountsFile = Accounts, .RealtimeKey = TEST_REALTIME_KEY, .Seed = 1}};
};

TEST_F(CampaignerTest, ANewPlayerEarnsWhatEachBattleRecommendsAndUnseatsTheKing) {
    Campaigner campaigner;
    campaigner.Play();

    ASSERT_EQ(campaigner.FirstAttempts.size(), 8u);
    for (const Campaigner::Attempt& attempt : campaigner.FirstAttempts)
        for (const Shared<Character>& hero : attempt.Battle->PlayerComp.front()) {
            const BattleData* battle = attempt.Battle->BattleData;
            EXPECT_GE(hero->CurrentLevel, battle->_recommendedCharacterLevel) << hero->UnitDataID << " at " << battle->_guid;
            EXPECT_GE(hero->CurrentTier, battle->_recommendedCharacterTier) << hero->UnitDataID << " at " << battle->_guid;
        }
    EXPECT_EQ(AchievementUtility::GetActiveMainQuestLineChapter(PlayerAccount()), 3);
    EXPECT_TRUE(TookError("Network Error"));
    EXPECT_EQ(Database(Accounts).Run("SELECT * FROM answered").size(), size_t(CountWishes())) << "the server did something twice";
}
