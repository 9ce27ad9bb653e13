#include "battle_hud/results/WinLosePanelPvP.h"
#include "engine/content/Content.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/time/UnixTimeUtility.h"
#include "tests/content/AdvancedScreenTest.h"

struct WinLosePanelPvPTest : AdvancedScreenTest {
    WinLosePanelPvPTest() { Content::UseFolder(Content::FolderBesideProgram()); }

    struct Fight {
        int OldRank, NewRank;
        bool HasWon;
        double Seconds;
        int OldLeague = -1;
        double StartedSecondsAgo = 0;
    };
    void Show(const Fight& fight) {
        auto result = std::make_shared<BattleResult>();
        CharacterBattleResult& fighter = result->CharacterResults.emplace_back();
        fighter.Character = Hero("brannoc");
        fighter.EquippedMods.emplace();
        fighter.Alive = true;
        result->TimeStarted = UnixTimeUtility::Now() - fight.StartedSecondsAgo;
        result->Result = fight.HasWon ? BattleProgressState::Star3 : BattleProgressState::NotCompleted;
        result->TimeToCompletion = fight.Seconds;
        RankBattleInfo& info = result->RankBattleInfo.Edit();
        info.AttackerRank = fight.OldRank;
        info.DefenderRank = 15;
        info.DefenderPrizeTier = 2;
        auto rival = std::make_shared<PvPArenaMatch>();
        rival->BattleResult = result;
        std::vector<LeaderboardEntry> places;
        for (const char* board : {"arena-ladder", "arena-season"}) {
            LeaderboardEntry& place = places.emplace_back();
            place.LeaderboardId =
                LeaderboardUtility::GetLeaderboardId(Catalogue.Get<LeaderboardData>(board), UnixTimeUtility::NowDateTime());
            place.LeaderboardDataId = board;
            place.Rank = fight.NewRank;
            place.TotalEntries = 60;
        }
        UI->Open<WinLosePanelPvP>()->Init(result, rival, {}, places, 120, fight.OldLeague, true);
        Robot::Run(1);
    }
    static std::string Shown() {
        std::string text;
        for (const char* id : {"_rankUpContainer", "_rankNoChangeContainer", "_opponentArrowDownImage", "_userSeasonRankupArrow"})
            text += Robot::Find(id) ? "+" : "-";
        const Animator& animator = Robot::At<Animator>("WinLosePanelPvP");
        return text + (animator.GetBool("IsWin") ? " won" : "") + (animator.GetBool("IsLoss") ? " lost" : "");
    }

    UIManager* UI = Make({"WinLosePanelPvP", "CombatResultsCharacterOverviewPanel"});
};

TEST_F(WinLosePanelPvPTest, TellsWhatBecameOfBothRanks) {
    Show({.OldRank = 20, .NewRank = 15, .HasWon = true, .Seconds = 60});
    EXPECT_EQ(Shown(), "+-++ won");
    EXPECT_EQ(TextAt("_opponentLeagueSameRank"), "16");
    EXPECT_EQ(TextAt("_bannersEarned"), "+8");
    Show({.OldRank = 20, .NewRank = 20, .HasWon = false, .Seconds = 60, .OldLeague = 3});
    EXPECT_EQ(Shown(), "-+-- lost");
    EXPECT_EQ(TextAt("_opponentLeagueSameRank"), "15");
    Show({.OldRank = 20, .NewRank = 20, .HasWon = false, .Seconds = 120});
    EXPECT_EQ(Shown(), "-+-+") << "it ran out of time, which says neither";
    Show({.OldRank = 20, .NewRank = 15, .HasWon = true, .Seconds = 60, .StartedSecondsAgo = 40 * 86'400});
    EXPECT_EQ(Shown(), "+-++ won") << "both boards have begun anew since";
    Show({.OldRank = 0, .NewRank = 0, .HasWon = false, .Seconds = 60});
    EXPECT_EQ(TextAt("_userLeagueRankUpRank"), "No Rank");
    Show({.OldRank = 0, .NewRank = 61, .HasWon = false, .Seconds = 60});
    EXPECT_EQ(TextAt("_userLeagueOldRank"), "No Rank");
}
