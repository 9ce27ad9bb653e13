/*
 * Plays the client through the life of an alliance: founding, joining, chat, roles, raids, the
 * altar, and the way home when servers fail. Each test starts a client that has reached home and
 * is connected to the chat, then acts through AccountManager and SessionManager or taps the screen
 * through Robot. Where a second player is needed, OtherGuild sends requests of its own. The client
 * learns of such changes only when it asks again, so the tests refresh the alliance before they
 * look. Faults are set on the servers by path, and the errors they cause are cleared at the end.
 */
#include "model/alliance/Alliance.h"
#include "account/AccountManager.h"
#include "alliance/emblems/Emblem.h"
#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"
#include "item_sources/GenericFeatureDeeplinkItem.h"
#include "meta/home/HomeState.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInfo.h"
#include "model/account/UserInventory.h"
#include "model/battle/BattleType.h"
#include "model/costs/CurrencyData.h"
#include "model/data/Records.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootData.h"
#include "model/net/AccountRequests.h"
#include "model/net/AllianceRequests.h"
#include "net/HttpManager.h"
#include "realtime/SessionManager.h"
#include "tests/start/OtherGuild.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/goals/ClientAchievementUtility.h"
#include "ui/Screens.h"

struct AllianceTest : ClientTest {
    // Done here and not in a constructor, because ASSERT_TRUE has to return when it fails. Each
    // step needs the one before it.
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ASSERT_TRUE(WaitUntil([&] { return Chat()->IsConnected(); }));
        Unlock(Account().Id);
    }
    void Unlock(const std::string& id) {
        // Changes the account on the server only. A client that is already running learns of it
        // with its next refresh.
        ChangeOnServer(id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-alliances"] = true; });
    }
    static AccountManager* Accounts() { return ServiceLocator::Get<AccountManager>(); }
    static SessionManager* Chat() { return ServiceLocator::Get<SessionManager>(); }
    // The state of his own membership as a number, to be compared with AllianceRole.
    // AllianceMemberInfo must be there.
    static int Role() { return Accounts()->AllianceMemberInfo()->GroupUserInfo.state; }
};

TEST_F(AllianceTest, HeAsksIsTakenInRisesAndIsSentAway) {
    OtherGuild founder(Servers.Port());
    Unlock(founder.Session.UserId);
    const std::string id = founder.Ask(CREATE_ALLIANCE, R"("AllianceName": "The Owls")")->AllianceInfo->Alliance->Id;
    // A closed group makes joining a request. With an open one he would be in at once and there
    // would be nothing to accept.
    RealtimeGroupUpdate closed;
    closed.open = false;
    Await(founder.Client.UpdateGroup(founder.Session, id, std::move(closed)));

    const auto found = Await(ServiceLocator::Get<HttpManager>()->FindAlliances("owls", 0, 10, false)).Value;
    ASSERT_EQ(found->Results.size(), 1u);
    EXPECT_EQ(Await(Chat()->SearchAlliances("owl"))->groups.size(), 1u);
    ASSERT_TRUE(Await(Accounts()->JoinAlliance(found->Results[0]->Id)));
    EXPECT_EQ(Role(), int(AllianceRole::PendingRequest));
    EXPECT_EQ(Await(Chat()->FetchAllPendingGroups())->user_groups.at(0).group.name, "The Owls");
    // Gives the client time to enter a chat if it wrongly wanted to: one who is still waiting must
    // have no channel.
    Robot::Run(0.5f);
    EXPECT_EQ(Chat()->AllianceChatChannelId(), "");

    const std::string him = Account().Id;
    // The founder accepts him on the server. His client sees it only through GetAlliance with
    // true, and the chat channel follows some time later, so that is waited for.
    founder.Ask(HANDLE_JOIN_REQUEST, Format(R"("RequestAccountId": "{0}", "Accepted": true)", him));
    Await(Accounts()->GetAlliance(true));
    EXPECT_TRUE(Accounts()->IsInAlliance());
    ASSERT_TRUE(WaitUntil([] { return !Chat()->AllianceChatChannelId().empty(); }));
    const std::string channel = Await(founder.Socket.JoinChat(id, ChannelType::Group, true, false));
    // Both sides must arrive at the same channel, or the messages below would pass each other by.
    ASSERT_EQ(channel, Chat()->AllianceChatChannelId());
    EXPECT_TRUE(Await(Chat()->SendChatMessage(channel, "Who?")));
    ASSERT_TRUE(WaitUntil([&] { return founder.Heard == Texts{"Who?"}; }));
    ChatMessage answer;
    answer.Message = "Who.";
    Await(founder.Socket.WriteChatMessage(channel, ToJson(answer, ClassNames::Left)));
    // The history begins with the newest message, so index 0 is the answer and not the question
    // sent before it.
    EXPECT_EQ(FromJson<ChatMessage>(Await(Chat()->ChatHistory(channel))->messages.at(0).content).Message, "Who.");

    // In this request 0 makes him an officer, and 2 further down sends him away, as the checks
    // after each show.
    founder.Ask(MANAGE_ALLIANCE_ROLE, Format(R"("AllianceMemberId": "{0}", "Action": 0)", him));
    Await(Accounts()->GetAlliance(true));
    EXPECT_TRUE(Accounts()->IsAllianceOfficer());
    // The mirrored scale, the negative position and the rotation are there to be lost if any of
    // them isn't carried along. The emblem is compared as JSON, once as the founder's call gets it
    // and once in the client's own copy.
    const auto emblem = std::make_shared<EmblemStorage>(FromJson<EmblemStorage>(
        R"({"Id": "owl", "Layers": [{"Name": "SignOwl", "Position": {"x": 30, "y": -4, "z": 0}, "Scale": {"x": -1, "y": 1, "z": 1}, "RotationZ": 45}]})"));
    Await(Accounts()->ChangeAllianceSettings({}, emblem, {}));
    const AnyResponse seen =
        Await(ServerCall::MakeRequestAsync(CallOf(GET_ALLIANCE_INFO_BY_ID, {id, founder.Session.UserId, false})));
    // The answer comes without its type, so the cast must name exactly the shared pointer that
    // this request returns.
    const auto info = *std::static_pointer_cast<std::shared_ptr<AllianceInfo>>(seen.Value);
    EXPECT_EQ(ToJson(*info->Alliance->Settings.Emblem), ToJson(*emblem));
    EXPECT_EQ(ToJson(*Accounts()->AllianceInfo()->Alliance->Settings.Emblem), ToJson(*emblem));

    founder.Ask(MANAGE_ALLIANCE_ROLE, Format(R"("AllianceMemberId": "{0}", "Action": 2)", him));
    // Once he is sent away, the refresh finds no alliance. The channel is closed a little later,
    // and sending to its old id must then fail with an error rather than go through.
    EXPECT_FALSE(Await(Accounts()->GetAlliance(true)));
    EXPECT_FALSE(Accounts()->IsInAlliance());
    EXPECT_EQ(Account().AllianceInfo->AllianceId, "");
    ASSERT_TRUE(WaitUntil([] { return Chat()->AllianceChatChannelId().empty(); }));
    EXPECT_FALSE(Await(Chat()->SendChatMessage(channel, "Who?")));
    EXPECT_TRUE(TookError("Join the channel"));
}

TEST_F(AllianceTest, WhoWaitsIsInOnceTheDoorIsOpen) {
    ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Larks")));
    auto alliance = [] { return Accounts()->AllianceInfo()->Alliance; };
    // False closes the group and true opens it.
    Await(Chat()->SetAlliancePrivacy(false));
    EXPECT_FALSE(alliance()->ApiGroup->open);
    OtherGuild guest(Servers.Port());
    Unlock(guest.Session.UserId);
    guest.Ask(JOIN_ALLIANCE, Format(R"("AllianceId": "{0}")", alliance()->Id));
    Await(Accounts()->GetAlliance(true));

    // Refuses just one call, so the first attempt to open fails and the next one gets through.
    Servers.Set({.What = Fault::Refused, .Path = "/v2/group/", .Times = 1});
    Await(Chat()->SetAlliancePrivacy(true));
    EXPECT_EQ(WaitForBox(), "Alliance Privacy | Alliance privacy setting failed. Please try again.");
    EXPECT_TRUE(TookError("RealtimeError"));
    // After the failure the guest must still be waiting: he may be let in only when the group has
    // really been opened.
    EXPECT_EQ(alliance()->MemberCount, 1);
    Await(Chat()->SetAlliancePrivacy(true));
    EXPECT_TRUE(alliance()->ApiGroup->open);
    // Opening lets in those who were waiting, so the guest counts without having asked again.
    EXPECT_EQ(alliance()->MemberCount, 2);
    // Empties the record of calls, so that the check below sees only what the next request sends.
    // None is expected, as the group is already open.
    Servers.TakeCalls();
    Await(Chat()->SetAlliancePrivacy(true));
    EXPECT_EQ(Servers.TakeCalls(), Texts()) << "it is open";
}

TEST_F(AllianceTest, NeitherAServerThatRestartsNorAnAnswerThatCantBeReadKeepsAMemberFromHome) {
    ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Larks")));
    // Each fault strikes one of the calls on the way home: the alliance fails three times with a
    // 503, the others give one answer of the wrong size. Launch comes after the fault is set, so
    // that the new start runs into it.
    for (const Fault& fault :
         {Fault{.What = Fault::ErrorStatus, .Path = "/api/alliance/allianceInfo/", .Status = 503, .Times = 3},
          {.What = Fault::WrongSize, .Path = "/api/alliance/allianceInfo/", .Times = 1},
          {.What = Fault::WrongSize, .Path = "/api/auth/gameversion", .Times = 1},
          {.What = Fault::WrongSize, .Path = "/api/auth/login/", .Times = 1},
          {.What = Fault::WrongSize, .Path = "/api/news/checknews", .Times = 1}}) {
        SCOPED_TRACE(fault.Path);
        Servers.Set(fault);
        Launch();
        ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
        EXPECT_TRUE(Accounts()->IsInAlliance());
        // Shows that the fault was really met. Without an error in the log, the round would pass
        // without having tried anything.
        EXPECT_FALSE(LoggedErrors().empty());
        ForgetComplaints();
    }
}

TEST_F(AllianceTest, WhoIsAskedAboutAnotherCallOnHisWayHomeArrives) {
    // Calls still under way would run into the cut line as well, so they are allowed to finish
    // first.
    ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Larks")) && WaitUntil([] { return !Http::IsBusy(); }));
    Servers.Set({.What = Fault::CutLine, .Path = "/api/"});
    // Not waited for: while the line is cut, this call can only end up at the retry panel.
    const auto rename = Accounts()->ChangeUserName("Lark");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton"));
    // Forgets earlier calls, so that a request for the alliance found below must come from the
    // change to HomeState.
    Servers.TakeCalls();
    ServiceLocator::Get<GameStateManager>()->ChangeState<HomeState>();
    // TakeCalls empties the record at each look, so the condition is tested on the newest calls
    // alone.
    ASSERT_TRUE(WaitUntil([&] {
        return std::ranges::any_of(Servers.TakeCalls(), [](auto& call) { return call.starts_with("GET /api/alliance/"); });
    }));
    ASSERT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
    Robot::Run(1);
    // The player is already being asked whether to retry. The failure of the second call must not
    // put a message box on top of that.
    EXPECT_FALSE(Robot::Find("MessageBoxPanel")) << TextAt("MessageBoxPanel/_message");
    Servers.Set({});
    ASSERT_TRUE(PlayUntilHome()) << Player::Sees();
    // The rename that was held up by the panel still arrives once the line is back.
    EXPECT_EQ(Account().UserInfo->GuildName, "Lark");
    ForgetComplaints();
}

TEST_F(AllianceTest, WhoHasBeenSentAwayComesHomeThoughTheAccountIsLostOnTheWay) {
    ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Larks")));
    // Goes around AccountManager, so the client still believes he is a member when he sets out for
    // home.
    Await(ServiceLocator::Get<HttpManager>()->LeaveAlliance());  // and the account hears nothing of it
    Servers.Set({.What = Fault::CutLine, .Path = "/api/auth/login/", .Times = 1});
    ServiceLocator::Get<GameStateManager>()->ChangeState<HomeState>();
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
    ForgetComplaints();
}

TEST_F(AllianceTest, WhoClosesAMessageThatCameOverTheBoxThatQuitsStillGetsHome) {
    ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Larks")));
    // No number of times is given, so each call for the alliance fails until the faults are
    // cleared below.
    Servers.Set({.What = Fault::Refused, .Path = "/api/alliance/allianceInfo/", .Status = 500});
    ServiceLocator::Get<GameStateManager>()->ChangeState<HomeState>();
    ASSERT_TRUE(WaitForBox().starts_with("Server Error"));
    // Shown while the first box is still open, so the player has two to close before he can go on.
    MessageBoxPanel::ShowMessageBox("Authentication Error", "");  // as when the chat can't be reached either
    Servers.Set({});
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
    ForgetComplaints();
}

TEST_F(AllianceTest, ARaidIsChosenWaitsIsJoinedAndCalledOff) {
    ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Larks")));
    // Looks the alliance up at each call, because the requests in between may replace it. The
    // entry for the horns must exist, and it stays there with an amount of 0.
    auto horns = [] { return Accounts()->AllianceInfo()->Alliance->Currencies.Items.Find("war-horns")->Amount; };
    Await(Accounts()->StartAllianceRaid("kings-return-muster", false));
    ASSERT_TRUE(Accounts()->AllianceRaid());
    EXPECT_EQ(Accounts()->AllianceRaid()->State, AllianceRaidState::Scheduled);
    EXPECT_EQ(horns(), 0);
    Await(Accounts()->JoinAllianceRaid());
    EXPECT_TRUE(Accounts()->AllianceRaid()->MemberInfos.Contains(Account().Id));
    Await(Accounts()->AllianceRaidCancel());
    EXPECT_FALSE(Accounts()->AllianceRaid());
    // The raid has taken the horns down to 0, and calling it off brings 300 back.
    EXPECT_EQ(horns(), 300);
}

TEST_F(AllianceTest, QuestsAndSourcesLeadToHisHallOrToWhereHeFindsOne) {
    Await(Accounts()->RefreshAccount());  // which tells him that alliances are open
    // Takes one of two roads to the same place: straight from a quest, or through the list of
    // sources for the alliance's coin. Both must lead to the search for one without an alliance
    // and to the hall for a member.
    auto follow = [](bool quest) {
        if (quest)
            return ClientAchievementUtility::BattleDeepLink(BattleType::AllianceRaid, nullptr);
        Screens::ItemSources(LootData(LootType::Currency, 1, Records().Globals()->_allianceCoinCurrency), nullptr, true);
        Robot::Run(1);
        for (auto* row : Canvas::Screen().Owner().GetAllInChildren<GenericFeatureDeeplinkItem>())
            if (row->FeatureLink == GenericFeatureDeeplinkItem::Feature::Alliance)
                row->Owner().SetName("to-alliance");
        Robot::Tap("to-alliance/_goButton");
    };
    for (bool quest : {true, false}) {
        follow(quest);
        ASSERT_TRUE(WaitFor("AllianceSearchPanel/_createTab")) << quest << Player::Sees();
        Screens::AllianceSearch.Close(false);
        Robot::Run(1);
    }
    ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Larks")));
    for (bool quest : {true, false}) {
        follow(quest);
        ASSERT_TRUE(WaitFor("AllianceHallHudPanel/_backButton")) << quest << Player::Sees();
        Robot::Run(0.5f);
        Robot::Tap("AllianceHallHudPanel/_backButton");
        ASSERT_TRUE(WaitFor("HomePanel/_alliances")) << Player::Sees();
    }
}

TEST_F(AllianceTest, HeFoundsOneBuildsAnAltarRaisesItAndIsPaidTheNextDay) {
    // Waits for the place, lets half a second pass so that it comes to rest, then taps. When the
    // wait fails, ASSERT_TRUE leaves only this lambda and the test goes on to its next step.
    auto tap = [](std::string_view place) {
        ASSERT_TRUE(WaitFor(place)) << place << "; " << Player::Sees();
        Robot::Run(0.5f);
        Robot::Tap(place);
    };
    const std::string him = Account().Id;
    // Set on the server before the client starts anew, so that the new login brings the iron
    // along.
    ChangeOnServer(him, [](UserAccount& account) { account.CraftItems.Edit().Items["bog-iron"] = 40; });
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    tap("HomePanel/_alliances");
    tap("AllianceSearchPanel/_createTab");
    // The tag is part of the name and has to come out on the top bar as it was typed, neither
    // applied nor removed.
    Robot::Type("_createAllianceNameField", "The <b>Larks");
    tap("_createAllianceSubmitBtn");
    ASSERT_TRUE(WaitFor("AllianceHallHudPanel/_backButton")) << Player::Sees();
    EXPECT_EQ(TextAt("AllianceHallHudPanel/_topBarTitle"), "The <b>Larks");
    EXPECT_TRUE(Robot::Find("AllianceHallFloatingOverlayHUD/_unbuiltGroup"));

    tap("_openAlliancePanelButton");
    ASSERT_TRUE(WaitFor("AlliancePanel/_emblemParent"));
    EXPECT_EQ(Robot::At<Emblem>("_emblemParent").Layers().size(), 4u) << "it has a first emblem, of shapes that there are";
    tap("AlliancePanel/_closeButton");

    Robot::Run(1);  // the camera comes to rest
    // The altar stands in the world and has no name on the screen to tap, so its position is
    // projected by the camera. That is right only while the camera is at rest. A swipe from a
    // point to itself acts as the tap.
    const Vec2 altar = Camera::Live()->WorldToScreen({-8.7f, 2, 1203.7f});
    Robot::Swipe(altar, altar, 0);
    tap("_altarDefaultManageButton");
    tap("_altarBuildContainerTransform/_buildButton");
    tap("_altarBuildConfirmedButton");
    tap("_altarDefaultLevelButton");
    tap("_alterItemListAutoSelectButton");
    // 30 of the 40 iron are used, 10 remain, and each gives 40 XP: 30 times 40 is 1200. The
    // selection stops there although more iron is at hand, and the altar reaches level 2.
    EXPECT_EQ(TextAt("_xpDonateConfirmationDescriptionText"), "The item below will convert to 1200 Altar XP:");
    tap("_xpDonateAcceptButton");
    ASSERT_TRUE(WaitUntil([] { return TextAt("_altarLabelLevel") == "2"; }));
    EXPECT_EQ(Account().CraftItems->Items.Get("bog-iron"), 10);
    EXPECT_TRUE(Robot::Find("_altarDefaultLevelAllianceText"));

    auto gems = [] { return Account().Currencies->Items.Get("gems"); };
    const int before = gems();
    // Goes into the hall and back home. If the visit should pay, the reward panel has to be closed
    // before the back button is tapped.
    auto visit = [&](bool pays) {
        tap("HomePanel/_alliances");
        if (pays)
            tap("RewardPanel/_closeButton/Box");
        tap("AllianceHallHudPanel/_backButton");
        ASSERT_TRUE(WaitFor("HomePanel/_alliances")) << Player::Sees();
    };
    tap("_altarZoomBackButton");
    tap("AllianceHallHudPanel/_backButton");
    visit(true);
    EXPECT_EQ(gems(), before + 5);
    // The second visit on the same day pays nothing. Had it given 5 gems too, the last check would
    // find 15 more than before instead of 10.
    visit(false);
    Clock::Set(Clock::Now() + 86'400);
    // The clock jumps by a day, and the visit waits until the account belongs to the new day,
    // since the next payment depends on it.
    ASSERT_TRUE(WaitUntil([] { return Accounts()->IsOfToday(); }));
    visit(true);
    EXPECT_EQ(gems(), before + 10);
}
