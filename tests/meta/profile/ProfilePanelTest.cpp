/*
 * Opens the profiles of other players and checks what is shown, above all when answers come late,
 * fail or make no sense. SetUp stores two neighbours straight into the server's database, and the
 * client then fetches them as it would anyone. The profile and the arena ranking are separate
 * requests, so the tests hold back or spoil one and watch the other.
 */
#include "meta/profile/ProfilePanel.h"
#include "account/AccountManager.h"
#include "battle_setup/arena/PvpLeaderboardPanel.h"
#include "characters/cards/CharacterChiclet.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterStats.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/net/BattleResult.h"
#include "model/pvp/LeaderboardData.h"
#include "model/time/UnixTimeUtility.h"
#include "server/GameServer.h"
#include "tests/start/ClientTest.h"
#include "ui/Screens.h"
#include "ui/UIManager.h"

struct ProfilePanelTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        for (auto [id, name] : {std::pair("neighbour-ABCDEF", "<b>Mudlark</b>"), {"tiny", "Tiny"}}) {
            // Each neighbour is a copy of the player's account, heroes included, which is why a
            // test can count his heroes by the player's own. Id, name and session are replaced.
            auto account = Cloned(Account());
            account.Id = id;
            account.UserInfo.Edit().GuildName = name;
            account.SessionId = "secret";
            GameServer(Folder / "accounts.db").Store(account);
        }
    }
    // Joins name and id as displayed. A long id is cut, so "neighbour-ABCDEF" gives "#ABCDE",
    // while "tiny" stays "#tiny".
    static std::string Shown() { return TextAt("ProfilePanel/_userName") + " " + TextAt("ProfilePanel/_userId"); }
};

TEST_F(ProfilePanelTest, ANeighbourIsShownLiterallyAndCanBeMuted) {
    Screens::Profile("neighbour-ABCDEF", true);
    ASSERT_TRUE(WaitFor("ProfilePanel/_muteButton"));
    // The tags in the name must appear as typed, not turn the text bold.
    EXPECT_EQ(Shown(), "<b>Mudlark</b> #ABCDE");
    EXPECT_EQ(Robot::At("ProfilePanel").Owner().GetAllInChildren<CharacterChiclet>().size(),
              Account().UnlockedCharacters().size());
    EXPECT_TRUE(TextAt("ProfilePanel/_lastLogin").starts_with("Last Login: "));
    Robot::Tap("ProfilePanel/_muteButton");
    EXPECT_TRUE(ServiceLocator::Get<AccountManager>()->IsChatUserBlocked("neighbour-ABCDEF"));
    EXPECT_TRUE(Robot::CanTap("ProfilePanel/_unmuteButton"));

    // On his own page the player gets neither button, as there is no one to mute.
    Screens::Profile(Account().Id, true);
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("ProfilePanel/_userName"); }));
    EXPECT_FALSE(Robot::Find("ProfilePanel/_unmuteButton") || Robot::Find("ProfilePanel/_muteButton"));
}

TEST_F(ProfilePanelTest, TheLastRequestCounts) {
    // The path ends at "neighbour", so only the first request is held back and the one for "tiny"
    // overtakes it. When the fault is lifted the older answer arrives last, and it must not
    // replace the newer profile.
    Servers.Set({.What = Fault::Slow, .Path = "/api/auth/getprofile/neighbour", .Seconds = 60});
    Screens::Profile("neighbour-ABCDEF", true);
    Screens::Profile("tiny", true);
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("ProfilePanel/_userName"); }));
    Servers.Set({});
    ASSERT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
    Robot::Run(0.5f);
    EXPECT_EQ(Shown(), "Tiny #tiny");

    // There is no such account, so the player gets a box and the panel closes instead of staying
    // empty.
    Screens::Profile("nobody", true);
    EXPECT_EQ(WaitForBox(), "Error | Failed to get user data");
    Robot::Run(0.5f);
    EXPECT_FALSE(Robot::Find("ProfilePanel"));
    ForgetComplaints();
}

TEST_F(ProfilePanelTest, WhoFightsInTheArenaShowsRankAndTeam) {
    const std::string fighter = "neighbour-ABCDEF", board = "/api/battle/leaderboard/arena-ladder/account/";
    auto hasOpened = [] { return Robot::Find("ProfilePanel/_userName"); };
    BattleResult squad;
    squad.AccountId = fighter;
    for (const Shared<Character>& hero : {Account().UnlockedCharacters().at(0), Account().UnlockedCharacters().at(1)})
        squad.CharacterResults.emplace_back().Character = hero;
    // Reckoned before the stranger joins the squad, so the number expected on the page is that of
    // the two known heroes alone.
    const int power = CharacterStats::CalculateTeamPowerRating(squad);
    const auto stranger = std::make_shared<Character>();
    // No record has this id, as when a newer client has sent the squad. The page has to leave him
    // out: three results are stored but two heroes are shown.
    stranger->UnitDataID = "of-a-newer-game";
    stranger->IsUnlocked = true;
    squad.CharacterResults.emplace_back().Character = stranger;
    GameServer(Folder / "accounts.db")
        .Boards.Put(*Records().Globals()->_pvpArenaLeaderboard, UnixTimeUtility::NowDateTime(), fighter, 99'999'999, squad);
    Screens::Profile(fighter, true);
    ASSERT_TRUE(WaitUntil(hasOpened));
    EXPECT_EQ(TextAt("ProfilePanel/_pvpRankText"), "1");
    EXPECT_EQ(TextAt("ProfilePanel/_pvpPowerText"), std::to_string(power));
    EXPECT_EQ(Robot::At<Image>("ProfilePanel/_pvpTierIcon").PicturePath(), "pictures/leagues/golden-helm");
    EXPECT_EQ(Robot::At("ProfilePanel/_pvpGroup").Owner().GetAllInChildren<CharacterChiclet>().size(), 2u);

    Servers.Set({.What = Fault::Slow, .Path = board + fighter, .Seconds = 60});
    // The first opening asked for the same address. Without emptying the list, the wait below
    // would end on that old call.
    Servers.TakeCalls();
    Screens::Profile(fighter, true);
    // Goes on only when the ranking has really been asked for. Opening "tiny" sooner might leave
    // no late ranking to test.
    ASSERT_TRUE(WaitUntil([&] {
        return std::ranges::any_of(Servers.TakeCalls(),
                                   [&](const std::string& call) { return call.starts_with("GET " + board + fighter); });
    }));
    Screens::Profile("tiny", true);
    ASSERT_TRUE(WaitUntil(hasOpened));
    Servers.Set({});
    ASSERT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
    Robot::Run(0.5f);
    EXPECT_EQ(Shown(), "Tiny #tiny");
    EXPECT_FALSE(Robot::Find("ProfilePanel/_pvpGroup"));

    // If the ranking is refused the profile opens all the same, only without its arena part.
    Servers.Set({.What = Fault::Refused, .Path = board});
    Screens::Profile(fighter, true);
    ASSERT_TRUE(WaitUntil(hasOpened));
    EXPECT_EQ(Shown(), "<b>Mudlark</b> #ABCDE");
    EXPECT_FALSE(Robot::Find("ProfilePanel/_pvpGroup"));

    Servers.Set({});
    // The unknown hero is now in the squad of the first in rank, and the ranking's own page has to
    // bear him too.
    ServiceLocator::Get<UIManager>()->Open<PvpLeaderboardPanel>();
    ASSERT_TRUE(WaitUntil([] { return Robot::Find("PvpLeaderboardPanel/_leaderboardContainer"); })) << "with him on top";
    Robot::At<PvpLeaderboardPanel>("PvpLeaderboardPanel").Close(false);

    // An answer that says 200 but can't be read is treated otherwise than a refusal: a box comes
    // first, and the profile opens once it is closed.
    Answer(board, {200, "<html>"});
    Screens::Profile(fighter, true);
    EXPECT_EQ(WaitForBox(), "Critical Error | The connection was lost.");
    Robot::Tap("MessageBoxPanel/_okButton");
    ASSERT_TRUE(WaitUntil(hasOpened));
    EXPECT_EQ(Shown(), "<b>Mudlark</b> #ABCDE");
    ForgetComplaints();
}
