/*
 * Checks what the analytics manager tells its two services and the publisher, and how the
 * resolution manager scales the screen and times frames. The fixtures put managers on scene
 * objects and replace the static records of the services before each test, so that a test reads
 * only what its own calls have left there. Tests of the analytics manager also bind an account
 * manager and an LPSKManager, which need a looser service locator while they run. Work that takes
 * time is moved on by running frames by hand.
 */
#include "services/AnalyticsManager.h"
#include "account/AccountManager.h"
#include "account/LPSKManager.h"
#include "account/PrefsWrapper.h"
#include "account/SocialAuthentication.h"
#include "engine/content/Content.h"
#include "engine/device/Analytics.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/device/Publisher.h"
#include "engine/scene/Scene.h"
#include "model/account/AccountProgressInfo.h"
#include "model/account/UserEnergyInfo.h"
#include "model/account/UserInventory.h"
#include "net/NetworkSettings.h"
#include "services/DynamicResolutionManager.h"
#include "services/ServiceLocator.h"
#include "tests/content/GameRecords.h"
#include "tests/Test.h"
#include <thread>

struct ManagerTest : testing::Test {
    ManagerTest() {
        Content::UseFolder(Content::FolderBesideProgram());
        Analytics::First = Analytics::Second = {};
    }
    ~ManagerTest() override {
        // The reset is asked for and then a frame is run, while device and content are still
        // there. Both are taken down only afterwards.
        Frame::RequestReset({});
        Frame::Run(0.1);
        Device::Reset();
        Content::Shutdown();
    }
    // Puts the manager on a new scene object. The object owns it, so a test must not delete the
    // pointer.
    template <class T> T* Make() { return Object::Create("manager")->Add<T>(); }
};

struct AnalyticsManagerTest : ManagerTest {
    AnalyticsManagerTest() {
        NetworkSettings::SetDefaultEnvironment();
        Publisher::Local = {};
        // Services that aren't bound here may then be asked for; otherwise Get throws. The setting
        // is static, so the destructor has to turn it off again or it would reach into later
        // tests.
        ServiceLocator::AllowUnbound(true);
        ServiceLocator::Bind<AccountManager>(std::make_shared<SingletonProvider<AccountManager>>());
        // This provider looks for the component in the scene, so binding alone isn't enough and
        // Make has to create one.
        ServiceLocator::Bind<LPSKManager>(std::make_shared<HierarchyProvider<LPSKManager>>());
        Make<LPSKManager>();
    }
    ~AnalyticsManagerTest() override { ServiceLocator::AllowUnbound(false); }
    GameRecords Records;
};

TEST_F(AnalyticsManagerTest, ALoginTellsWhoPlays) {
    auto* manager = Make<AnalyticsManager>();
    manager->Setup();
    auto account = Records.NewAccount("odo");
    // Each amount is different, so that a mix-up shows in the text below: vigour must come out as
    // CampaignEnergy=7, lamp-oil as RaidEnergy=3, gold as SoftCurrency and gems as HardCurrency.
    // No skin currency is held, which must be told as 0 and not left out.
    account->Energies.Edit().UserEnergies["vigour"].EnergyAmount = 7;
    account->Energies.Edit().UserEnergies["lamp-oil"].EnergyAmount = 3;
    account->Currencies.Edit().Items = {{"gold", 500}, {"gems", 40}};
    account->AccountProgress.Edit().AccountLevel = 12;
    auto* accounts = ServiceLocator::Get<AccountManager>();
    accounts->Initialize();
    accounts->UpdateUserAccount(account);
    Preferences::SetInt(LoginKeys::SocialPlatformKey, int(SocialPlatformType::Facebook));
    // The flag marks a new registration. Two logins, the first with it, must give one
    // RecordRegistration and two RecordLogin, while each user property is still there just once.
    manager->OnLogin(true);
    manager->OnLogin(false);
    // Preferences outlive the manager, so the key is removed before it can colour another test.
    Preferences::Delete(LoginKeys::SocialPlatformKey);

    std::string properties;
    for (auto& [name, value] : Analytics::Second.UserProperties)
        properties += name + "=" + value + " ";
    EXPECT_EQ(
        properties,
        "sign_up_method=Facebook AccountLevel=12 CampaignEnergy=7 RaidEnergy=3 SkinCurrency=0 HardCurrency=40 SoftCurrency=500 ");
    EXPECT_EQ(Analytics::Second.UserId, "odo");
    EXPECT_EQ(Analytics::Second.Events.back().Name, "login");
    EXPECT_TRUE(Analytics::First.Events.empty());
    auto& told = Publisher::Local.Told;
    EXPECT_TRUE(told.front().starts_with("Start"));
    EXPECT_EQ(std::ranges::count(told, "RecordRegistration"), 1);
    EXPECT_EQ(std::ranges::count(told, "RecordLogin"), 2);
}

TEST_F(AnalyticsManagerTest, BothServicesHearOfEvents) {
    auto* manager = Make<AnalyticsManager>();
    manager->TrackEvent("Plain");
    manager->TrackEvent("Empty", AnalyticsManager::Properties());
    manager->TrackEvent("Full", AnalyticsManager::Properties{{"B", "1"}, {"A", "2"}});

    // Writes an event without properties as its bare name and one with an empty list with a colon,
    // so that the two can be told apart.
    auto text = [](const AnalyticsService& service) {
        std::string all;
        for (auto& event : service.Events) {
            all += event.Name + (event.With ? ":" : "");
            if (event.With)
                for (auto& [name, value] : *event.With)
                    all += " " + name + "=" + std::get<std::string>(value);
            all += "\n";
        }
        return all;
    };
    EXPECT_EQ(text(Analytics::First), "Plain\nEmpty:\nFull: B=1 A=2\n");
    // The environment goes to the second service only, behind the event's own properties, and only
    // where a list was given, even an empty one. "Plain" stays bare. B before A shows that the
    // order of the caller is kept.
    EXPECT_EQ(text(Analytics::Second), "Plain\nEmpty: Environment=Production\nFull: B=1 A=2 Environment=Production\n");
}

TEST_F(AnalyticsManagerTest, SecondServiceCollectsOnlyWhenItCan) {
    auto* manager = Make<AnalyticsManager>();
    Analytics::Second.Answers = {.Refuses = true, .Error = "UnavailableUpdating"};
    manager->Setup();
    // The answer about the dependencies isn't there at once; two frames are run before the outcome
    // is read.
    Frame::Run(0.1);
    Frame::Run(0.1);
    EXPECT_TRUE(TookError("Could not resolve all Firebase dependencies: "));
    EXPECT_FALSE(Analytics::Second.Collects);
    // After a refusal a second Setup must ask again and can still succeed.
    Analytics::Second.Answers = {};
    manager->Setup();
    Frame::Run(0.1);
    Frame::Run(0.1);
    EXPECT_TRUE(Analytics::Second.Collects);
    EXPECT_EQ(Analytics::Second.SessionTimeout, 3600);
}

TEST_F(ManagerTest, ResolutionFollowsTheQuality) {
    auto* manager = Make<DynamicResolutionManager>();
    struct Case {
        int width, height;
        PlayerPrefsGraphicsQuality quality;
        int resultWidth, resultHeight;
    };
    // High takes 0.7 of each side (2400 gives 1680), Low 0.5 and Maximum all of it. A value
    // outside the enumeration, here 9, is treated like Low: 3840 gives 1920.
    for (const Case& c : {Case{2400, 1080, PlayerPrefsGraphicsQuality::High, 1680, 756},
                          {2400, 1080, PlayerPrefsGraphicsQuality::Low, 1200, 540},
                          {2400, 1080, PlayerPrefsGraphicsQuality::Maximum, 2400, 1080},
                          {1280, 720, PlayerPrefsGraphicsQuality::Maximum, 1280, 720},
                          {3840, 2160, PlayerPrefsGraphicsQuality(9), 1920, 1080}}) {
        Device::SetScreen({.Width = c.width, .Height = c.height});
        manager->SetScreenRes(c.quality);
        EXPECT_EQ(Device::ResolutionWidth(), c.resultWidth);
        EXPECT_EQ(Device::ResolutionHeight(), c.resultHeight);
    }
    Device::SetScreen({.Width = 1000, .Height = 1000});
    manager->SetScreenRes(1, 1);
    for (int i = 0; i < 7; i++)
        manager->DecreaseScreenRes();
    EXPECT_EQ(Device::ResolutionWidth(), 500);
    for (int i = 0; i < 12; i++)
        DynamicResolutionManager::Debug_DecreaseDPI();
    // The two scales multiply: 1000 times 0.5 from the steps above times 0.1 from the DPI gives
    // 50.
    EXPECT_EQ(manager->GetDebugText(),
              "Graphics Settings: Scale: 0.500x0.500\nResolution: 50x50\nScaleFactor: 0.100x0.100\nGPU: 0.000 CPU: 0.000");
}

TEST_F(ManagerTest, FrameTimesAreTakenFromTheThirdCallOn) {
    auto* manager = Make<DynamicResolutionManager>();
    for (int call = 1; call <= 3; call++) {
        Device::NextFrame();
        // Gives the frame a length that can't round to 0.000 in the text. The first two calls
        // still show zero, and only the third has a time to show.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Device::PresentFrame();
        manager->UpdateFrameTimingPerformance();
        EXPECT_EQ(manager->GetDebugText().ends_with("CPU: 0.000"), call < 3);
    }
}
