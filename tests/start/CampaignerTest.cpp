#include "tools/autoplay/Campaigner.h"
#include "account/PlayerAccount.h"
#include "battle/session/BattleStartParameters.h"
#include "engine/content/Content.h"
#include "engine/device/Device.h"
#include "model/achievements/AchievementUtility.h"
#include "model/battle/BattleData.h"
#include "model/characters/Character.h"
#include "server/LocalBackend.h"
#include "start/Client.h"
#include "tests/net/UseServers.h"
#include "tests/server/TestServer.h"
#include "tests/Test.h"

struct CampaignerTest : testing::Test {
    CampaignerTest() {
        Servers.Start();
        Device::SetApp(Client::NAME, Client::VERSION);
        UseServers(Servers.Url());
        Client::Start();
    }
    ~CampaignerTest() override { Client::Stop(); }

    LocalBackend Servers{{.Built = Content::FolderBesideProgram(""),
                          .AccountsFile = std::filesystem::path(Device::DataFolder()) / "accounts.db",
                          .RealtimeKey = TEST_REALTIME_KEY,
                          .Seed = 1}};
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
}
