#include "account/AccountManager.h"
#include "alliance/hall/AllianceHallAltarFunction3DObject.h"
#include "alliance/hall/AllianceHallSceneScript.h"
#include "assets/CanvasUtility.h"
#include "battle_hud/speech/SpeechBubbleManager.h"
#include "combat/movement/UnitStateMachine.h"
#include "engine/audio/AudioSource.h"
#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"
#include "meta/home/HomeState.h"
#include "model/account/UserAccount.h"
#include "model/account/UserInventory.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/characters/Character.h"
#include "model/data/Records.h"
#include "model/net/AllianceRequests.h"
#include "model/story/ConversationData.h"
#include "services/GameStateManager.h"
#include "tests/start/OtherGuild.h"
#include "ui/Screens.h"

/// The leader of an alliance with an altar that is still to be built, in its hall.
struct AllianceHallTest : ClientTest {
    void SetUp() override {
        Launch();
        ASSERT_TRUE(PlayUntilHome());
        ChangeOnServer(Account().Id, [](UserAccount& account) {
            account.FeatureUnlocks.Edit()["open-alliances"] = true;
            account.CraftItems.Edit().Items["bog-iron"] = 30;
        });
        ASSERT_TRUE(Await(Accounts()->CreateNewAlliance("The Owls")));
        Await(Accounts()->RefreshAccount());
        Screens::AllianceHall();
        ASSERT_TRUE(PlayUntil([] { return Robot::CanTap("AllianceHallHudPanel/_backButton"); })) << Player::Sees();
        Robot::Settle();
        const Vec2 sign = Canvas::Screen().PixelOf(Robot::At("AllianceHallFloatingOverlayHUD/_unbuiltGroup"));
        Robot::Swipe(sign, sign, 0);
    }
    static AccountManager* Accounts() { return ServiceLocator::Get<AccountManager>(); }
    static const AllianceStatue& Altar() { return Accounts()->AllianceInfo()->Alliance->AllianceStatueInfo.Statues.at(0); }
    void Press(const char* button) {
        ASSERT_TRUE(PlayUntil([&] { return Robot::CanTap(button); })) << button << "; " << Player::Sees();
        Robot::Settle();
        Robot::Tap(button);
    }
};

TEST_F(AllianceHallTest, AnAltarIsBuiltAndFedOnceOverATroubledLine) {
    int given = 0;
    for (Fault::Kind kind : {Fault::Refused, Fault::CutLine, Fault::Slow}) {
        SCOPED_TRACE(kind);
        auto insist = [&](const char* path, const std::function<void()>& order, const std::function<bool()>& isDone) {
            SCOPED_TRACE(path);
            Servers.Set({.What = kind, .Path = path, .Seconds = 0.4, .Times = 1});
            order();
            if (kind == Fault::Refused) {
                EXPECT_NE(WaitForBox(), "") << Player::Sees();
                order();
            }
            ASSERT_TRUE(PlayUntil(isDone)) << Player::Sees();
        };
        const std::string before = Altar().StatueId;
        insist(
            "/api/alliance/changealliancestatue",
            [&] {
                Press("_altarDefaultManageButton");
                Press("_altarBuildContainerTransform/_buildButton");
                Press("_altarBuildConfirmedButton");
            },
            [&] { return Altar().StatueId != before; });
        insist(
            "/api/alliance/addalliancestatuexp",
            [&] {
                Press("_altarDefaultLevelButton");
                Press("_altarItemListContent/MainButton");
                Press("_itemXPConfirmButton");
                Press("_xpDonateAcceptButton");
            },
            [&] { return Account().CraftItems->Items.Get("bog-iron") < 30 - given; });
        EXPECT_EQ(Account().CraftItems->Items.Get("bog-iron"), 30 - ++given);
        EXPECT_EQ(Altar().XPProgress, given * 40);
    }
    Press("_altarZoomBackButton");
    Press("AllianceHallHudPanel/_backButton");
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
    ForgetComplaints();
}

TEST_F(AllianceHallTest, PeopleTalkOfTheHallAndNotBehindTheAltarsPane) {
    auto& hall = *ServiceLocator::Get<GameStateManager>()->GetState<HomeState>()->AllianceHallSceneScript;
    ASSERT_TRUE(PlayUntil([&] { return !hall.Characters().empty(); }));
    MacroUnitAI& member = *hall.Characters().front();
    auto talk = [&] {
        member.PlayRandomEmote({{"speech", 1}});
        return ServiceLocator::Get<SpeechBubbleManager>()->CurrentConversation();
    };
    EXPECT_FALSE(talk());
    hall.DeselectAltar();
    ASSERT_TRUE(talk());
    EXPECT_EQ(talk()->Data->_tag, "AllianceHall");

    member.SetEnabled(false);
    member.Unit()->StateMachine->ChangeState(nullptr);
    member.Owner().SetPosition(hall.Owner().Position() + Vec3(2, 0, -1));  // at the right of what one sees
    Robot::Run(1);
    const Vec2 head = CanvasUtility::WorldToCanvas(Canvas::Screen(), member.Unit()->Top(), *Camera::Live());
    EXPECT_GT(head.x, 1500);
    EXPECT_NEAR(Robot::At("SpeechBubblePanel/_tail").Place().Center().x, head.x, 5);
}

TEST_F(AllianceHallTest, NobodyOfAnAllianceThatHeHasLeftIsInTheNextOnesHall) {
    auto& hall = *ServiceLocator::Get<GameStateManager>()->GetState<HomeState>()->AllianceHallSceneScript;
    ASSERT_TRUE(PlayUntil([&] { return !hall.Characters().empty(); }));
    ASSERT_TRUE(Await(Accounts()->LeaveAlliance()) && Await(Accounts()->CreateNewAlliance("The Larks")));
    EXPECT_TRUE(hall.Characters().empty());
    Screens::AllianceHall();
    EXPECT_TRUE(PlayUntil([&] { return !hall.Characters().empty(); })) << "he is a member himself";
}

TEST_F(AllianceHallTest, NoAltarRisesBecauseItStoodHigherInTheAllianceBefore) {
    auto* embers = Records().Get<AllianceStatueData>("altar-of-embers");
    const Object& hall = ServiceLocator::Get<GameStateManager>()->GetState<HomeState>()->AllianceHallSceneScript->Owner();
    auto altar = [&] { return hall.GetInChildren<AllianceHallAltarFunction3DObject>(); };
    Await(Accounts()->ChangeAllianceStatue(Altar().GUID, embers));
    Await(Accounts()->AddAllianceStatueXP(Altar().GUID, StringIntDictionary{{"bog-iron", 30}}, {}, false));
    ASSERT_EQ(Altar().Level, 2);
    ASSERT_TRUE(PlayUntil(altar));
    ASSERT_TRUE(Await(Accounts()->LeaveAlliance()) && Await(Accounts()->CreateNewAlliance("The Larks")));
    Await(Accounts()->ChangeAllianceStatue(Altar().GUID, embers));
    Robot::Run(5);
    Screens::AllianceHall();
    ASSERT_TRUE(PlayUntil(altar));
    EXPECT_FALSE(altar()->Owner().GetInChildren<AudioSource>()->IsPlaying());
}

TEST_F(AllianceHallTest, WhoOnlyAsksToBeLetInIsntInTheHallYet) {
    auto& hall = *ServiceLocator::Get<GameStateManager>()->GetState<HomeState>()->AllianceHallSceneScript;
    Await(ServiceLocator::Get<SessionManager>()->SetAlliancePrivacy(false));
    OtherGuild other(Servers.Port());
    ChangeOnServer(other.Session.UserId, [](UserAccount& account) {
        account.FeatureUnlocks.Edit()["open-alliances"] = true;
        auto strongest = std::make_shared<Character>();
        strongest->UnitDataID = "corvin";
        strongest->IsUnlocked = true;
        strongest->CurrentLevel = 20;
        account.Characters.Edit().push_back(strongest);
    });
    other.Ask(JOIN_ALLIANCE, Format(R"("AllianceId": "{0}")", Accounts()->AllianceInfo()->Alliance->Id));
    Robot::Run(40);
    EXPECT_EQ(Accounts()->AllianceInfo()->AllianceMembers->size(), 2u);
    EXPECT_FALSE(hall.GetMacroUnit("corvin"));
    ASSERT_TRUE(Await(Accounts()->HandleAllianceJoinRequest(other.Session.UserId, true)));
    EXPECT_TRUE(PlayUntil([&] { return hall.GetMacroUnit("corvin"); }));
}
