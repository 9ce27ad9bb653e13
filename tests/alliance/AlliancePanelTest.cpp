/*
 * Checks what the alliance panel and the member popup show and permit, with the model's data
 * written by the tests themselves. A test edits Watch or Members, sends them to the account with
 * Open or Tell, and reads texts and buttons back through Robot. An edit has no effect on the
 * screen until it is handed over in this way. The viewer is Members[0] and starts as leader, so
 * tests for lower ranks change that role first.
 */
#include "tests/alliance/AlliancePanelTest.h"
#include "alliance/AllianceMemberInfoItem.h"
#include "alliance/AllianceMemberInfoPopup.h"
#include "alliance/AllianceRaidMemberScore.h"
#include "alliance/AllianceRewardProgressPip.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidGroupData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "ui/controls/QLVButton.h"
#include "ui/controls/QLVDropdown.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/controls/QLVToggle.h"

TEST_F(AlliancePanelTest, MembersAreListedAsThePlayerWants) {
    AllianceInventoryItem& horns = Watch.Currencies.Items[Records().Globals()->_allianceRaidCurrency._guid];
    horns.Amount = 1240;
    // Contributions are keyed by member id. "a" is Fenwick, which is why the 70 stands beside his
    // name when the list is sorted by tribute.
    horns.MemberContributions["a"] = 70;
    Open();
    EXPECT_EQ(TextAt("AlliancePanel/_allianceNameTxt"), "<b>Night</b> Watch");
    EXPECT_EQ(TextAt("AlliancePanel/_raidCurrencyText"), "1,240");
    // Until a sort is chosen the list goes by role: Ravenna, the officer, stands before Fenwick
    // although Members holds them the other way round. Gutterpike has only asked to join and isn't
    // listed.
    EXPECT_EQ(Texts("_userNameTxt"), (Names{"You", "Ravenna", "Old <i>Fenwick"}));
    EXPECT_EQ(Texts("_roleTxt"), (Names{"Leader", "Officer", "Member"}));

    const std::tuple<AllianceMemberSortMethod, Names, const char*, Names> orders[] = {
        {AllianceMemberSortMethod::Power,
         {"Ravenna", "You", "Old <i>Fenwick"},
         "_prText",
         {"25<size=60%>K</size>", "900", "500"}},
        {AllianceMemberSortMethod::Level, {"Old <i>Fenwick", "Ravenna", "You"}, "_levelText", {"Lv. 31", "Lv. 24", "Lv. 20"}},
        {AllianceMemberSortMethod::Tribute, {"Old <i>Fenwick", "You", "Ravenna"}, "_tributeAmountText", {"70", "0", "0"}}};
    // Each sort puts the highest figure first. You and Ravenna tie at 0 tribute, and You comes
    // first although the sort by level just before had Ravenna ahead, so a tie doesn't keep the
    // order last shown.
    for (const auto& [order, names, id, figures] : orders) {
        // The enum's number is used as the dropdown's value, so the options must stand in the
        // order of the enum.
        Robot::At<QLVDropdown>("_memberSortDropdown").SetValue(int(order));
        EXPECT_EQ(Texts("_userNameTxt"), names);
        EXPECT_EQ(Texts(id), figures);
    }
}

TEST_F(AlliancePanelTest, WhoIsSentAwayCanStillTapWhileItFadesOut) {
    AlliancePanel& panel = Open();
    // Without an alliance the panel begins to close, but its buttons remain for the length of the
    // fade. Their handlers and the tab switches below must cope with the missing info, and must
    // not leave a confirmation box behind after the panel has gone.
    Account->UpdateAllianceInfo(nullptr);
    EXPECT_EQ(panel.State(), PanelState::Closing);
    for (const char* button : {"_leaveButton", "_editMottoButton", "_confirmMottoButton"})
        if (Robot::CanTap(button))
            Robot::At<Button>(button).OnClick.Invoke();
    panel.OpenRaidInfoTab();
    panel.OpenAllianceTab();
    Robot::Run(0.5f);
    EXPECT_FALSE(Robot::Find("AlliancePanel") || Robot::Find("ConfirmYesNoPanel"));
}

TEST_F(AlliancePanelTest, ItShowsTheEmblemThatTheAllianceHas) {
    auto emblem = std::make_shared<EmblemStorage>();
    emblem->Layers.emplace_back().Name = "SignOwl";
    Watch.Settings.Emblem = emblem;
    Open();
    EXPECT_EQ(Robot::At<Emblem>("_emblemParent").Layers().size(), 1u);
    Watch.Settings.Emblem = nullptr;
    Tell();
    EXPECT_TRUE(Robot::At<Emblem>("_emblemParent").Layers().empty());

    // A plain member can still open the editor. The refusal comes only on applying, and it leaves
    // the editor open.
    Members[0]->GroupUserInfo.state = int(AllianceRole::Member);
    Tell();
    Robot::Tap("_emblemEditor");
    Robot::Run(0.5f);
    Robot::Tap("EmblemEditorPanel/applyButton");
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Only leaders and officers may hang an emblem.");
    EXPECT_TRUE(Robot::Find("EmblemEditorPanel"));
}

TEST_F(AlliancePanelTest, WhoAsksIsFoundWhoeverHasClosedTheAlliance) {
    Open();
    // An open alliance has no tab for requests, yet Gutterpike's pending one still marks the
    // alliance tab. Closing the alliance below brings the tab out.
    EXPECT_FALSE(Robot::Find("_showRequestTab"));
    EXPECT_TRUE(Robot::Find("_allianceTabBadge"));

    auto closed = std::make_shared<ApiGroup>(Cloned(*Watch.ApiGroup));
    closed->open = false;
    Watch.ApiGroup = closed;
    Tell();
    Robot::Tap("_showRequestTab");
    EXPECT_EQ(Texts("_userNameTxt"), Names{"Gutterpike"});
    EXPECT_TRUE(Robot::CanTap("_acceptRequestBtn"));
    EXPECT_FALSE(Robot::Find("_memberSortGroup"));

    Members[0]->GroupUserInfo.state = int(AllianceRole::Member);
    Tell();
    EXPECT_FALSE(Robot::Find("_acceptRequestBtn") || Robot::Find("_requestsTabBadge") || Robot::Find("_editMottoButton"));
}

/// Of the viewer's and the other's role, which of promote, demote and kick are possible.
TEST_F(AlliancePanelTest, WhoStandsHigherMayMoveOthers) {
    // Equal rank is enough for a leader, who may demote or kick another leader, but not for an
    // officer, who can do nothing to another officer. No viewer can demote a plain member. The
    // letters keep their places, so "p-k" means that only demoting is off.
    const std::tuple<AllianceRole, AllianceRole, const char*> cases[] = {
        {AllianceRole::Leader, AllianceRole::Leader, "-dk"},   {AllianceRole::Leader, AllianceRole::Officer, "pdk"},
        {AllianceRole::Leader, AllianceRole::Member, "p-k"},   {AllianceRole::Officer, AllianceRole::Leader, "---"},
        {AllianceRole::Officer, AllianceRole::Officer, "---"}, {AllianceRole::Officer, AllianceRole::Member, "p-k"},
        {AllianceRole::Member, AllianceRole::Leader, "---"},   {AllianceRole::Member, AllianceRole::Member, "---"}};
    auto& popup = Show<AllianceMemberInfoPopup>("<AllianceMemberInfoPopup closed=\"no\"/>");
    auto possible = [](const char* button, char letter) { return Robot::At<Button>(button).Interactable() ? letter : '-'; };
    auto shown = [&](const std::shared_ptr<AllianceMemberInfo>& member) {
        popup.Init(CopyOf(*member));
        return std::string{possible("_promoteButton", 'p'), possible("_demoteButton", 'd'), possible("_kickButton", 'k')};
    };
    for (const auto& [mine, theirs, expected] : cases) {
        Members[0]->GroupUserInfo.state = int(mine);
        Members[1]->GroupUserInfo.state = int(theirs);
        // Init is given only the other member, so the viewer's role has to reach the account
        // before the popup is filled.
        Tell();
        EXPECT_EQ(shown(Members[1]), expected) << int(mine) << " and " << int(theirs);
        // Nobody can act on themselves, not even a leader.
        EXPECT_EQ(shown(Members[0]), "---");
    }
}

TEST_F(AlliancePanelTest, EachStateOfARaidSaysWhatCanBeDone) {
    const AllianceRaidGroupData& group = *AllRecords<AllianceRaidGroupData>().front();
    const AllianceRaidData& muster = *group._raidDifficulties.front();
    const double now = UnixTimeUtility::Now();
    auto raid = std::make_shared<AllianceRaid>();
    raid->RaidId = muster._guid;
    // Three different distances show which time a state counts down to: 300 seconds read as 5m
    // while scheduled, 7200 as 2h 0m in progress, and 60 as 1m while results are tallied.
    raid->StartTime = now + 300;
    raid->EndTime = now + 7200;
    raid->EndResultsTime = now + 60;
    for (const char* node : {"one", "two", "three", "four"})
        raid->NodeInfos[node].State = AllianceRaidNodeState::Available;
    raid->NodeInfos["one"].State = AllianceRaidNodeState::Completed;
    // This id belongs to no one in Members. With 9 stars it holds first place without being shown,
    // so Ravenna with 5, Fenwick with 2 and You with 0 are ranked 2, 3 and 4 instead of moving up.
    raid->MemberInfos["gone"].TotalRaidStarsEarned = 9;
    raid->MemberInfos["a"].TotalDungeonStarsEarned = 2;
    raid->MemberInfos["b"].TotalDungeonStarsEarned = 5;
    auto show = [&](AllianceRaidState state) {
        raid->State = state;
        Watch.RaidInfo = CopyOf(*raid);
        Tell();
    };
    // Joins the status, the progress and the buttons into one line, so that one comparison also
    // catches a button that should be absent. "(off)" marks one that is shown but can't be tapped.
    auto seen = [] {
        std::string text = TextAt("_raidStatusText") + " | " + TextAt("_raidProgressText");
        if (Robot::Find("_goRaidButton"))
            text += " | " + TextAt("_goRaidButtonText") + (Robot::At<Button>("_goRaidButton").Interactable() ? "" : " (off)");
        return text + (Robot::Find("_cancelRaidButton") ? " | Cancel" : "");
    };
    Open().OpenRaidInfoTab();
    EXPECT_TRUE(Robot::Find("_lastResultsNoInfoGroup"));

    show(AllianceRaidState::Scheduled);
    EXPECT_EQ(seen(), "Starts in 5m | Not Started | Join | Cancel");
    EXPECT_FALSE(Robot::Find("_scoreGroup"));
    // Indexing adds an entry with default values, and having an entry is all it takes to count as
    // joined.
    raid->MemberInfos["player"];
    show(AllianceRaidState::Scheduled);
    EXPECT_EQ(seen(), "Starts in 5m | Not Started | Joined (off) | Cancel");
    show(AllianceRaidState::InProgress);
    EXPECT_EQ(seen(), "Ends in 2h 0m | 1/4 Cleared | GO | Cancel");
    EXPECT_EQ(Texts("_userNameTxt"), (Names{"Ravenna", "Old <i>Fenwick", "You"}));
    EXPECT_EQ(Texts("_prizeRank"), (Names{"2", "3", "4"})) << "the first has left";
    show(AllianceRaidState::WaitForFinalResults);
    EXPECT_EQ(seen(), "Tallying Results 1m | 1/4 Cleared | Completed (off)");
    show(AllianceRaidState::Completed);
    EXPECT_EQ(seen(), "Complete | Complete | Completed (off)");

    Watch.RaidInfo = nullptr;
    Watch.LastRaidInfo = CopyOf(*raid);
    Tell();
    EXPECT_EQ(TextAt("_lastResultsTitleText"), muster._name);
    // The image gives its icon without the folder, while the record's path includes it.
    EXPECT_EQ("icons/" + Robot::At<Image>("_lastResultsRaidMemberScores/_prizeImage").Icon(), muster._lossLootIconAsset.Path);
    EXPECT_FALSE(Robot::Find("_raidTabStatusGroup"));
    // A raid id that isn't in the records must lead to the view without results, not to a failure.
    raid->RaidId = "of a newer game";
    Watch.LastRaidInfo = CopyOf(*raid);
    Tell();
    EXPECT_TRUE(Robot::Find("_lastResultsNoInfoGroup"));
}

TEST_F(AlliancePanelTest, MedalsStandWhereTheirPrizesAreWon) {
    const AllianceRaidData& muster = *AllRecords<AllianceRaidGroupData>().front()->_raidDifficulties.front();
    auto raid = std::make_shared<AllianceRaid>();
    raid->RaidId = muster._guid;
    raid->State = AllianceRaidState::Completed;
    Watch.LastRaidInfo = CopyOf(*raid);
    Open().OpenRaidInfoTab();
    Robot::Run(0.3f);
    const Widget& bar = Robot::At("_lastResultsProgress/_progressFill");
    const auto medals = bar.Owner().GetAllInChildren<AllianceRewardProgressPip>();
    // Ends the test if the counts differ, because the loop uses a medal's index to reach into the
    // tiers.
    ASSERT_EQ(medals.size(), muster._raidNodePrizeTiers.size());
    for (size_t i = 0; i < medals.size(); i++) {
        // Measured from the bar's left edge to the medal's centre. Divided by the width this must
        // equal the tier's nodes over those of the last tier: if the last needs 20, a tier of 5
        // stands at 0.25 and the last at 1, the bar's end.
        const float place = medals[i]->Owner().Get<Widget>()->Place().Center().x - bar.Place().X;
        const AllianceRaidPrizeTierData &tier = muster._raidNodePrizeTiers[i], &last = muster._raidNodePrizeTiers.back();
        EXPECT_NEAR(place / bar.Place().Width, float(tier._minNodes) / float(last._minNodes), 0.01f) << tier._minNodes;
    }
}

TEST_F(AlliancePanelTest, ARaidIsChosenByWhomItsPriceAllows) {
    const AllianceRaidGroupData& group = *AllRecords<AllianceRaidGroupData>().front();
    const AllianceRaidData& muster = *group._raidDifficulties.front();
    Open().OpenRaidInfoTab();
    Robot::Run(0.3f);
    Robot::Tap("_selectRaidButton");
    EXPECT_FALSE(Robot::Find("_raidInactiveParent"));
    Robot::Tap("_enterButton");
    Robot::Run(0.3f);
    // All difficulties are listed, but a new alliance finds just one of them unlocked.
    EXPECT_EQ(size_t(CountShown("_reccomendedLevelText")), group._raidDifficulties.size());
    EXPECT_EQ(size_t(CountShown("_lockedGroup")), group._raidDifficulties.size() - 1);
    Robot::Tap("_startRaidButton");
    EXPECT_EQ(TextAt("MessageBoxPanel/_header"), "Raid Start");
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(0.3f);

    Members[0]->GroupUserInfo.state = int(AllianceRole::Member);
    Tell();
    Robot::Tap("_raidDifficultyBackButton");
    Robot::Run(0.3f);
    Robot::Tap("_farmButton");
    EXPECT_EQ(TextAt("MessageBoxPanel/_header"), "Raid Farm") << "the alliance is too young";
    Robot::Tap("MessageBoxPanel/_okButton");
    Robot::Run(0.3f);
    Robot::Tap("_enterButton");
    Robot::Run(0.3f);
    Robot::Tap("_startRaidButton");
    // The same tap gave the leader a message box. A plain member is refused by role instead, so
    // the role is checked before whatever raises that box.
    EXPECT_EQ(TextAt("ErrorStingerPanel/_text"), "Only Guild Leader and Officers may start a Raid.");

    Members[0]->GroupUserInfo.state = int(AllianceRole::Leader);
    Watch.AllianceProgression.CurrentLevel =
        Records().Get<AllianceStatueGlobalsData>()->_allianceRaidSimmingAllianceLevelRequirement;
    // One win short of what farming needs. The farm view can then be entered and shows the count,
    // for example 2/3 if three are required, but it offers no button to farm.
    Watch.AllianceProgression.AllianceRaidSimmingProgress[muster._guid] = muster._raidSimmingRequiredWinCount - 1;
    auto farmed = std::make_shared<AllianceRaid>();
    farmed->isSimmed = true;
    farmed->EndResultsTime = UnixTimeUtility::Now() + 60;
    // A recent raid counts towards the farm's cooldown through this history; emptying it below
    // takes the waiting text away again.
    Watch.RecentCompletedRaidHistory = {farmed};
    Tell();
    Robot::Tap("_raidDifficultyBackButton");
    Robot::Run(0.3f);
    EXPECT_EQ(TextAt("_farmCooldown"), "Farm Available in: 2d 0h");
    EXPECT_FALSE(Robot::At<Button>("_farmButton").Interactable());
    Watch.RecentCompletedRaidHistory.clear();
    Tell();
    EXPECT_EQ(TextAt("_farmCooldown"), "") << "what is open follows the account";
    // This leads from the choice between entering and farming back to the first view, so
    // _selectRaidButton must be tapped again before _farmButton can be reached.
    Robot::Tap("_raidDifficultyBackButton");
    Robot::Run(0.3f);
    Robot::Tap("_selectRaidButton");
    Robot::Run(0.3f);
    Robot::Tap("_farmButton");
    Robot::Run(0.3f);
    EXPECT_EQ(TextAt("_completionsText"),
              Format("{0}/{1}", muster._raidSimmingRequiredWinCount - 1, muster._raidSimmingRequiredWinCount));
    EXPECT_FALSE(Robot::Find("_farmRaidButton"));
}

TEST_F(AlliancePanelTest, PrizesAreToldFromTheBestDown) {
    const AllianceRaidData& muster = *AllRecords<AllianceRaidGroupData>().front()->_raidDifficulties.front();
    auto raid = std::make_shared<AllianceRaid>();
    raid->RaidId = muster._guid;
    raid->State = AllianceRaidState::InProgress;
    Watch.RaidInfo = CopyOf(*raid);
    Open().OpenRaidInfoTab();
    Robot::Run(0.3f);
    Robot::Tap("_prizeInfoButton");
    Robot::Run(0.3f);
    const Names tiers = Texts("_nodesCleared");
    // One row more than there are tiers: the last is for a raid that reached none of them, and it
    // has no text in _nodesText.
    ASSERT_EQ(tiers.size(), muster._raidNodePrizeTiers.size() + 1);
    EXPECT_EQ(tiers.back(), "Incomplete");
    EXPECT_EQ(Texts("_nodesText").size(), tiers.size() - 1);
    // The records list tiers from the fewest nodes up and the panel shows them the other way
    // round, so the best tier is back() here but the first row on the screen.
    EXPECT_EQ(Texts("_rankText").size(), muster._raidNodePrizeTiers.back()._prizeTiers.size()) << "only the best stands open";
}
