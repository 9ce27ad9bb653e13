#include "meta/home/GravemoorNotificationManager.h"
#include "account/PrefsWrapper.h"
#include "engine/base/Json.h"
#include "engine/device/Device.h"
#include "engine/device/Notifications.h"
#include "meta/home/HomeState.h"
#include "model/store/RotatingStoreData.h"
#include "model/store/StoreUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "net/HttpManager.h"
#include "realtime/SessionManager.h"
#include "tests/meta/home/HomeTest.h"
#include "tests/start/ClientTest.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/UIManager.h"

using Names = std::vector<std::string>;

struct GravemoorNotificationManagerTest : HomeTest {
    GravemoorNotificationManagerTest() {
        ServiceLocator::Bind<HttpManager>(std::make_shared<HierarchyProvider<HttpManager>>());
        Object::Create("Managers")->Add<HttpManager>();
        Manager = Object::Create("Notifications")->Add<GravemoorNotificationManager>();
    }

    /// "title +seconds from now" of each that is planned.
    static Names Planned() {
        Names planned;
        for (const Notification& notification : Notifications::Local.Known)
            planned.push_back(Format("{0} +{1}", notification.Title, notification.Time - Clock::Now()));
        return planned;
    }

    GravemoorNotificationManager* Manager;
};

TEST_F(GravemoorNotificationManagerTest, PlansWhatAwaitsThePlayer) {
    const std::string SHOP = R"("StoreInfo": {"ItemShop": {"LastRefreshTime": 999974800}})";
    const Names GUILD = {"Your guild is waiting! +86400", "Your guild is waiting! +172800",
                         "Your guild needs their leader! +259200"};
    Names alsoExpedition = GUILD;
    alsoExpedition.push_back("Expedition Complete +300");
    const struct {
        std::string Wanted, Sections;
        Names Planned;
    } CASES[] = {
        {"nothing", SHOP, {}},
        {"store", SHOP, {"New Store Items +3600"}},
        {"store",
         SHOP + ", " + Unlocked("store"),
         {"New Store Items +3600", "New Store Items +32400", "New Store Items +90000", "New Store Items +147600",
          "New Store Items +205200"}},
        {"store", R"("StoreInfo": {"ItemShop": {"LastRefreshTime": 5}})", {}},
        // Full already, or free only for others: no notice of the past.
        {"energy",
         R"("Energies": {"UserEnergies": {
            "vigour": {"EnergyData": "vigour", "EnergyAmount": 19990, "LastRefreshTime": 1000000000, "LastFreeEnergyTime": 999999900},
            "oil": {"EnergyData": "oil", "EnergyAmount": 99, "LastRefreshTime": 999999999, "LastFreeEnergyTime": 999999500}}})",
         {"Campaign Energy Full +3000", "Free Campaign Energy +500", "Free Raid Energy +100"}},
        {"other", "", GUILD},
        {"other", R"("ExpeditionInfo": {"Expeditions": [{"State": 1, "StartTime": 5, "Characters": ["hero"]},
            {"State": 1, "StartTime": 999998800, "Characters": ["nobody"]}, {"State": 1, "StartTime": 999998500, "Characters": ["hero"]},
            {"State": 0, "Characters": ["hero"]}]})",
         alsoExpedition},
    };
    for (const auto& [wanted, sections, planned] : CASES) {
        PrefsWrapper& prefs = *Account->UserPrefs();
        prefs.OtherNotifications = wanted == "other";
        prefs.StoreNotifications = wanted == "store";
        prefs.EnergyNotifications = wanted == "energy";
        SignIn("{" + sections + "}");
        for (double wrong : {0, -7200, 7200}) {  // the device's clock
            Clock::Stop(NOW + wrong);
            UnixTimeUtility::SetServerTimeOffset(-wrong);
            Manager->Initialize();
            EXPECT_EQ(Planned(), planned) << sections << wrong;
        }
    }
    ASSERT_EQ(Notifications::Local.Channels.size(), 1u);
    EXPECT_EQ(Notifications::Local.Channels[0].Id, "qlv");
}

struct ReturnTest : ClientTest {
    static constexpr const char* VERSION = "GET /api/auth/gameversion";

    /// Until nothing is asked any more.
    static void Settle() {
        Robot::Run(2);
        EXPECT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
    }

    /// Leaves the game for so long. Answers what the servers are asked for when he comes back, until the reply to `last`.
    Texts Leave(double seconds, const std::string& last) {
        Servers.TakeCalls();
        Device::SetPaused(true);
        Clock::Set(Clock::Now() + seconds);
        Device::SetPaused(false);
        Texts calls;
        auto isThere = [&] {
            std::ranges::move(Servers.TakeCalls(), std::back_inserter(calls));
            return last.empty() || std::ranges::count(calls, last);
        };
        EXPECT_TRUE(WaitUntil(isThere)) << last;
        return calls;
    }
};

TEST_F(ReturnTest, AfterMoreThanTwoMinutesTheServersAreAsked) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    ASSERT_TRUE(WaitUntil([] { return ServiceLocator::Get<SessionManager>()->IsConnected(); }));
    Settle();
    EXPECT_EQ(Leave(119, ""), Texts());
    EXPECT_GT(Leave(121, "GET /api/auth/login/" + Account().Id + "/False").size(), 1u) << "the account is up to date";
    Settle();

    Answer("/api/auth/gameversion", {200, R"({"MaintenanceModeEnabled": true})"});
    Leave(121, VERSION);
    EXPECT_EQ(WaitForBox(),
              "Maintenance | Maintenance has begun and the server is down temporarily. Please check Discord for server "
              "status updates!");
    EXPECT_TRUE(Robot::CanTap("MessageBoxPanel/_discordButton"));
    TookError("Socket Error: ");
    Robot::Tap("MessageBoxPanel/_okButton");
    EXPECT_TRUE(Device::IsQuitting());
}

TEST_F(ReturnTest, TheQuestionOfALostCallComesFirst) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    Settle();
    Servers.Stop();
    const auto rename = ServiceLocator::Get<AccountManager>()->ChangeUserName("Owls");
    Leave(600, "");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_okButton"));
    Leave(600, "");
    Robot::Run(5);
    EXPECT_FALSE(Robot::CanTap("MessageBoxPanel/_okButton")) << Player::Sees();
    Servers.Start();
    Robot::Tap("NetworkRetryPanel/_okButton");
    int64_t questions = 0;
    EXPECT_TRUE(WaitUntil([&] { return rename.IsDone() && (questions += std::ranges::count(Servers.TakeCalls(), VERSION)); }));
    Robot::Run(5);
    EXPECT_EQ(questions + std::ranges::count(Servers.TakeCalls(), VERSION), 1);
    EXPECT_FALSE(Device::IsQuitting());
    ForgetComplaints();
}

TEST_F(ReturnTest, AMemberWhoGivesUpWithoutALineIsToldThatItEnds) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    Settle();
    ChangeOnServer(Account().Id, [](UserAccount& account) { account.FeatureUnlocks.Edit()["open-alliances"] = true; });
    ASSERT_TRUE(Await(ServiceLocator::Get<AccountManager>()->CreateNewAlliance("The Larks")));
    Servers.Stop();
    ServiceLocator::Get<GameStateManager>()->ChangeState<HomeState>();
    Leave(600, "");
    auto isOver = [] { return ServiceLocator::Get<UIManager>()->Get<MessageBoxPanel>()->EndsGame(); };
    for (int timesAsked = 0; !isOver(); timesAsked++) {
        ASSERT_LT(timesAsked, 2);
        ASSERT_TRUE(WaitUntil([&] { return isOver() || Robot::CanTap("NetworkRetryPanel/_closeButton"); }));
        if (!isOver())
            Robot::Tap("NetworkRetryPanel/_closeButton");
        Robot::Run(1);
    }
    ForgetComplaints();
}

TEST_F(ReturnTest, WhoGivesUpALostCallOnHisWayHomeArrives) {
    Launch();
    ASSERT_TRUE(PlayUntilHome());
    Settle();
    Servers.Set({.What = Fault::CutLine, .Path = "/api/"});
    const auto rename = ServiceLocator::Get<AccountManager>()->ChangeUserName("Owls");
    ASSERT_TRUE(WaitFor("NetworkRetryPanel/_closeButton"));
    ServiceLocator::Get<GameStateManager>()->ChangeState<HomeState>();
    EXPECT_TRUE(WaitUntil([] { return TextAt("GameStateLoadingPanel/_percentLoaded").starts_with("66"); }));
    Robot::Run(1);
    Leave(600, VERSION);
    ASSERT_TRUE(WaitUntil([] { return !Http::IsBusy(); }));
    Robot::Run(5);
    Robot::Tap("NetworkRetryPanel/_closeButton");
    EXPECT_TRUE(WaitUntil([&] { return rename.IsDone(); }));
    Servers.Set({});
    EXPECT_TRUE(PlayUntilHome()) << Player::Sees();
    EXPECT_FALSE(Device::IsQuitting());
    ForgetComplaints();
}
